/*
 * Plays the theft of a snack: a digs it out, b sneaks up and runs off with it but loses it in a
 * chase, and a catches and splits it. The snack stays one prop through the stages, and how it is
 * moved tells who has it: it falls freely, is led to a hand by carry() or lowered by put_before().
 * dir is fixed at the start and places the pets, while run_dir follows the thief and changes on
 * the way. The enums inside stages name events that once() lets through a single time.
 */
#include "base/num.h"
#include "world/scenes/scene.h"

#include <algorithm>
#include <cmath>

// One unpacks a snack, the other steals it. After a chase the thief stumbles, the owner catches the snack in the air
// and shares it.

namespace {

enum : uint32_t { snack_prop, half_prop };

// Gives 1 for equal places too, so a direction made from it is never 0.
float side_of(const Pet& pet, const Pet& other) {
    return other.x >= pet.x ? 1.0f : -1.0f;
}

struct SnackThief final : StagedScene<SnackThief> {
    float dir = 1;  // from the owner to its snack, away from the thief
    float home = 0;
    float snack_x = 0;
    TreatKind look{};
    // tiptoe sets it before its first use; notice and chase change it afterwards.
    float run_dir = 1;  // of the thief
    float drop_x = 0;
    // The clock for every() in celebrate, a field because it has to last from frame to frame.
    float heart_time = 0;

    static auto stages() {
        using S = SnackThief;
        return std::array{&S::arrive, &S::unpack,      &S::admire, &S::tiptoe, &S::back_away, &S::notice,
                          &S::chase,  &S::catch_snack, &S::gloat,  &S::share,  &S::celebrate};
    }

    explicit SnackThief(const Opening& opening) : StagedScene(opening) {
        // With a at 300 and b at 500 on a wide stage, dir is -1: the snack comes up at 274, on the
        // side away from b, and b lurks at 300 + 165 = 465.
        dir = opening.b_x() < opening.a_x() ? 1.0f : -1.0f;
        home = opening.inside(opening.a_x(), 160);
        snack_x = opening.inside(home + 26 * dir, 24);
        // Kept in a field because break_snack needs the same kind again for the second half.
        look = companion_profile(opening.pets[opening.a].species).snack;
    }

    void arrive(Moment& now) {
        now.a.mood = now.b.mood = Mood::Curious;
        now.look(now.a, snack_x, 6);
        now.look(now.b, now.a.x, 24);
        const bool a_there = now.hurry(now.a, {home, dir}, 125);
        // lurk() stands before && so that b moves in each frame, even while a is still on its way.
        if ((lurk(now) && a_there) || t > patience) next();
    }

    // Tells whether b has reached its place behind the owner's back. unpack calls it as well, so b
    // can finish the way if patience ended arrive early.
    bool lurk(Moment& now) const { return now.hurry(now.b, {now.inside(home - 165 * dir, 55), dir}, 175); }

    void unpack(Moment& now) {
        dig(now, now.a, dir, 26, 95);
        now.b.mood = Mood::Curious;
        if (lurk(now)) now.pose(now.b, PetAction::Crouch, Mood::Cheeky, 4);
        now.look(now.b, snack_x, 6);
        if (t < 1.5f) return;

        // It starts as a loose prop with an upward speed, and admire waits until it has landed.
        Prop& snack = now.add(snack_prop, stage::Treat{look}, snack_x, 10);
        snack.vx = 6 * dir;
        snack.vy = -175;
        snack.spin = 6 * dir;
        snack.facing = dir;
        now.puffs(snack_x, 3, 0, 6);
        now.play(SoundCue::SnowThump);
        now.pose(now.a, PetAction::Rest, Mood::Startled, 0);
        next();
    }

    void admire(Moment& now) {
        enum { lands };
        Prop& snack = now.thing(snack_prop);
        dream(now, t < 0.7f ? Mood::Content : Mood::Drowsy, 1.8f);
        now.pose(now.b, PetAction::Crouch, Mood::Cheeky, 4.5f);
        now.look(now.b, snack_x, 4);
        if (snack.grounded && once(lands)) now.set_down(snack, snack.x);
        if (t > 1.8f && snack.grounded) next();
    }

    // Turns the owner to snack_x, where the snack came up, and not to the prop. So it goes on
    // gazing there while the snack is carried off behind it.
    void dream(Moment& now, Mood mood, float pace) const {
        now.a.facing = dir;
        now.pose(now.a, PetAction::Rest, mood, pace);
        now.look(now.a, snack_x, 4);
    }

