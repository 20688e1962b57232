#pragma once

#include <cstdint>
#include <vector>

// The program's icon, n x n, straight alpha, A<<24 | R<<16 | G<<8 | B.
std::vector<uint32_t> render_app_icon(int n);
