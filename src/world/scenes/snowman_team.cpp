/*
 * Moves two pets through building a snowman, losing its head and putting it back, as a row of
 * stages that end by calling next(). Two rolled balls become one snowman prop in lift_chest, while
 * the head is a prop of its own whenever it is off the body. Places are handed from stage to stage
 * in a_start, b_start and head_start, so a stage that moves a ball must leave the right start for
 * the next. Up to admire the sides follow dir; from there on they follow away, the side to which
 * the head rolls.
 */
#include "base/num.h"
#include "base/vectors.h"
#include "world/scenes/scene.h"

#include <algorithm>
#include <cmath>

// Two build a snowman. Its head falls off and rolls away; they catch it and put it back.

namespace {

// snowman_prop is at first only the lowest ball. head_prop is used twice, and is taken away before
// it is added again.
enum : uint32_t { snowman_prop, chest_prop, head_prop };

constexpr float base_radius = 16;
constexpr float chest_radius = 11;
constexpr float head_radius = 7;
// The balls sink into each other: the base reaches up to 32, the chest from 27 to 49 and the head
// from 46 to 60. A change of one radius calls for new heights.
constexpr float chest_height = 38;  // of its middle above the ground
constexpr float neck_height = 53;   // likewise of the head's
constexpr float push_reach = 16;    // from the head to the one who pushes it

// What makes a snowman of three balls, and who hops to put it on.
struct Part {
    // Seconds into decorate. A hop is an upward speed and so negative; 0 means that this pet stays
    // on the ground.
    float time;
    float a_hop;
    float b_hop;
    Vec2 place;  // from the ground under the snowman, towards b
    SoundCue cue;
};
// The index of an entry is also its number for once() and happened() in decorate, so arms and eyes
// below must follow any change of order.
constexpr std::array<Part, 4> parts{{
    {0.38f, -130, 0, {4, -53}, SoundCue::SnowThump},       // nose
    {1.28f, 0, -130, {16, -42}, SoundCue::SnowThump},      // arms
    {2.15f, 0, -145, {0, -55}, SoundCue::SnowThump},       // eyes
    {2.95f, -120, -120, {0, -50.5f}, SoundCue::Arpeggio},  // mouth
}};
constexpr int arms = 1;
constexpr int eyes = 2;
// put_on adds 1 to the face for nose, eyes and mouth but not for the arms, which makes 3.
constexpr uint8_t whole_face = 3;

// In a bow from one place to another, `way` from 0 to 1.
void toss(Prop& ball, Vec2 from, Vec2 to, float way) {
    // The clamp holds the ball at its goal when a stage lasts longer than the flight. Halfway, the
    // bow adds its full 26: the chest, going from 11 to 38 above the ground, is then at 24.5 + 26
    // = 50.5.
    const float share = clamp_to(way, 0, 1);
    const Vec2 place = mix(from, to, share) - Vec2{0, 26 * std::sin(pi * share)};
    ball.x = place.x;
    ball.y = place.y;
    ball.grounded = false;
}

struct SnowmanTeam final : StagedScene<SnowmanTeam> {
    float dir = 1;      // from a to b
    float centre = 0;   // of the snowman
    float a_start = 0;  // where their balls were when the way began
    float b_start = 0;
    // Set by make_head, catch_head and roll_head_back, and read by head_flies_up as the point of
    // departure.
    Vec2 head_start;
    // Stays 0 for the first toss, so that the new head flies without turning; roll_head_back fills
    // it for the second.
    float head_roll = 0;
    // Chosen in admire, and independent of dir: either pet may be the one standing on that side.
    float away = 1;  // where the head rolls to

    // The playing order. snowman() works only after lift_chest, and the stages from
    // watch_head_fall on need the loose head that admire adds.
    static auto stages() {
        using S = SnowmanTeam;
        return std::array{&S::take_places,     &S::roll_first_ball, &S::roll_both_balls, &S::lift_chest,
                          &S::make_head,       &S::toss_head,       &S::decorate,        &S::admire,
                          &S::watch_head_fall, &S::chase_head,      &S::catch_head,      &S::get_round_head,
                          &S::roll_head_back,  &S::put_head_back,   &S::celebrate};
    }

