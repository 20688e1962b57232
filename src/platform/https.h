#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

struct HttpsReply {
    uint16_t status = 0;
    std::string body;  // UTF-8, at most its first 69632 bytes
};

// One GET request; none = no whole reply. The certificate is checked, redirects stay encrypted, and the server learns
// nothing but the program's version. Waits for at most four times `timeout_ms`. Any thread but the main one.
std::optional<HttpsReply> https_request(std::string_view host, std::string_view path, int timeout_ms);
