/*
 * Offers Santa's letter, composed from name, counters, hour and seed.
 */
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

std::string compose_santa_letter(std::string_view name, std::span<const uint32_t, 6> stats, int hour, uint64_t seed);
