/*
 * Serves cocoa to two pets at a stand, with a fox as waiter when it can join. The constructor
 * picks one of two layouts by uses_fox, and the stages then branch on now.fox. gather() lays the
 * stand that later stages rock, pour from and refill, and fetch_sweet() adds the marshmallow that
 * its bearer carries through the sip and the burst. Since carrying means placing it anew in each
 * frame, those stages all come back to hold_sweet(). Swapping the order of the stages would have
 * them reach for props that don't exist yet.
 */
#include "base/num.h"
#include "world/scenes/scene.h"

#include <algorithm>
#include <array>
#include <cmath>

// Two meet at a cocoa stand. The fox serves them if it has time, else they help themselves. The first sip is so hot
// that the stand rocks.

namespace {

// Keys under which the props are laid and found again.
enum : uint32_t { stand_prop, sweet_prop };

struct HotCocoaStand final : StagedScene<HotCocoaStand> {
    static constexpr Gait gait{.snap = true};

    // Stays 1 when there is no fox, which the stages without one rely on.
    float side = 1;  // where the fox comes from
    float stand_x = 0;
    Spot a_spot;
    Spot b_spot;
    Spot fox_spot;
    float serve_x = 0;  // where a marshmallow is taken from the plate
    float heart_time = 0;
    float steam_time = 0;

    static auto stages() {
        using S = HotCocoaStand;
        return std::array{&S::gather, &S::fetch_sweet, &S::bring_sweet, &S::sip, &S::burst, &S::enjoy};
    }

    explicit HotCocoaStand(const Opening& opening) : StagedScene(opening) {
        const float middle = (opening.a_x() + opening.b_x()) / 2;
        // Comes first, because side and all the places below depend on it. It also guards the use
        // of the fox pointer on the next line.
        uses_fox = fox_can_join(opening.fox, opening.context.ground_y);
        side = uses_fox && opening.fox->x < middle ? -1.0f : 1.0f;
        stand_x = opening.inside(middle, 190);
        // Turns an offset into a spot that faces the stand. With the stand at 300 and side 1, an
        // offset of -43 gives 257 facing right, and 150 gives 450 facing left.
        const auto beside = [&](float way) {
            return Spot{opening.inside(stand_x + way * side, 40), way > 0 ? -side : side};
        };
        // With a fox both pets wait on the side away from it, b behind a. Without one they stand
        // on either side of the stand.
        a_spot = beside(uses_fox ? -43 : 43);
        b_spot = beside(uses_fox ? -92 : -43);
        fox_spot = beside(150);
        serve_x = opening.inside(stand_x + (uses_fox ? 36 : 22) * side, 44);
    }

    stage::CocoaStand& stand(const Moment& now) const { return now.thing(stand_prop).as<stage::CocoaStand>(); }

    void gather(Moment& now) {
        enum { opens, pleased };
        if (once(opens)) {
            Prop& prop = now.lay(stand_prop, stage::CocoaStand{}, stand_x);
            prop.fade_delay = 1.1f;
            prop.alpha = 0.05f;
        }
        Prop& prop = now.thing(stand_prop);
        // Fades in from 0.05 to 1 in about 0.4 s.
        prop.alpha = std::min(prop.alpha + 2.5f * now.dt, 1.0f);
        const bool a_there = now.hurry(now.a, a_spot, 140);
        // The call for b comes before the test of a, so b keeps moving while a is still on its
        // way.
        const bool both_there = now.hurry(now.b, b_spot, 140) && a_there;
        for (Pet* pet : now.everybody()) {
            pet->mood = Mood::Content;
            now.look(*pet, stand_x, 20);
            if (both_there && t > 1.1f) now.pose(*pet, PetAction::Hop, Mood::Content, 7);
        }
        if (both_there && once(pleased)) {
            now.a.show_emote(EmoteKind::Star, 0, 1.2f);
            now.b.show_emote(EmoteKind::Heart, 0, 1.2f);
            now.play(SoundCue::Arpeggio);
        }
        // No fox counts as a fox in place, so the stage doesn't wait for one.
        const bool fox_there = !now.fox || now.hurry(*now.fox, fox_spot, 110, 12);
        if (now.fox && fox_there) now.fox->state = FoxState::Stalk;
        // All have to be there and 2.2 s gone; patience is the way out when somebody can't arrive.
        if ((both_there && fox_there && t >= 2.2f) || t > patience) next();
    }

