/*
 * Pairs a name with the function that fills a Scene, and declares the lists by season that
 * recipes() joins into one.
 */
#pragma once
#include "kit.h"

struct Recipe {
    const char* name;
    void (*make)(Scene&);
};

// Also seen through windows.
void white_valley(Scene& scene);

std::vector<Recipe> snow_recipes();
std::vector<Recipe> fireworks_recipes();
std::vector<Recipe> rain_recipes();
std::vector<Recipe> sakura_recipes();
std::vector<Recipe> autumn_recipes();
std::vector<Recipe> aurora_recipes();
std::vector<Recipe> starfall_recipes();
std::vector<Recipe> fireflies_recipes();
const std::vector<Recipe>& recipes();