    explicit SnowmanTeam(const Opening& opening) : StagedScene(opening) {
        dir = opening.a_x() <= opening.b_x() ? 1.0f : -1.0f;
        centre = opening.inside((opening.a_x() + opening.b_x()) / 2, 160);
    }

    void prepare(Moment& now) {
        for (Pet* pet : now.everybody()) now.look(*pet, centre, 24);
    }

    void take_places(Moment& now) {
        // The same distance that roll keeps at its start, 12 + 4 for the smallest ball, so the
        // pets don't jump when the pushing begins.
        constexpr float reach = 16;  // from them to their balls
        now.a.mood = now.b.mood = Mood::Curious;
        // With dir 1 and the centre at 400, a's ball is to lie at 304 with a at 288, and b's at
        // 492 with b at 508, if inside changes nothing.
        const bool a_there = now.hurry(now.a, {now.inside(centre - 96 * dir, 56) - reach * dir, dir}, 165);
        const bool b_there = now.hurry(now.b, {now.inside(centre + 92 * dir, 56) + reach * dir, -dir}, 165);
        if (!(a_there && b_there) && t < patience) return;

        // Measured from where a really stands, which may be short of its place if patience ran
        // out.
        a_start = now.inside(now.a.x + reach * dir, 36);
        begin_ball(now, snowman_prop, a_start, dir);
        now.b.show_emote(EmoteKind::Snowflake, 0, 1.4f);
        next();
    }

    void begin_ball(Moment& now, uint32_t ball, float x, float facing) const {
        // The track starts with no length; roll pulls its far end along with the ball.
        const stage::Track track{{x, now.ground_y}, {x, now.ground_y}};
        now.lay(ball, stage::SnowmanBall{.side = facing, .track = track}, x);
    }

    void roll_first_ball(Moment& now) {
        // From 304 to a centre at 400 this is 353.92. a stops there with a ball of radius 10.5,
        // and roll_both_balls takes up the same place and radius.
        const float half_way = a_start + 0.52f * (centre - a_start);
        roll(now, now.a, snowman_prop, {a_start, half_way}, {4, 10.5f}, dir);
        now.pose(now.b, PetAction::Rest, Mood::Curious, 2.4f);
        now.b.facing = -dir;
        // Comes after roll, which has just pointed a's look at the ball.
        now.b.look_at = now.a.look_at;
        if (t < 2) return;
        a_start = half_way;
        b_start = now.inside(now.b.x - 16 * dir, 36);
        begin_ball(now, chest_prop, b_start, -dir);
        next();
    }

    // Two seconds of pushing a ball that grows.
    void roll(Moment& now, Pet& pet, uint32_t number, Span way, Span radius, float facing) const {
        Prop& prop = now.thing(number);
        auto& ball = prop.as<stage::SnowmanBall>();
        const float share = clamp_to(t / 2, 0, 1);
        const float x = way.x0 + (way.x1 - way.x0) * share;
        ball.radius = radius.x0 + (radius.x1 - radius.x0) * share;
        // Rolling without slipping: the way covered divided by the radius gives the angle, so 2 at
        // radius 8 turns it by 0.25. prop.x must still be the old place here, hence set_down comes
        // later.
        ball.roll += (x - prop.x) / std::max(ball.radius, 3.5f);
        ball.track->to.x = x;
        now.set_down(prop, x);

        pet.facing = facing;
        // The pusher is placed by the ball and not by its own walking, and backs off as the ball
        // grows: 16 behind at radius 4, 28 at radius 16.
        pet.x = x - (12 + ball.radius) * facing;
        pet.look_at = Vec2{prop.x, prop.y};
        now.pose(pet, PetAction::Walk, Mood::Content, 9.5f);
        if (now.chance(8)) now.puffs(x - 0.5f * ball.radius * facing, 2, -45 * facing, 1);
    }

    void roll_both_balls(Moment& now) {
        roll(now, now.a, snowman_prop, {a_start, centre}, {10.5f, base_radius}, dir);
        // The chest stops 28 from the centre, just clear of the base, as the two radii add up to
        // 27.
        roll(now, now.b, chest_prop, {b_start, centre + 28 * dir}, {4, chest_radius}, -dir);
        if (t < 2) return;
        now.a.action = now.b.action = PetAction::Rest;
        next();
    }

