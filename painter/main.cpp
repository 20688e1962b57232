// painter FOLDER WIDTH NAME... paints wallpapers into a folder; without names it lists them.
#include "recipes.h"
#include "render.h"

#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <string>

namespace {

// Large pictures are traced at two thirds of their size: the brush hides the difference, and it takes half the time.
void paint(const Recipe& recipe, int width, const std::string& file) {
    const bool draft = width < 1920;
    const int traced = draft ? width : width * 2 / 3;
    Scene scene;
    scene.detail = float(width) / 3840.0f;
    for (const char* letter = recipe.name; *letter; ++letter) scene.seed = hash(scene.seed, uint32_t(*letter));
    recipe.make(scene);
    std::vector<float> depth;
    Picture picture = render(scene, traced, traced * 9 / 16, draft ? 6 : 9, &depth);
    if (traced < width) picture = enlarge(picture, width, &depth);
    finish(picture, scene, depth);
    save(picture, file);
}

}  // namespace

int main(int argc, char** argv) {
    if (argc < 4) {
        for (const Recipe& recipe : recipes()) std::puts(recipe.name);
        return 0;
    }
    for (int i = 3; i < argc; ++i)
        for (const Recipe& recipe : recipes()) {
            if (std::strcmp(recipe.name, argv[i]) != 0) continue;
            const auto start = std::chrono::steady_clock::now();
            paint(recipe, std::atoi(argv[2]), std::string(argv[1]) + "/wp-" + recipe.name + ".jpg");
            std::printf("%s: %.0f s\n", recipe.name,
                        std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
            std::fflush(stdout);
        }
}
