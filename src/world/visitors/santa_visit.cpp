/*
 * Runs Santa's visit: the sleigh's flight, the parcel it drops, the wish card and the wish that
 * rises to the sleigh. start sets off a flight, update moves the parts on by one frame, and
 * on_click and take_wish feed in what the user does. A wish goes from an open card, or straight
 * from None, through Lifting, Rising and Answering back to None, where a reply parcel appears.
 * There is one parcel slot for all kinds, so a new parcel waits or is skipped while another is
 * there. Heights grow downwards, as on the screen.
 */
#include "world/visitors/santa_visit.h"

#include "base/num.h"
#include "base/random.h"
#include "config/settings_file.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace {

constexpr std::array<std::string_view, preset_wish_count> preset_wishes{
    "Snow for Christmas", "Cocoa for everyone",    "A nap with my pet",   "Fireworks tonight!",
    "Cozy socks & stars", "Playtime with the fox", "Quiet snowy morning", "Cookies for the elves",
};

constexpr float flight_height = 92;  // above the ground
constexpr float wish_height = 250;   // above the ground, where a wish waits for the sleigh
constexpr float card_width = 244;
constexpr float card_height = 199;
// Stands in the wish field for a text of the user's own; the presets are indices from 0 up, so -1
// can't clash with them.
constexpr int own_wish = -1;
// Rows 0 to 3 hold the presets, and this last one opens the box for writing.
constexpr int write_row = 4;

// Up to `vx` to each side, and between the two vertical speeds.
void throw_sparkles(std::vector<Particle>& particles, int count, Vec2 from, float vx, float first_vy, float last_vy) {
    for (int i = 0; i < count; ++i) {
        const float sideways = vx * (2 * rng_unit() - 1);
        const float down = first_vy + (last_vy - first_vy) * rng_unit();
        particles.push_back(spawn_confetti(from.x, from.y, sideways, down));
    }
}

bool card_is_open(const SantaVisit& visit) {
    return visit.state == SantaCard::Open || visit.state == SantaCard::RowHovered;
}

// Rows start 30 below the top and repeat every 33, of which the last 4 are a gap. At 100 below the
// top, down is 70, so row 2 is hit 4 into it; at 93, down is 63, which is 30 into row 1 and so in
// the gap.
std::optional<int> card_row_at(const SantaVisit& visit, float x, float y) {
    if (!visit.card_at(x, y)) return std::nullopt;
    const CardBox box = visit.card_box();
    const float down = y - box.top - 30;
    // Rounds down instead of towards zero, so that a point just above the rows gives -1 and not
    // row 0.
    const int row = to_whole<int>(std::floor(down / 33));
    if (std::fabs(x - box.center_x) > 110 || row < 0 || row > write_row) return std::nullopt;
    if (down - 33 * static_cast<float>(row) > 29) return std::nullopt;
    return row;
}

// The flight.

void rest_sleigh(SantaVisit& visit) {
    // Clears the motion left from the last flight, so that a new one doesn't begin in mid-swing.
    for (float* value : {&visit.gallop, &visit.bob_time, &visit.bob_y, &visit.tilt, &visit.sway, &visit.lean,
                         &visit.swing, &visit.swing_v}) {
        *value = 0;
    }
}

// The sleigh comes down for a wish at `from`.
void fetch_wish(SantaVisit& visit, int wish, Vec2 from) {
    // Starts the wish and a new flight together, replacing a flight that is still under way.
    // Marking the parcel as dropped keeps this flight from tossing one of its own.
    visit.state = SantaCard::Lifting;
    visit.wish = wish;
    visit.wish_x = from.x;
    visit.wish_y = from.y;
    visit.wish_t = 0;
    visit.flying = true;
    visit.dropped = true;

    const float height = std::max(visit.ground - wish_height, 90.0f);
    // The sleigh cruises low and reaches dive_y only around the wish. With the ground at 1000, it
    // cruises at 908 and passes the wish at 750, which is higher up.
    visit.cruise_y = visit.y = std::max(std::max(visit.ground, height + 60) - flight_height, 60.0f);
    visit.dive = true;
    visit.dive_x = from.x;
    visit.dive_y = height;
    rest_sleigh(visit);
    visit.sway = 0.28f;

    const bool from_left = from.x <= visit.world_width / 2;
    visit.dir = from_left ? 1.0f : -1.0f;
    // Comes in from the side nearer to the wish, from beyond the edge and at least 440 away.
    visit.x = from_left ? std::min(from.x - 440, -200.0f) : std::max(visit.world_width + 200, from.x + 440);
    // Aims to arrive after 2.2 seconds: from -200 to a wish at 960 is 1160, so the speed is about
    // 527. The limits win over the timing, so on very wide screens it takes longer.
    visit.speed = clamp_to(std::max(std::fabs(from.x - visit.x), 440.0f) / 2.2f, 220, 560);
}