    void lift_chest(Moment& now) {
        enum { lifted };
        wait(now, now.a, Mood::Content, 2.4f);
        now.b.facing = -dir;
        if (t < 0.35f) return now.pose(now.b, PetAction::Crouch, Mood::Curious, 3);
        if (once(lifted)) {
            hop(now.b, -175);
            now.play(SoundCue::Whoosh);
        }
        Prop& chest = now.thing(chest_prop);
        now.cheer(now.b, 9);
        // The flight begins at 0.35 and takes 0.85, so the chest lies still on the base for the
        // last 0.05 seconds of the stage.
        toss(chest, {centre + 28 * dir, now.ground_y - chest_radius}, {centre, now.ground_y - chest_height},
             (t - 0.35f) / 0.85f);
        now.b.look_at = Vec2{chest.x, chest.y};
        if (t < 1.25f) return;

        now.take_away(chest_prop);
        Prop& snowman = now.thing(snowman_prop);
        // The lowest ball's prop turns into the whole snowman and keeps its number. From here on
        // it must be read as a Snowman and no longer as a SnowmanBall.
        snowman.thing = stage::Snowman{.base = base_radius, .chest = chest_radius, .head = head_radius, .side = dir};
        snowman.fade_delay = 6;
        now.set_down(snowman, centre);
        sparkle(now, {0, -chest_height});
        now.puffs(centre, 34, 0, 6);
        now.play(SoundCue::SnowThump);
        next();
    }

    // Beside the snowman, until a hop is over.
    void wait(Moment& now, Pet& pet, Mood mood, float pace) const {
        now.pose(pet, now.is_down(pet) ? PetAction::Rest : PetAction::Hop, mood, pace);
        face(pet, centre);
    }

    // The distance is signed and counted from the snowman. A pet in the air isn't walked at all;
    // on the ground it walks until it has arrived, and then waits with the mood it already had.
    void go_to(Moment& now, Pet& pet, float distance, float speed, float pace = 2.4f) const {
        if (!now.is_down(pet) || now.walk(pet, centre + distance, speed)) wait(now, pet, pet.mood, pace);
    }

    stage::Snowman& snowman(const Moment& now) const { return now.thing(snowman_prop).as<stage::Snowman>(); }

    // The place is relative to the ground under the snowman, with up being negative. Needs the
    // snowman to exist.
    void sparkle(Moment& now, Vec2 place) const {
        snowman(now).sparkle = place;
        snowman(now).sparkle_left = 0.55f;
    }

    void make_head(Moment& now) {
        enum { found };
        wait(now, now.b, Mood::Curious, 2.4f);
        Pet& digger = now.a;
        if (t < 1.45f) {
            if (now.walk(digger, centre - 44 * dir, 110)) dig(now, digger, dir, 16, 100);
            return;
        }
        if (once(found)) {
            // The ball comes up in front of wherever a has got to by 1.45 seconds, even if a never
            // reached the digging place.
            const float x = now.inside(digger.x + 18 * dir, 36);
            now.add(head_prop, stage::SnowmanBall{.radius = head_radius, .side = dir}, x, head_radius).vy = -210;
            digger.show_emote(EmoteKind::Exclaim, 0, 0.9f);
            now.puffs(x, 4, 0, 6);
            now.play(SoundCue::SnowThump);
        }
        now.pose(digger, PetAction::Rest, Mood::Startled, 3);
        Prop& ball = now.thing(head_prop);
        look_at_ball(now, ball);
        if (t < 2.1f) return;
        now.set_down(ball, ball.x);
        // Taken after set_down, so that the toss starts from the resting ball and not from a point
        // in its jump.
        head_start = {ball.x, ball.y};
        for (Pet* pet : now.everybody()) hop(*pet, -165);
        now.play(SoundCue::Whoosh);
        next();
    }

    void look_at_ball(Moment& now, const Prop& ball) const {
        for (Pet* pet : now.everybody()) pet->look_at = Vec2{ball.x, ball.y};
    }