    // In little rushes.
    void tiptoe(Moment& now) {
        Prop& snack = now.thing(snack_prop);
        Pet& thief = now.b;
        // Swings between 0.35 and 1, so the thief moves at 24 to 68 per second, with about 1.3
        // seconds from one rush to the next.
        const float haste = 0.35f + 0.65f * (0.5f + 0.5f * std::sin(4.8f * t));
        const float reach = std::fabs(now.hand(thief).x - thief.x);
        dream(now, t < 1.1f ? Mood::Content : Mood::Drowsy, 1.5f);
        now.look(thief, snack_x, 4);
        // Stops short of the snack by the reach of the hand, on the side the thief comes from:
        // with a reach of 15, dir -1 and the snack at 274, it stops at 289.
        const bool there = glide(thief.x, now.inside(snack.x - reach * dir, 40), 68 * haste * now.dt);
        thief.facing = dir;
        now.pose(thief, PetAction::Crouch, Mood::Cheeky, 6.5f * haste + 4);
        if (!there && t < patience) return;
        now.play(SoundCue::SnowThump);
        // Back the way it came, away from the owner.
        run_dir = -dir;
        next();
    }

    // `height` is that of the hand.
    void carry(Moment& now, const Pet& pet, float height) const {
        Prop& snack = now.thing(snack_prop);
        const Vec2 hand = now.hand(pet, height);
        // Begins where the snack is now and moves it by at most 450 per second along each axis, so
        // it also passes from one pet to another without a jump.
        Vec2 place{snack.x, snack.y};
        glide(place.x, now.inside(hand.x, 14), 450 * now.dt);  // it takes a moment when the pet turns round
        glide(place.y, hand.y, 450 * now.dt);
        now.hold(snack, place);
        snack.facing = pet.facing;
        snack.angle = 0;
    }

    void back_away(Moment& now) {
        dream(now, Mood::Content, 1.5f);
        now.b.facing = run_dir;
        now.b.x = now.inside(now.b.x + 135 * run_dir * now.dt, 55);
        now.pose(now.b, PetAction::Crouch, Mood::Cheeky, 15);
        now.look(now.b, now.a.x, 24);
        carry(now, now.b, 0.55f);
        if (t > 1.4f) next();
    }

    void notice(Moment& now) {
        enum { misses_it, wonders, understands };
        Pet& owner = now.a;
        Pet& thief = now.b;
        const float away = now.inside(home + 260 * run_dir, 60);
        if (glide(thief.x, away, 120 * now.dt)) face(thief, owner.x);
        now.pose(thief, PetAction::Crouch, Mood::Cheeky, 14);
        now.look(thief, owner.x, 24);
        carry(now, thief, 0.55f);

        if (t < 0.65f) {
            dream(now, Mood::Startled, 2);
            // Leaving here skips only the test for the end of the stage, which cannot be met
            // before 0.65 seconds.
            if (!once(misses_it)) return;
            owner.sweat = 0.9f;
            now.play(SoundCue::Pip);
        } else if (t < 1.85f) {
            // The owner first searches ahead, then turns from 1.25 seconds on and finds the thief
            // behind it.
            const bool looks_back = t >= 1.25f;
            owner.facing = looks_back ? -dir : dir;
            now.pose(owner, PetAction::Rest, Mood::Curious, 2);
            now.look(owner, looks_back ? thief.x : owner.x + 90 * dir, 20);
            if (once(wonders)) owner.show_emote(EmoteKind::Question, 0, 1.15f);
        } else {
            face(owner, thief.x);
            now.pose(owner, PetAction::Rest, Mood::Grumpy, 2);
            now.look(owner, thief.x, 20);
            if (once(understands)) {
                owner.show_emote(EmoteKind::Exclaim, 0, 1.15f);
                hop(owner, -125);
                now.play(SoundCue::SnowThump);
            }
        }
        if (t <= 2.75f) return;
        // Measured anew from where the two stand, so the chase begins with the thief running away
        // from the owner.
        run_dir = side_of(owner, thief);
        next();
    }