void rock_sleigh(SantaVisit& visit, float rise, float dt) {
    const auto ease = [dt](float& value, float pace, float target) {
        // Capping the step at the whole distance keeps a long frame from overshooting the target.
        value += (target - value) * std::min(pace * dt, 1.0f);
    };
    const float bob = 1.35f * visit.bob_time;
    ease(visit.bob_y, 10, 5 * std::sin(bob) + 4 * std::sin(visit.gallop));
    ease(visit.tilt, 8.5f, 0.045f * std::cos(visit.gallop) - 0.008f * (0.12f * rise + 8 * std::cos(bob)));
    ease(visit.sway, 5, 0.24f * std::sin(1.85f * visit.bob_time));
    // Uses the tilt just eased above, so the order of these lines matters.
    ease(visit.lean, 7.5f, 0.085f * std::cos(visit.gallop - 0.85f) - 1.25f * visit.tilt);
    const float pull = 2.8f * std::sin(visit.gallop - 0.5f) - visit.swing;
    // A damped spring that follows the gallop. The speed is updated before the position, and the
    // clamp below bounds the swing after a long frame.
    visit.swing_v += (48 * pull - 5.2f * visit.swing_v) * dt;
    visit.swing = clamp_to(visit.swing + visit.swing_v * dt, -5.5f, 6.5f);
}

// Resets the whole parcel, whatever was in the slot before, so callers first make sure that it is
// free.
void place_parcel(SantaVisit& visit, ParcelKind kind, Vec2 place, float vy) {
    visit.parcel_kind = kind;
    visit.parcel_x = place.x;
    visit.parcel_y = place.y;
    visit.parcel_vy = vy;
    visit.parcel_sway = visit.parcel_age = visit.parcel_open = 0;
    visit.parcel_active = true;
    visit.parcel_landed = false;
}

void toss_parcel(SantaVisit& visit, std::vector<Particle>& particles) {
    visit.swing_v += 16;
    visit.sway += 0.16f;
    // Leaves from behind the sleigh with an upward speed, so it hops up before it falls.
    place_parcel(visit, visit.next_kind, {visit.x - 18 * visit.dir, visit.y + visit.bob_y - 14}, -250);
    throw_sparkles(particles, 10, {visit.parcel_x, visit.parcel_y}, 90, -30, -140);
}

void fly(SantaVisit& visit, float dt, std::vector<Particle>& particles) {
    visit.x += visit.speed * visit.dir * dt;
    visit.bob_time += dt;
    visit.gallop = wrap_phase(visit.gallop + 10.5f * dt);

    const float old_y = visit.y;
    const float from_dip = (visit.x - visit.dive_x) / 230;
    // A bell curve around dive_x: 1 right at the wish, about 0.37 at 230 away and under 0.02 at
    // 460, so the sleigh eases in and out of its cruising height.
    const float dip = visit.dive ? std::exp(-from_dip * from_dip) : 0.0f;
    visit.y = visit.cruise_y + (visit.dive_y - visit.cruise_y) * dip;
    // The guard avoids dividing by a frame time of zero, and the clamp tames the jump when the
    // height changes suddenly.
    rock_sleigh(visit, dt > 1e-5f ? clamp_to((visit.y - old_y) / dt, -400, 400) : 0.0f, dt);

    // Multiplying by dir makes one test serve both directions. The drop counts as done even when
    // an old parcel is still there, so nothing is tossed later in this flight.
    if (!visit.dropped && (visit.x - visit.drop_x) * visit.dir >= 0) {
        visit.dropped = true;
        if (!visit.parcel_active) toss_parcel(visit, particles);
    }
    if (visit.dir > 0 ? visit.x > visit.world_width + 260 : visit.x < -260) visit.flying = false;
}

// The parcel.