    void toss_head(Moment& now) {
        for (Pet* pet : now.everybody()) {
            now.cheer(*pet, 9);
            face(*pet, centre);
        }
        if (!head_flies_up(now, 0.95f, 1.05f)) return;
        now.puffs(centre, 50, 0, 5);
        next();
    }

    // From the ground onto the snowman; true when it is there for good.
    bool head_flies_up(Moment& now, float time, float end) const {
        Prop& ball = now.thing(head_prop);
        const float way = t / time;
        toss(ball, head_start, {centre, now.ground_y - neck_height}, way);
        // The turn left over from rolling unwinds in flight: a head_roll of -8 is -4 halfway and 0
        // on arrival, so the face lands upright.
        ball.as<stage::SnowmanBall>().roll = std::max(1 - way, 0.0f) * head_roll;
        look_at_ball(now, ball);
        if (t < end) return false;
        now.take_away(head_prop);
        snowman(now).has_head = true;
        sparkle(now, {0, -neck_height});
        now.play(SoundCue::SnowThump);
        return true;
    }

    void decorate(Moment& now) {
        now.look(now.a, centre, 50);
        now.look(now.b, centre, 45);
        now.a.mood = now.b.mood = Mood::Content;
        // The windows match the times in parts: a walks up and adds the nose at 0.38, b the arms
        // at 1.28 and the eyes at 2.15, and both hop for the mouth at 2.95.
        if (t < 0.9f) {
            go_to(now, now.a, -33 * dir, 100);
            wait(now, now.b, Mood::Content, 2.4f);
        } else if (t < 1.8f) {
            wait(now, now.a, Mood::Content, 2.4f);
            go_to(now, now.b, 33 * dir, 100);
        } else if (t < 2.7f) {
            wait(now, now.a, Mood::Content, 2.4f);
            const bool has_eyes = happened(eyes);
            now.pose(now.b, has_eyes ? PetAction::Hop : PetAction::Rest, has_eyes ? Mood::Laughing : Mood::Content, 7);
            now.b.facing = -dir;
        } else {
            for (Pet* pet : now.everybody()) now.pose(*pet, PetAction::Hop, Mood::Content, 8);
        }

        for (int i = 0; i < static_cast<int>(parts.size()); ++i) {
            const Part& part = parts[static_cast<size_t>(i)];
            // The time is tested first, or once() would be used up before the part is due. If a
            // slow frame passes two times, both parts go on in order.
            if (t >= part.time && once(i)) put_on(now, part, i == arms);
        }
        if (t >= 3.6f) next();
    }

    void put_on(Moment& now, const Part& part, bool are_arms) const {
        stage::Snowman& body = snowman(now);
        if (are_arms) {
            body.has_arms = true;
        } else {
            ++body.face;
        }
        if (part.a_hop < 0) hop(now.a, part.a_hop);
        if (part.b_hop < 0) hop(now.b, part.b_hop);
        // The table is written for b on the right; dir mirrors it.
        sparkle(now, {part.place.x * dir, part.place.y});
        now.play(part.cue);
    }

    void admire(Moment& now) {
        enum { begins };
        if (once(begins)) {
            now.show(EmoteKind::Heart, 2.2f);
            for (const float x : {-46.0f, 46.0f}) now.heart(centre + x, 52);
        }
        for (Pet* pet : now.everybody()) {
            pet->mood = Mood::InLove;
            // go_to is given a pace of 0, and the clock is moved on here at one rate, walking or
            // not.
            pet->anim_clock += 2.5f * now.dt;
            go_to(now, *pet, pet == &now.a ? -50 * dir : 50 * dir, 90, 0);
        }
        if (t < 1.9f) return;

        // The head rolls to the side with more room: with a width of 900 and the centre at 400
        // that is the right.
        away = centre < now.width / 2 ? 1.0f : -1.0f;
        snowman(now).has_head = false;
        // The face leaves with the head, as the loose ball has its own. put_head_back has to
        // restore both.
        snowman(now).face = 0;
        Prop& head = now.add(head_prop, stage::SnowmanBall{.radius = head_radius, .has_face = true, .side = away},
                             centre + 4 * away, neck_height);
        head.vx = 130 * away;
        head.vy = -70;
        head.friction = 8;
        for (Pet* pet : now.everybody()) pet->mood = Mood::Startled;
        now.show(EmoteKind::Exclaim, 1);
        now.play(SoundCue::Pip);
        next();
    }

