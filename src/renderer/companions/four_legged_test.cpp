/*
 * Paints companions into small in-memory sprites and checks the pixels, not the numbers behind
 * them. One helper owns the pixels and clears them before each painting, another builds a pet
 * standing at the sprite's feet point. The tests sweep species, actions and clock times for
 * clipping, ground contact and the nose's place, then check the lone tail, the rolling ball, the
 * pupils and the smooth stroke that limbs are made of.
 */
#include "renderer/companions/painters.h"
#include "world/poses/appearance.h"
#include "world/poses/pet_pose.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <vector>

namespace {

// The sprite that companions are painted into: 70 px to each side of the feet, 96 above and 14 below.
struct Sprite {
    static constexpr float feet_x = 70;
    static constexpr float feet_y = 96;
    float scale;
    std::vector<uint32_t> pixels;
    PixelBuffer buffer;

    explicit Sprite(float display_scale)
        : scale(display_scale), pixels(static_cast<size_t>(140 * scale) * static_cast<size_t>(110 * scale)) {
        // The buffer refers to this object's own vector, so the vector must not be resized and a
        // copied Sprite would still paint into the first one's pixels.
        buffer = {pixels, static_cast<int>(140 * scale), static_cast<int>(110 * scale)};
    }

    void paint(const Pet& pet) {
        // Without clearing, what an earlier pose left behind would count as part of this one.
        std::fill(pixels.begin(), pixels.end(), 0u);
        paint_four_legged(buffer, pet, feet_y, 400, scale);
    }

    uint32_t alpha(int x, int y) const { return buffer.row(y)[x] >> 24; }

    uint32_t alpha_at(Vec2 place) const {
        // Takes unscaled sprite units and drops the fraction: at scale 2 the place (70.3, 96)
        // reads pixel (140, 192). There is no bounds check.
        return alpha(static_cast<int>(place.x * scale), static_cast<int>(place.y * scale));
    }
};

Pet posing(int species, PetAction action) {
    Pet pet;
    pet.species = pet.species_seen = static_cast<Species>(species);
    pet.action = action;
    // Dangling goes together with being carried, which `wing_flap` looks at before the action.
    pet.carried = action == PetAction::Dangle;
    pet.x = Sprite::feet_x;
    pet.y = Sprite::feet_y;
    return pet;
}

}  // namespace

TEST(FourLegged, FitsItsSpriteInEveryPose) {
    Sprite sprite(1);
    for (int species = 1; species <= 8; ++species) {
        for (int action = 0; action < pet_action_count; ++action) {
            Pet pet = posing(species, static_cast<PetAction>(action));
            // Steps of 0.45 up to 6.3 follow a sine of rate 1 through about one full turn, so
            // swings are seen near both of their ends.
            for (pet.anim_clock = 0; pet.anim_clock < 6.3f; pet.anim_clock += 0.45f) {
                sprite.paint(pet);
                // The largest alpha on the outermost rows and columns. One painted pixel there
                // means that the shape touches the border and may be cut off.
                const auto edge_alpha = [&] {
                    uint32_t most = 0;
                    for (int x = 0; x < 140; ++x) most = std::max({most, sprite.alpha(x, 0), sprite.alpha(x, 109)});
                    for (int y = 0; y < 110; ++y) most = std::max({most, sprite.alpha(0, y), sprite.alpha(139, y)});
                    return most;
                };
                ASSERT_EQ(edge_alpha(), 0u) << "species " << species << ", action " << action;
            }
        }
    }
}

TEST(FourLegged, StandsOnTheGround) {
    Sprite sprite(2);
    for (int species = 1; species <= 8; ++species) {
        for (const PetAction action : {PetAction::Rest, PetAction::Stand, PetAction::LieAwake, PetAction::Walk}) {
            SCOPED_TRACE(species);
            sprite.paint(posing(species, action));
            int lowest = 0;
            for (int y = 0; y < sprite.buffer.height; ++y) {
                for (int x = 0; x < sprite.buffer.width; ++x) {
                    // Rows are read from the top, so the last hit is the lowest one. The limit of
                    // 128 leaves out faint pixels such as soft edges.
                    if (sprite.alpha(x, y) > 128) lowest = y;
                }
            }
            // Halved because the sprite is painted at scale 2; with the feet at 96, rows 183 to
            // 201 pass.
            EXPECT_NEAR(static_cast<float>(lowest) / 2, Sprite::feet_y, 4.5f);
        }
    }
}