void open_card(SantaVisit& visit) {
    visit.state = SantaCard::Open;
    // Distinct offsets below the number of wishes give four different rows. With eight wishes, day
    // 3 offers 3, 5, 0 and 2.
    constexpr std::array<uint64_t, 4> offsets{0, 2, 5, 7};
    for (size_t i = 0; i < offsets.size(); ++i) {
        visit.presets[i] = static_cast<uint8_t>((visit.day + offsets[i]) % preset_wish_count);
    }
    visit.card_anchor_x = visit.parcel_x;
    visit.card_anchor_y = visit.parcel_y;
    visit.card_fade = 0;
}

// parcel_open is both flag and clock: 0 means closed, and above 0 it counts the seconds since the
// click. A tossed parcel speeds up from -250 to 46 in about 0.6 seconds and then sways; a reply
// starts at 58, so it skips that phase and keeps its speed.
void step_parcel(SantaVisit& visit, float dt, std::vector<Particle>& particles) {
    constexpr float float_speed = 46;  // under the parachute
    const float rest_y = visit.ground - 2;
    visit.parcel_age += dt;
    if (!visit.parcel_landed) {
        if (visit.parcel_vy < float_speed) {
            visit.parcel_vy = std::min(visit.parcel_vy + 506 * dt, float_speed);
        } else {
            visit.parcel_sway += 2.5f * dt;
            visit.parcel_x += 24 * std::sin(visit.parcel_sway) * dt;
        }
        visit.parcel_y += visit.parcel_vy * dt;
        if (visit.parcel_y >= rest_y) {
            visit.parcel_y = rest_y;
            visit.parcel_landed = true;
        }
    }
    if (visit.parcel_open <= 0) {
        if (visit.parcel_landed) visit.parcel_y = rest_y;  // snow grows, taskbars come and go
        return;
    }
    const float before = visit.parcel_open;
    visit.parcel_open += dt;
    // Comparing the clock before and after the step fires the burst once, however long the frames
    // are.
    if (before < 0.45f && visit.parcel_open >= 0.45f) {
        throw_sparkles(particles, 16, {visit.parcel_x, visit.parcel_y - 22}, 120, -60, -200);
    }
    if (visit.parcel_open < 1.7f) return;
    visit.parcel_active = false;
    visit.parcel_open = 0;
    // The card opens only now, when the parcel is gone, and not while a wish is under way.
    if (visit.parcel_kind == ParcelKind::WishCard && visit.state == SantaCard::None) open_card(visit);
}

void step_orb(SantaVisit& visit, float dt, std::vector<Particle>& particles) {
    visit.orb_x += visit.orb_vx * dt;
    visit.orb_y += visit.orb_vy * dt;
    if (rng_unit() < 0.65f) throw_sparkles(particles, 1, {visit.orb_x, visit.orb_y}, 30, 20, 60);
    const bool caught = visit.flying && std::fabs(visit.orb_x - visit.x) < 60 && std::fabs(visit.orb_y - visit.y) < 45;
    // Flies on until it is above 85 or within 60 by 45 of the flying sleigh; either way it ends in
    // a burst.
    if (visit.orb_y >= 85 && !caught) return;
    throw_sparkles(particles, 20, {visit.orb_x, visit.orb_y}, 140, -110, 90);
    visit.orb_active = false;
}

// The wish.

void lift_wish(SantaVisit& visit, float dt) {
    // Runs from 0 to 1, in 1.7 seconds for the user's own wish and 0.42 for a preset.
    visit.wish_t += dt / (visit.wish == own_wish ? 1.7f : 0.42f);
    if (visit.wish_t < 1) return;
    visit.state = SantaCard::Rising;
    // The wish waits at the height the sleigh passes at, so the two can meet.
    visit.wish_target_y = visit.dive_y;
    visit.wish_time = 0;
}

