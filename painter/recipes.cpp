/*
 * Gathers the recipes of eight season functions into one list, built on the first call and shared
 * by later calls.
 */
#include "recipes.h"

const std::vector<Recipe>& recipes() {
    static const std::vector<Recipe> all = [] {
        std::vector<Recipe> found;
        for (const auto season : {snow_recipes, fireworks_recipes, rain_recipes, sakura_recipes, autumn_recipes,
                                  aurora_recipes, starfall_recipes, fireflies_recipes})
            for (const Recipe& recipe : season()) found.push_back(recipe);
        return found;
    }();
    return all;
}