// Hats, thoughts and treats are placed by the muzzle; it must be where it is drawn.
TEST(FourLegged, HasItsNoseAtTheAnchor) {
    Sprite sprite(2);
    for (int species = 1; species <= 8; ++species) {
        for (const PetAction action : {PetAction::Rest, PetAction::Stand, PetAction::Walk, PetAction::LookUp,
                                       PetAction::Dangle, PetAction::Roll}) {
            SCOPED_TRACE("species " + std::to_string(species) + ", action " + std::to_string(static_cast<int>(action)));
            const Pet pet = posing(species, action);
            sprite.paint(pet);
            EXPECT_GT(sprite.alpha_at(pet_head_anchor(pet, Sprite::feet_y)), 200u);
        }
    }
}

TEST(FourLegged, ShowsOnlyWhatIsSeenOfIt) {
    Sprite sprite(1);
    const auto covered = [&](const Pet& pet) {
        sprite.paint(pet);
        return std::count_if(sprite.pixels.begin(), sprite.pixels.end(), [](uint32_t pixel) { return pixel != 0; });
    };
    Pet fox = posing(1, PetAction::Stand);
    const auto whole = covered(fox);
    fox.beat_overlay.kind = PoseOverlayKind::TailOnly;
    const auto tail = covered(fox);
    // The lower bound keeps an empty picture from passing as a small tail.
    EXPECT_GT(tail, 100);
    EXPECT_LT(tail, whole / 2);

    // Rolled up, the Hedgehog turns with its way through the world.
    const Pet ball = posing(7, PetAction::Curl);
    sprite.paint(ball);
    const std::vector<uint32_t> before = sprite.pixels;
    // `Sprite::paint` fixes the world position at 400, so the second picture is cleared and
    // painted by hand at 410, with all else equal.
    std::fill(sprite.pixels.begin(), sprite.pixels.end(), 0u);
    paint_four_legged(sprite.buffer, ball, Sprite::feet_y, 410, 1);
    EXPECT_NE(sprite.pixels, before);
}

TEST(ExpressionEye, LooksWhereTheCompanionDoes) {
    const auto pupil_x = [](Species species, float look, float facing) {
        std::vector<uint32_t> pixels(60 * 60);
        Pet pet;
        pet.facing = facing;
        pet.look.x = look;
        const EyeStyle& style = PetAppearance::of_species(species).eyes;
        draw_expression_eye({pixels, 60, 60}, {30, 30}, style, pet, Mood::Neutral, false, facing, 0, 8);
        float sum = 0;
        float count = 0;
        for (size_t i = 0; i < pixels.size(); ++i) {
            const uint32_t brightest = std::max({pixels[i] >> 16 & 255, pixels[i] >> 8 & 255, pixels[i] & 255});
            // Keeps only nearly opaque, nearly black pixels, whose mean column stands for the
            // pupil. If none is found the result is 0 / 0, and a comparison with NaN fails the
            // test.
            if (pixels[i] >> 24 < 200 || brightest > 45) continue;
            sum += static_cast<float>(i % 60);
            ++count;
        }
        return sum / count;
    };
    for (const Species species : {Species::Kitten, Species::ShibaPup, Species::MintDragon}) {
        for (const float facing : {-1.0f, 1.0f}) {
            // The pupil has to move right by more than a pixel on the screen for both facings, so
            // `look.x` is not mirrored with the head.
            EXPECT_GT(pupil_x(species, 1, facing), pupil_x(species, -1, facing) + 1);
        }
    }
}

TEST(SmoothStroke, NeedsPointsWithWidths) {
    std::vector<uint32_t> pixels(40 * 40);
    const PixelBuffer target{pixels, 40, 40};
    const ShadeColors white{{1, 1, 1}, {1, 1, 1}};
    const float infinite = std::numeric_limits<float>::infinity();
    const std::array<Vec2, 3> corner{{{5, 35}, {5, 5}, {35, 5}}};
    struct Case {
        std::array<Vec2, 3> points;
        std::vector<float> widths;
        bool drawn;
    };
    // One good stroke, then four that must leave the buffer empty: a width too few, a width of
    // zero, a point at infinity and a path wholly left of the picture.
    for (const Case& one : {Case{corner, {2, 2, 2}, true}, Case{corner, {2, 2}, false}, Case{corner, {2, 0, 2}, false},
                            Case{{{{5, 35}, {5, infinite}, {35, 5}}}, {2, 2, 2}, false},
                            Case{{{{-90, 35}, {-80, 5}, {-70, 5}}}, {2, 2, 2}, false}}) {
        std::fill(pixels.begin(), pixels.end(), 0u);
        fill_smooth_stroke(target, one.points, one.widths, white, white, 0, 1, 1);
        EXPECT_EQ(std::any_of(pixels.begin(), pixels.end(), [](uint32_t pixel) { return pixel != 0; }), one.drawn);
        // The path turns at (5, 5), yet the curve rounds the turn and misses that pixel even when
        // the stroke is drawn.
        EXPECT_EQ(target.row(5)[5], 0u) << "the corner is cut";
        EXPECT_EQ(target.row(34)[5] != 0, one.drawn) << "both ends stay";
    }
}