// True when the sleigh catches it.
bool raise_wish(SantaVisit& visit, float dt, std::vector<Particle>& particles) {
    visit.wish_time += dt;
    if (visit.wish_y > visit.wish_target_y) {
        // Fast while far away, 840 a second at a distance of 300, and no slower than 380, so that
        // it arrives instead of creeping up. The next line stops it at the target.
        const float pace = std::max(2.8f * (visit.wish_y - visit.wish_target_y), 380.0f);
        visit.wish_y = std::max(visit.wish_y - pace * dt, visit.wish_target_y);
    }
    if (rng_unit() < 0.7f) {
        const float x = visit.wish_x + 12 * rng_unit() - 6;
        throw_sparkles(particles, 1, {x, visit.wish_y + 6}, 28, 24, 68);
    }
    const bool waits = std::fabs(visit.wish_y - visit.wish_target_y) < 28;
    const bool caught = visit.flying && waits && std::fabs(visit.x - visit.wish_x) < 46 &&
                        std::fabs(visit.y - visit.wish_target_y) < 46;
    // Ends the wait after 6 seconds, or sooner if the sleigh has already left. The reply comes all
    // the same; only the return value tells a catch from this.
    const bool given_up = visit.wish_time >= 6 || (!visit.flying && waits && visit.wish_time >= 1.2f);
    if (!caught && !given_up) return false;
    throw_sparkles(particles, 30, {visit.wish_x, visit.wish_y}, 165, -130, 110);
    visit.state = SantaCard::Answering;
    visit.reply_time = 1.8f;
    // The inner max keeps the range valid on a screen narrower than 160.
    visit.reply_x = clamp_to(visit.wish_x, 80, std::max(visit.world_width - 80, 80.0f));
    return caught;
}

void answer_wish(SantaVisit& visit, float dt) {
    visit.reply_time = std::max(visit.reply_time - dt, 0.0f);
    // A parcel that still lies there is opened first.
    if (visit.reply_time > 0 || visit.parcel_active) return;
    visit.parcel_wish = visit.wish;
    place_parcel(visit, ParcelKind::WishReply, {visit.reply_x, visit.wish_target_y + 18}, 58);
    visit.state = SantaCard::None;
}

SantaClick open_parcel(SantaVisit& visit) {
    // A further click on a parcel that is already opening is taken but asks for nothing, so the
    // request goes out once.
    if (visit.parcel_open > 0) return {true, std::nullopt};
    // Any value above 0 starts the clock in step_parcel. Marking it as landed stops a falling
    // parcel where it was clicked.
    visit.parcel_open = 0.001f;
    visit.parcel_landed = true;
    switch (visit.parcel_kind) {
        case ParcelKind::Letter:
            // Gives 1 to 12 in turn: day 11 gives 12 and day 12 gives 1.
            return {true, UiRequest{UiRequestKind::SantaLetter, visit.day % 12 + 1, {}}};
        case ParcelKind::WishCard:
            // Nothing to ask for yet: step_parcel opens the card when the clock runs out.
            return {true, std::nullopt};
        case ParcelKind::HolidayCard:
            return {true, UiRequest{UiRequestKind::CardPage, 0, {}}};
        case ParcelKind::WishReply:
            break;
    }
    if (visit.parcel_wish == own_wish) return {true, UiRequest{UiRequestKind::UserWish, 0, visit.wish_text}};
    return {true, UiRequest{UiRequestKind::WishReply, static_cast<uint64_t>(visit.parcel_wish), {}}};
}

}  // namespace

void SantaVisit::start(float width, float height) {
    // The ground from the last update may be unset or from another screen; if it doesn't fit this
    // height, 40 above the bottom edge stands in for it.
    const bool ground_is_known = std::isfinite(ground) && ground > 120 && ground <= height + 1;
    world_width = width;
    flying = true;
    // With a parcel still waiting, this flight drops none.
    dropped = parcel_active;
    dir = 1;
    speed = 210;
    x = -220;
    cruise_y = y = std::max((ground_is_known ? ground : height - 40) - flight_height, 60.0f);
    dive = false;
    rest_sleigh(*this);
    // The drop falls between a quarter and 78 percent of the width, 480 to about 1498 on 1920. On
    // narrower screens the start moves to 260, or to the middle if that is less.
    const float first = std::max(0.25f * width, std::min(0.5f * width, 260.0f));
    const float last = std::max(0.78f * width, first);
    drop_x = first + rng_unit() * (last - first);
    next_kind = static_cast<ParcelKind>(day % 3);
    // An open card closes, but a wish that is already on its way goes on.
    if (card_is_open(*this)) state = SantaCard::None;
}

void SantaVisit::start_daily(float width, float height, uint64_t today) {
    // The day has to be set first, because start picks the kind of parcel from it.
    day = today;
    start(width, height);
}