    void chase(Moment& now) {
        Pet& owner = now.a;
        Pet& thief = now.b;
        // Read once, before the turn may set vy. In the leap vx is 0 and the block below is
        // skipped, so the thief rises on the spot while the owner runs on beneath it.
        const bool down = now.is_down(thief);
        if (down) {
            const bool at_the_end = run_dir < 0 ? thief.x < 75 : thief.x > now.width - 75;
            thief.vx = 0;
            if (at_the_end) {
                run_dir = -run_dir;
                thief.vy = -240;  // the other runs through under it
                now.play(SoundCue::Whoosh);
            }
            thief.facing = run_dir;
            thief.x = now.inside(thief.x + 175 * run_dir * now.dt, 50);
        }
        now.pose(thief, PetAction::Walk, Mood::Laughing, 18);
        now.look(thief, owner.x, 20);
        carry(now, thief, 1);

        face(owner, thief.x);
        // At 185 against 175 the owner gains only 10 per second on a running thief, so it gets
        // past mainly during the leaps.
        owner.x = now.inside(owner.x + 185 * owner.facing * now.dt, 44);
        now.pose(owner, PetAction::Walk, Mood::Grumpy, 18);
        now.look(owner, thief.x, 20);

        const bool has_room = thief.x > 85 && thief.x < now.width - 85;
        // vy >= 0 rules out the frame in which the thief has just leapt, when down is still true.
        // From 2.3 seconds on it stumbles where 85 are free on both sides, after 4.2 seconds
        // anywhere.
        if (down && thief.vy >= 0 && (t > 4.2f || (t > 2.3f && has_room))) stumble(now);
    }

    void stumble(Moment& now) {
        Pet& thief = now.b;
        thief.vx = thief.vy = 0;
        thief.squash = 0.7f;
        now.pose(thief, PetAction::Sprawl, Mood::Startled, 0);
        now.puffs(thief.x, 3, 55 * run_dir, 8);
        now.play(SoundCue::Boop);

        // How long the snack is meant to fly. catch_snack uses the same 0.65 for the owner's leap,
        // so the two must change together. With the snack at 300 and drop_x at 248, vx is -52 /
        // 0.65 = -80.
        constexpr float flight = 0.65f;
        Prop& snack = now.thing(snack_prop);
        // On the owner's side of the thief, so the owner need not pass it to get there.
        drop_x = now.inside(thief.x + 42 * side_of(thief, now.a), 85);
        snack.pinned = false;
        snack.vy = -270;
        snack.vx = (drop_x - snack.x) / flight;
        snack.spin = 9 * thief.facing;
        next();
    }

    void catch_snack(Moment& now) {
        enum { leaps, catches };
        Pet& owner = now.a;
        const Prop& snack = now.thing(snack_prop);
        now.pose(now.b, PetAction::Sprawl, t < 0.7f ? Mood::Dizzy : Mood::Grumpy, 4);
        now.look(now.b, owner.x, 40);
        if (!happened(leaps)) {
            owner.mood = Mood::Startled;
            owner.look_at = Vec2{snack.x, snack.y};
            now.walk(owner, drop_x, 220);
            if (t < 0.22f) return;
            once(leaps);
            face(owner, drop_x);
            owner.vy = -215;
            // Spreads the way over what is left of the snack's flight: at 0.22 seconds 0.43
            // remain, so 43 to go give a speed of 100. The floor of 0.28 keeps a late leap from
            // dividing by a tiny or negative time.
            owner.vx = clamp_to((drop_x - owner.x) / std::max(0.65f - t, 0.28f), -260, 260);
            now.play(SoundCue::Whoosh);
        }
        const bool down = now.is_down(owner);
        if (down) owner.vx = 0;
        owner.x = now.inside(owner.x, 44);
        now.pose(owner, down ? PetAction::Hop : PetAction::Bound, Mood::Laughing, down ? 9 : 11);
        // Shortly before the 0.65 seconds of flight are over, so carry() takes the snack out of
        // the air.
        if (t < 0.56f) return;
        if (once(catches)) {
            owner.show_emote(EmoteKind::Star, 0, 0.9f);
            now.play(SoundCue::Arpeggio);
        }
        carry(now, owner, 1);
        if (t > 1.2f && down) next();
    }

    void gloat(Moment& now) {
        Pet& owner = now.a;
        face(owner, now.b.x);
        face(now.b, owner.x);
        // Steps backwards, still facing the thief, until they are 68 apart; this leaves room for
        // the snack between them.
        if (std::fabs(now.b.x - owner.x) < 68) owner.x = now.inside(owner.x - 90 * owner.facing * now.dt, 55);
        now.cheer(owner, 9);
        now.look(owner, now.b.x, 20);
        now.pose(now.b, PetAction::Rest, Mood::Grumpy, 1.5f);
        now.b.sweat = 0.5f;
        now.look(now.b, owner.x, 20);
        put_before(now, owner);
        if (t > 1.2f) next();
    }

