/*
 * Lets one scene run at a time and keeps the props. In each tick update ages the props, then
 * either ticks the running scene and ends it when it is done, interrupted or too old, or counts
 * the cooldown down and has start_any choose a new one. try_start marks the actors as taken and
 * drop_scene lets them go, while the props outlive their scene until they have faded.
 */
#include "base/random.h"
#include "world/scenes/scene.h"

#include <algorithm>

// When a scene begins, who is in it, and why it ends.

namespace {

constexpr float longest_scene = 45;
constexpr float pause_after_failure = 8;

bool has_lost_somebody(const Scene& scene, const std::vector<Pet>& pets, const Fox* fox) {
    if (scene.uses_fox && (!fox || fox->held || !fox->present)) return true;
    // The cast holds indices into a vector that may have shrunk since, so the bound is checked
    // before the pet is read.
    return std::any_of(scene.cast.begin(), scene.cast.end(), [&](size_t index) {
        return index >= pets.size() || pets[index].carried || !pets[index].active;
    });
}

// Any but the last one, or else the one after that.
void start_any(SceneDirector& director, std::vector<Pet>& pets, Fox* fox, SceneContext& context,
               WeatherEffect weather) {
    std::vector<int> choice;
    for (int index = 0; index < scene_count; ++index) {
        if (scene_allowed_in_weather(index, weather)) choice.push_back(index);
    }
    size_t pick = scene_pick_index(context, choice.size());
    // With the choice {0, 2, 5}, last_index 2 and a pick of 1, the pick moves on to scene 5; if
    // that cannot start, the second attempt wraps round to scene 0. If both fail it pauses 8 s
    // instead of trying again in the next tick.
    if (choice.size() > 1 && choice[pick] == director.last_index) pick = (pick + 1) % choice.size();
    for (size_t attempt = 0; attempt < std::min<size_t>(choice.size(), 2); ++attempt) {
        if (director.try_start(choice[(pick + attempt) % choice.size()], pets, fox, context)) return;
    }
    director.cooldown = pause_after_failure;
}

size_t take(std::vector<size_t>& candidates, SceneContext& context) {
    const size_t pick = scene_pick_index(context, candidates.size());
    const size_t pet = candidates[pick];
    candidates.erase(candidates.begin() + static_cast<std::ptrdiff_t>(pick));
    return pet;
}

}  // namespace

void SceneDirector::update(std::vector<Pet>& pets, Fox* fox, SceneContext& context, bool enabled,
                           WeatherEffect weather) {
    for (Prop& prop : props) prop.update(context);
    // Written as a negation so that a prop whose alpha is not a number goes as well.
    std::erase_if(props, [](const Prop& prop) { return !(prop.alpha > 0.01f); });

    if (running()) {
        elapsed += context.dt;
        const bool interrupted = !enabled || !scene_allowed_in_weather(last_index, weather) ||
                                 elapsed > longest_scene || has_lost_somebody(*scene, pets, fox);
        if (interrupted || scene->tick(pets, fox, props, context)) end_scene(pets, fox);
    } else if (enabled && pets.size() >= 2) {
        cooldown -= context.dt;
        if (cooldown <= 0) start_any(*this, pets, fox, context, weather);
    }
}

bool SceneDirector::try_start(int index, std::vector<Pet>& pets, Fox* fox, SceneContext& context) {
    if (running()) return false;
    const SceneInfo& info = scene_info(index);
    std::vector<size_t> candidates = collect_scene_candidate_pets(pets, context.ground_y);
    if (candidates.size() < 2) return false;
    if (info.needs_fox && !fox_can_join(fox, context.ground_y)) return false;

    // Drawn without putting back, so a and b are never the same pet; the check above makes sure
    // that there are two to draw.
    const size_t a = take(candidates, context);
    const size_t b = take(candidates, context);
    scene = info.make({a, b, pets, fox, context});
    if (!scene) return false;

    // Each start moves on to another range of tags, so a new scene does not take hold of props of
    // the last one that are still fading.
    scene->tag = 0x80000000u + tags_of_a_scene * (starts++ % (1u << 27));  // above those of treats
    for (const size_t actor : scene->cast) {
        pets[actor].in_scene = true;
        pets[actor].vx = pets[actor].vy = 0;
    }
    if (fox && scene->uses_fox) {
        fox->scene_busy = true;
        fox->puppet = false;
        fox->vx = fox->vy = 0;
    }
    elapsed = 0;
    last_index = index;
    return true;
}

void SceneDirector::end_scene(std::vector<Pet>& pets, Fox* fox) {
    drop_scene(pets, fox);
    // A pause of 16 to 28 s; drop_scene on its own leaves the cooldown as it is.
    cooldown = 16 + 12 * xorshift32_unit(rng);
}

void SceneDirector::drop_scene(std::vector<Pet>& pets, Fox* fox) {
    if (!running()) return;
    for (const size_t actor : scene->cast) {
        if (actor < pets.size()) pets[actor].cancel_story();
    }
    if (fox && scene->uses_fox) fox->release();
    scene.reset();
    for (Prop& prop : props) prop.fading = true;
}