    // The fox creeps up to the plate; or else b goes there.
    void fetch_sweet(Moment& now) {
        now.pose(now.a, PetAction::Rest, Mood::Content, 3);
        now.watch(now.a, now.b);
        now.look(now.b, serve_x, 18);
        if (now.fox) {
            now.pose(now.b, PetAction::Rest, Mood::Curious, 3);
            now.fox->state = FoxState::Stalk;
            now.fox->leg_phase += 9.5f * now.dt;
            // Returns until the fox has arrived, so everything below runs once, in the frame of
            // the theft.
            if (!glide(now.fox->x, serve_x, 105 * now.dt)) return;
            now.fox->state = FoxState::Bounce;
            now.fox->leg_phase = 0;
            now.fox->vx = 55 * side;
            now.fox->vy = -175;
        } else {
            now.b.mood = Mood::Cheeky;
            // The plain -1 means left. Without a fox side is 1 and a stands to the right of the
            // stand, so b has its back to a while it takes the marshmallow.
            if (!now.walk(now.b, {serve_x, -1}, 85)) return;
        }
        stand(now).marshmallows -= 1;
        // Laid at the plate and moved to the mouth by the next call, in the same frame. The prop
        // has to exist before hold_sweet() asks for it.
        now.add(sweet_prop, stage::Marshmallow{}, serve_x, 0);
        hold_sweet(now);
        now.b.show_emote(EmoteKind::Star, 0, 1.1f);
        now.play(SoundCue::SnowThump);
        next();
    }

    // Puts the marshmallow where the mouth is now. It doesn't follow by itself, so a stage that
    // leaves this out lets it hang in the air.
    void hold_sweet(Moment& now) const {
        now.carry(now.thing(sweet_prop), now.fox ? now.mouth(*now.fox) : now.mouth(now.b, 2, 2));
    }

    void bring_sweet(Moment& now) {
        now.pose(now.a, PetAction::Rest, Mood::Content, 3);
        now.look(now.a, server_x(now), 20);
        // Gives the fox 0.1 s to leave the ground, or its leap could be taken for finished before
        // it began.
        bool there = t > 0.1f;
        if (now.fox) {
            now.fox->leg_phase += 7 * now.dt;
            there &= now.is_down(*now.fox);
            if (there) now.fox->state = FoxState::Idle;
            now.pose(now.b, PetAction::Hop, Mood::Cheeky, 8);
            now.look(now.b, now.fox->x, 26);
        } else {
            // Goes 50 past a and turns left, so b faces a from the outer side with the stand
            // behind a.
            there = t > 0.3f && now.walk(now.b, {now.inside(a_spot.x + 50, 42), -1}, 85);
            now.look(now.b, now.a.x, 22);
        }
        hold_sweet(now);
        if (there && t >= 1.3f) next();
    }

    // Who has the marshmallow, looks on.
    float server_x(const Moment& now) const { return now.fox ? now.fox->x : now.b.x; }

    // Keeps the bearer watching a, startled during the sip and amused soon after the burst. With a
    // fox b only rests, even when amused.
    void look_on(Moment& now, bool amused) const {
        if (now.fox) {
            now.fox->state = FoxState::Idle;
            now.fox->facing = now.a.x >= now.fox->x ? 1.0f : -1.0f;
        }
        face(now.b, now.a.x);
        now.pose(now.b, amused && !now.fox ? PetAction::Hop : PetAction::Rest, amused ? Mood::Laughing : Mood::Startled,
                 6);
        now.look(now.b, now.a.x, 16);
        hold_sweet(now);
    }

    void sip(Moment& now) {
        enum { tastes };
        if (once(tastes)) {
            face(now.a, server_x(now));
            now.a.show_emote(EmoteKind::Exclaim, 0, 1.2f);
            now.play(SoundCue::Pip);
        }
        now.pose(now.a, PetAction::Wobbling, Mood::Startled, 16);
        now.look(now.a, server_x(now), 20);
        look_on(now, false);
        stand(now).wobble = 0.22f * std::sin(18 * t);
        // Holds at 0.25 for the first 0.18 s, then rises to full at 0.71 s, before the burst at
        // 0.95 s.
        stand(now).pouring = clamp_to(1.4f * t, 0.25f, 1);
        if (t < 0.95f) return;
        now.a.vx = -18 * side;
        now.a.vy = -135;
        // Longer than needed; burst() sets it back to 0 when it ends.
        now.a.dizzy_left = 1.2f;
        fountain(now);
        now.play(SoundCue::Pop);
        now.play(SoundCue::SnowThump);
        next();
    }