// Returns false and changes nothing if the text is empty after cleaning, another wish is under
// way, or a reply still waits. The last matters because open_parcel reads wish_text only on the
// click, and a new wish would overwrite it.
bool SantaVisit::take_wish(std::string_view text, float width, float ground_y) {
    std::string clean = normalize_user_text(text);
    const bool on_card = card_is_open(*this);
    const bool reply_is_here = parcel_active && parcel_kind == ParcelKind::WishReply;
    if (clean.empty() || reply_is_here || (!on_card && state != SantaCard::None)) return false;
    // Width and ground come before card_box, which places the card by them.
    world_width = width;
    ground = ground_y;
    wish_text = std::move(clean);
    const CardBox box = card_box();
    if (on_card) parcel_active = false;
    fetch_wish(
        *this, own_wish,
        on_card ? Vec2{box.center_x, (box.top + box.bottom) / 2} : Vec2{width / 2, std::max(ground_y - 150, 120.0f)});
    return true;
}

bool SantaVisit::update(float dt, float width, float ground_y, float pointer_x, float pointer_y,
                        std::vector<Particle>& particles) {
    world_width = width;
    ground = ground_y;
    // Read before the steps below, so a card that opens in this frame shows no hovered row until
    // the next one.
    const std::optional<int> row_at_pointer = card_row_at(*this, pointer_x, pointer_y);
    // The sleigh moves before the wish does, so a catch is judged by its position in this frame.
    // The return value is true only in the frame of a catch.
    if (flying) fly(*this, dt, particles);
    if (parcel_active) step_parcel(*this, dt, particles);
    if (orb_active) step_orb(*this, dt, particles);
    switch (state) {
        case SantaCard::Open:
        case SantaCard::RowHovered:
            card_fade = std::min(card_fade + dt / 0.26f, 1.0f);
            state = row_at_pointer ? SantaCard::RowHovered : SantaCard::Open;
            // Keeps the last row when the pointer leaves.
            row = row_at_pointer.value_or(row);
            return false;
        case SantaCard::None:
            return false;
        case SantaCard::Lifting:
            lift_wish(*this, dt);
            return false;
        case SantaCard::Rising:
            return raise_wish(*this, dt, particles);
        case SantaCard::Answering:
            answer_wish(*this, dt);
            return false;
    }
    return false;
}

// An open card comes before a parcel beneath it, and it takes clicks between its rows too, so they
// don't fall through.
SantaClick SantaVisit::on_click(float click_x, float click_y) {
    if (card_at(click_x, click_y)) {
        const std::optional<int> chosen = card_row_at(*this, click_x, click_y);
        if (!chosen) return {true, std::nullopt};
        if (*chosen == write_row) return {true, UiRequest{UiRequestKind::OpenWishBox, 0, {}}};
        const CardBox box = card_box();
        parcel_active = false;
        fetch_wish(*this, presets[static_cast<size_t>(*chosen)], {box.center_x, (box.top + box.bottom) / 2});
        return {true, std::nullopt};
    }
    return parcel_at(click_x, click_y) ? open_parcel(*this) : SantaClick{};
}

bool SantaVisit::card_at(float at_x, float at_y) const {
    if (!card_is_open(*this)) return false;
    const CardBox box = card_box();
    return std::fabs(at_x - box.center_x) <= card_width / 2 && at_y >= box.top && at_y <= box.bottom;
}

// The target is a square centred 12 above the parcel's foot, slightly larger for a reply.
bool SantaVisit::parcel_at(float at_x, float at_y) const {
    const float reach = parcel_kind == ParcelKind::WishReply ? 26.0f : 24.0f;
    return parcel_active && std::fabs(at_x - parcel_x) <= reach && std::fabs(at_y - (parcel_y - 12)) <= reach;
}

// The card hangs 46 above its anchor or the ground, whichever is higher, but its top stays at 16
// or below. The margin of 138 is half the card plus 16; a screen under 276 wide leaves only 138 as
// the centre.
CardBox SantaVisit::card_box() const {
    constexpr float margin = 138;
    const float bottom = std::max(std::min(ground, card_anchor_y) - 46, 215.0f);
    return {clamp_to(card_anchor_x, margin, std::max(world_width, 2 * margin) - margin), bottom - card_height, bottom};
}

// Drops card, wish, parcel and orb without a request; a sleigh in flight flies on.
void SantaVisit::clear() {
    state = SantaCard::None;
    parcel_active = false;
    parcel_open = 0;
    orb_active = false;
}

std::string_view preset_wish_text(int wish) {
    // Clamps before the cast, since a negative number would turn into a huge index; own_wish
    // therefore gives the first preset.
    return preset_wishes[static_cast<size_t>(std::clamp(wish, 0, preset_wish_count - 1))];
}