    // gloat and share both call it, so a snack not yet down in one is lowered further in the
    // other. grounded is set by hand because a glide, not a fall, brings it down.
    void put_before(Moment& now, const Pet& owner) const {
        Prop& snack = now.thing(snack_prop);
        glide(snack.y, now.ground_y - snack.traits().height, 160 * now.dt);
        glide(snack.x, now.inside(owner.x + 18 * owner.facing, 16), 260 * now.dt);
        snack.grounded = snack.y >= now.ground_y - snack.traits().height;
    }

    void share(Moment& now) {
        enum { breaks_it, gives };
        Pet& owner = now.a;
        Pet& other = now.b;
        const float side = side_of(owner, other);
        now.pose(other, PetAction::Rest,
                 happened(gives)       ? Mood::Content
                 : happened(breaks_it) ? Mood::Startled
                                       : Mood::Grumpy,
                 1.8f);
        other.facing = -side;
        now.look(other, owner.x, 20);
        now.look(owner, other.x, 24);
        if (!happened(breaks_it)) {
            const float apart = std::fabs(other.x - owner.x);
            const float x = now.inside(other.x - 68 * side, 55);
            owner.mood = Mood::Curious;
            // A range, so that the owner does not fidget around one exact distance. With the other
            // at 400 and the owner at 300, it walks at 125 towards 332; when too close it makes
            // room at 95.
            const bool close = apart >= 64 && apart <= 78;
            // Rest also serves as the sign that the owner has arrived, read by the test below, so
            // nothing in between may change the action.
            if (close || now.walk(owner, x, apart > 78 ? 125 : 95)) owner.action = PetAction::Rest;
            owner.facing = side;
            put_before(now, owner);
            if (t < 0.95f || (owner.action != PetAction::Rest && t < patience)) return;
            once(breaks_it);
            break_snack(now, side);
        }
        now.pose(owner, PetAction::Rest, Mood::Content, 2);
        // Reached only after break_snack has run, in this frame or an earlier one, so the half
        // exists.
        Prop& half = now.thing(half_prop);
        if (half.grounded && once(gives)) {
            now.set_down(half, half.x);
            other.show_emote(EmoteKind::Heart, 0, 1.1f);
            now.play(SoundCue::Arpeggio);
            // Moves the clock on so that at most 0.6 seconds remain until 2.3: a half that lands
            // at 1.55 leaves 0.6 and not 0.75.
            t = std::max(t, 1.7f);
        }
        if (happened(gives) && t > 2.3f) next();
    }

    // One half flies over to the other.
    void break_snack(Moment& now, float side) {
        Prop& snack = now.thing(snack_prop);
        snack.as<stage::Treat>().bitten = true;
        now.set_down(snack, snack.x);
        Prop& half = now.add(half_prop, stage::Treat{look, true}, snack.x, 12);
        // The speed for a flight of 0.6 seconds to a point 20 before the other: from 350 towards b
        // at 400 that is 30 / 0.6 = 50.
        half.vx = (now.inside(now.b.x - 20 * side, 16) - half.x) / 0.6f;
        half.vy = -210;
        half.spin = 6 * side;
        half.friction = 400;
        half.facing = -side;
        now.a.show_emote(EmoteKind::Heart, 0, 1.2f);
        now.play(SoundCue::SnowThump);
    }

    void celebrate(Moment& now) {
        enum { thanks };
        const float side = side_of(now.a, now.b);
        // They eat for 1.1 seconds, hop in love until 1.85 and then eat on in another pose until
        // the end at 2.8.
        const bool hops = t >= 1.1f && t < 1.85f;
        const PetAction action = hops ? PetAction::Hop : t < 1.1f ? PetAction::Rest : PetAction::Attend;
        now.a.facing = side;
        now.b.facing = -side;
        now.look(now.a, now.b.x, 20);
        now.look(now.b, now.a.x, 20);
        for (Pet* pet : now.everybody()) now.pose(*pet, action, hops ? Mood::InLove : Mood::Chewing, 5.2f);
        if (t >= 1.1f && once(thanks)) {
            hop(now.b, -95);
            now.a.show_emote(EmoteKind::Heart, 0, 1.1f);
        }
        if (now.every(heart_time, 0.55f)) {
            now.heart((now.a.x + now.b.x) / 2 + 14 * (scene_rand(now.context) - 0.5f), 44);
        }
        if (t > 2.8f) next();
    }
};

}  // namespace

std::unique_ptr<Scene> make_snack_thief(const Opening& opening) {
    return std::make_unique<SnackThief>(opening);
}