    void watch_head_fall(Moment& now) {
        const Prop& head = now.thing(head_prop);
        look_at_ball(now, head);
        for (Pet* pet : now.everybody()) {
            now.pose(*pet, PetAction::Rest, Mood::Startled, 0);
            pet->facing = away;
        }
        // The time limit keeps the scene going if the head hasn't come to the ground by then.
        if (!head.grounded && t < 0.85f) return;
        now.play(SoundCue::Boop);
        next();
    }

    void chase_head(Moment& now) {
        Prop& head = now.thing(head_prop);
        // Room up to 85 from the edge. With a width of 320 and the centre at 160, away is -1 and
        // the room is 75, so the head stops 75 from the snowman; on a wide stage it stops at 85.
        const float room = away > 0 ? now.width - 85 - centre : centre - 85;
        if ((head.x - centre) * away >= clamp_to(room, 68, 85)) {
            // Friction alone might end the chase too early, so until 1.05 seconds a slow head is
            // pushed on again.
            head.vx = 0;
        } else if (t < 1.05f && std::fabs(head.vx) < 85) {
            head.vx = 95 * away;
        }
        look_at_ball(now, head);
        now.a.mood = now.b.mood = t < 0.85f ? Mood::Startled : Mood::Laughing;
        follow_head(now, now.a, head.x - 48 * away, 165, 7);
        follow_head(now, now.b, head.x - 20 * away, 205, 8);
        // b gets until 1.65 seconds to come within 28 of the head; after that it leaps from
        // wherever it is.
        if (t < 1.15f || (t < 1.65f && std::fabs(now.b.x - head.x) >= 28)) return;
        hop_to(now.b, head.x, -125, 0.36f);
        now.b.action = PetAction::Digging;
        head.friction = 260;
        next();
    }

    // On foot, or with a jump over the snowman.
    void follow_head(Moment& now, Pet& pet, float x, float speed, float pace) const {
        if (!now.is_down(pet)) {
            now.pose(pet, PetAction::Hop, pet.mood, pace);
            pet.facing = away;
            return;
        }
        // How far the pet is past the snowman, counted towards the head. A pet at -30 with its
        // goal at 50 jumps; one at -60 walks closer first, and one at 30 has the snowman behind
        // it.
        const float passed = (pet.x - centre) * away;
        if (passed >= -34 && passed <= 18 && (x - centre) * away > 16) {
            pet.vx = 82 * away;
            pet.vy = -255;
            pet.facing = away;
            pet.action = PetAction::Hop;
            return;
        }
        // Stops what is left of the jump, which would otherwise add to the walk.
        pet.vx = 0;
        now.walk(pet, x, speed);
    }

    void catch_head(Moment& now) {
        enum { caught };
        Prop& head = now.thing(head_prop);
        Pet& catcher = now.b;
        look_at_ball(now, head);
        now.a.mood = catcher.mood = Mood::Laughing;
        if (!now.is_down(now.a)) {
            now.a.action = PetAction::Hop;
        } else {
            now.a.vx = 0;
            now.walk(now.a, {head.x - 38 * away, away}, 150);
        }
        // Ends on landing or after 0.35 seconds, whichever comes first. After the catch,
        // happened() keeps b from going back to this pose.
        if (!happened(caught) && t < 0.35f && !now.is_down(catcher)) {
            catcher.action = PetAction::Digging;
            return;
        }
        catcher.action = PetAction::Sprawl;
        if (once(caught)) {
            catcher.vx = 0;
            now.set_down(head, head.x);
            now.puffs(head.x, 3, 0, 7);
            now.play(SoundCue::Pop);
        }
        // a must be on the ground, as it is about to be sent over the head.
        if (t < 0.75f || !now.is_down(now.a)) return;
        head_start = {head.x, head.y};
        // Lifts the catcher at least 3 off the ground, so that it counts as in the air from the
        // start of its hop.
        catcher.y = std::min(catcher.y, now.ground_y - 3);
        catcher.vx = 45 * away;
        catcher.vy = -150;
        catcher.action = PetAction::Shaking;
        catcher.mood = Mood::Content;
        // Lands a where roll_head_back will hold it, push_reach beyond the head.
        hop_to(now.a, head.x + push_reach * away, -150, 0.44f);
        next();
    }