    // Sparkles, cocoa and foam.
    void fountain(Moment& now) const {
        constexpr Fountain sparkles{14, 0.25f, 0.12f, 0.706f, 85, 125, 14, 6};
        std::vector<Particle>& particles = now.context.particles;
        const auto chance = [&] { return scene_rand(now.context); };
        const float y = now.ground_y - 22;
        spout(now.context, sparkles, stand_x, y, [&](float x, float from_y, float vx, float vy, size_t) {
            particles.push_back(spawn_confetti(x, from_y, vx, vy));
        });
        for (int i = 0; i < 8; ++i) {
            // Even numbers go right and odd ones left, so the eight streaks split evenly.
            const float vx = (35 + 75 * chance()) * (i % 2 == 0 ? 1.0f : -1.0f);
            particles.push_back(spawn_streak(stand_x, y, vx, -(70 + 90 * chance())));
        }
        for (int i = 0; i < 6; ++i) {
            // Six directions 60 degrees apart, each shifted by a little less than half a step. The
            // upward speed doesn't depend on the angle, so no foam starts downwards.
            const float angle = two_pi * static_cast<float>(i) / 6 + 0.4f * chance();
            const float x = stand_x + 10 * (chance() - 0.5f);
            add_snow(now.context, x, y - 2, (45 + 65 * chance()) * std::cos(angle), -(65 + 55 * chance()));
        }
    }

    void burst(Moment& now) {
        now.pose(now.a, PetAction::Roll, t < 0.9f ? Mood::Dizzy : Mood::Startled, 11);
        // Waits 0.1 s, as a was thrown up at the end of the sip.
        if (t > 0.1f && now.is_down(now.a)) now.a.vx = 0;
        look_on(now, t > 0.4f);
        // The swing dies away: 0.16 at first, about 0.02 after one second.
        stand(now).wobble = 0.16f * std::sin(13 * t) * std::exp(-2.2f * t);
        // Starts at 1, where the sip left it, and sinks to 0.2 after 1.45 s.
        stand(now).pouring = clamp_to(1 - 0.55f * t, 0.2f, 1);
        if (t < 1.7f) return;
        hop(now.a, -125);
        now.a.dizzy_left = 0;
        now.thing(sweet_prop).fading = true;
        // A fresh stand clears the wobble and the pouring and sets out the mugs. Its age is read
        // from the old one before that is overwritten, so the stand doesn't start anew.
        stand(now) = {.mugs = static_cast<uint8_t>(now.fox ? 3 : 2), .age = stand(now).age};
        now.show(EmoteKind::Heart, 1.5f);
        now.play(SoundCue::Arpeggio);
        next();
    }

    // A mug for everybody.
    void enjoy(Moment& now) {
        // With a fox b moves round to the far side, so that the two have the stand between them.
        // For a stand at 300 and side 1, a is at 257, b at 343 and the fox at 392.
        const Spot other_side{now.inside(stand_x + 43 * side, 40), -side};
        // Changes about every 0.56 s. The comparison below lets one pet hop while the other rests,
        // b first.
        const bool a_drinks = to_whole<int>(1.8f * t) % 2 == 1;
        for (Pet* pet : now.everybody()) {
            const bool is_a = pet == &now.a;
            pet->mood = Mood::InLove;
            now.look(*pet, stand_x, 20);
            // The hop from the end of the burst may still be going on, and walking starts after
            // the landing.
            if (!now.is_down(*pet)) {
                pet->action = PetAction::Hop;
            } else if (now.walk(*pet, is_a ? a_spot : now.fox ? other_side : b_spot, is_a ? 120 : 130)) {
                now.pose(*pet, is_a == a_drinks ? PetAction::Hop : PetAction::Rest, Mood::InLove, 5.2f);
            }
        }
        const Spot beside{now.inside(stand_x + 92 * side, 44), -side};
        if (now.fox && now.walk(*now.fox, beside, 105, 12)) {
            now.fox->state = FoxState::Beg;
            now.fox->puff_cooldown = 0.4f;
        }
        // The marshmallow has been fading since the burst and may be gone, so it is looked up
        // first.
        if (now.find(sweet_prop)) hold_sweet(now);
        steam(now);
        if (t >= 2.1f) now.thing(stand_prop).fading = true;
        if (t >= 3) next();
    }

    void steam(Moment& now) {
        const auto aside = [&](float width) { return width * (scene_rand(now.context) - 0.5f); };
        if (now.every(heart_time, 0.48f)) now.heart(stand_x + aside(44), 42);
        // Hearts and steam have separate timers; hearts come first because this return would skip
        // them.
        if (!now.every(steam_time, 0.24f)) return;
        const float rise = 26 + 18 * scene_rand(now.context);
        now.context.particles.push_back(spawn_streak(stand_x + aside(18), now.ground_y - 25, aside(16), -rise));
    }
};

}  // namespace

std::unique_ptr<Scene> make_hot_cocoa_stand(const Opening& opening) {
    return std::make_unique<HotCocoaStand>(opening);
}
