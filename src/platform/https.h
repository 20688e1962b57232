#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

struct HttpsReply {
    uint16_t status = 0;
    std::string body;
};

// The certificate is checked; at most 65536 bytes come back. Any thread.
std::optional<HttpsReply> https_request(std::string_view method, std::string_view host, std::string_view path,
                                        int timeout_ms);