    // Over the head, to push it from its far side.
    void get_round_head(Moment& now) {
        now.pose(now.a, PetAction::Hop, Mood::Content, 8);
        now.a.facing = -away;
        make_way(now, head_start.x, 185);
        if (!now.is_down(now.a)) return;
        now.a.vx = 0;
        next();
    }

    // The catcher steps back behind the one who pushes.
    void make_way(Moment& now, float head_x, float speed) const {
        Pet& catcher = now.b;
        catcher.mood = Mood::Content;
        if (!now.is_down(catcher)) {
            catcher.action = PetAction::Hop;
            catcher.facing = -away;
            return;
        }
        catcher.vx = 0;
        // 66 beyond the head leaves b well clear of a, which is only 16 beyond it.
        now.walk(catcher, {now.inside(head_x + 66 * away, 42), -away}, speed);
    }

    void roll_head_back(Moment& now) {
        constexpr float time = 0.75f;
        Prop& head = now.thing(head_prop);
        const Vec2 goal{now.inside(centre + 26 * away, 40), head_start.y};
        const float x = mix(head_start, goal, clamp_to(t / time, 0, 1)).x;
        float& roll = head.as<stage::SnowmanBall>().roll;
        roll += (x - head.x) / head_radius;
        head.x = x;
        // Usually towards the snowman, but taken from the two places in case inside has put the
        // goal beyond the head.
        now.a.facing = goal.x >= head_start.x ? 1.0f : -1.0f;
        now.a.x = x - push_reach * now.a.facing;
        now.pose(now.a, PetAction::Walk, Mood::Content, 11);
        // With the head going from 480 to 426 in 0.75 seconds, b follows at 72 a second and keeps
        // its distance.
        make_way(now, x, std::fabs(goal.x - head_start.x) / time);  // in step with it
        if (t < time) return;
        // The next toss starts here with this turn, so both are handed over before put_head_back.
        head_start = goal;
        head_roll = roll;
        hop_to(now.a, now.inside(centre - 44 * away, 42), -225, 0.66f);
        now.play(SoundCue::Whoosh);
        next();
    }

    void put_head_back(Moment& now) {
        now.cheer(now.a, 9);
        face(now.a, centre);
        now.b.mood = Mood::Content;
        // The same 44 on either side as in celebrate, so nobody has to change places there.
        if (now.walk(now.b, {centre + 44 * away, -away}, 165)) now.pose(now.b, PetAction::Hop, Mood::Content, 8);
        if (!head_flies_up(now, 0.6f, 0.6f)) return;
        // head_flies_up gives back only the head; the face was set to 0 in admire.
        snowman(now).face = whole_face;
        now.play(SoundCue::Arpeggio);
        for (Pet* pet : now.everybody()) hop(*pet, -140);
        next();
    }

    void celebrate(Moment& now) {
        enum { cheers, falls_in_love };
        if (t < 0.7f) {
            for (Pet* pet : now.everybody()) now.pose(*pet, PetAction::Hop, Mood::Content, 9);
            return;
        }
        if (once(cheers)) now.show(EmoteKind::Star, 1.8f);
        if (t >= 2.2f && once(falls_in_love)) {
            for (Pet* pet : now.everybody()) hop(*pet, -105);
            now.show(EmoteKind::Heart, 1.8f);
        }
        for (Pet* pet : now.everybody()) {
            pet->mood = t < 2.2f ? Mood::Content : Mood::InLove;
            pet->anim_clock += 2.2f * now.dt;
            go_to(now, *pet, pet == &now.a ? -44 * away : 44 * away, 110, 0);
            // Comes after go_to, which sets Rest for a pet that has arrived and is down. One that
            // still walks or hops is left alone.
            if (t >= 2.2f && pet->action == PetAction::Rest)
                pet->action = t < 2.9f ? PetAction::Hop : PetAction::Attend;
        }
        if (t >= 4.2f) next();
    }
};

}  // namespace

std::unique_ptr<Scene> make_snowman_team(const Opening& opening) {
    return std::make_unique<SnowmanTeam>(opening);
}
