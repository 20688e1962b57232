#pragma once

#include <string_view>

// The holiday card and letter page: one self-contained file.
std::string_view card_page();
