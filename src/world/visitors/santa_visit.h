#pragma once

#include "world/input/events.h"
#include "world/weather/particle.h"

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

enum class ParcelKind : uint8_t { Letter, WishCard, HolidayCard, WishReply };

// The card on which the user picks a wish, and the wish on its way.
enum class SantaCard : uint8_t { Open, RowHovered, None, Lifting, Rising, Answering };

struct SantaClick {
    bool taken = false;
    std::optional<UiRequest> request;
};

struct CardBox {
    float center_x = 0;
    float top = 0;
    float bottom = 0;
};

// Santa's sleigh, his parcels and the user's wish; world px, never scaled.
struct SantaVisit {
    ParcelKind parcel_kind = ParcelKind::Letter;
    int parcel_wish = -1;  // answered preset wish 0..7, -1 = the user's own text
    float parcel_x = 0;    // bottom centre
    float parcel_y = 0;
    float parcel_vy = 0;
    float parcel_sway = 0;
    float parcel_age = 0;
    float parcel_open = 0;  // s, 0 = closed; gone at 1.7
    bool parcel_active = false;
    bool parcel_landed = false;
    ParcelKind next_kind = ParcelKind::Letter;
    SantaCard state = SantaCard::None;
    int row = 0;                       // under the pointer, with RowHovered; 4 = write your own
    int wish = -1;                     // on its way: preset 0..7, -1 = own text
    std::array<uint8_t, 4> presets{};  // preset wish in rows 0..3
    float card_anchor_x = 0;
    float card_anchor_y = 0;
    float card_fade = 0;
    std::string wish_text;
    float wish_x = 0;
    float wish_y = 0;
    float wish_t = 0;     // progress of Lifting
    float wish_time = 0;  // s in Rising
    float wish_target_y = 0;
    float reply_time = 0;
    float reply_x = 0;
    uint64_t day = 0;  // since 1970-01-01
    bool orb_active = false;
    float orb_x = 0;
    float orb_y = 0;
    float orb_vx = 0;
    float orb_vy = 0;
    bool dive = false;  // this flight fetches a wish
    float dive_x = 0;
    float dive_y = 0;
    float x = 0;  // the sleigh
    float y = 0;
    float dir = 1;
    float speed = 0;
    float gallop = 0;
    float bob_time = 0;  // since the start; 0 = not stepped yet
    float bob_y = 0;
    float tilt = 0;
    float sway = 0;
    float lean = 0;
    float swing = 0;  // spring of the load
    float swing_v = 0;
    float drop_x = 0;
    float cruise_y = 0;
    float world_width = 0;
    float ground = 0;
    bool flying = false;
    bool dropped = false;  // has dropped its parcel, or must not

    void start(float width, float height);
    void start_daily(float width, float height, uint64_t day);

    // True when Santa comes for the wish.
    bool take_wish(std::string_view text, float width, float ground);

    // True when a wish was caught.
    bool update(float dt, float width, float ground, float pointer_x, float pointer_y,
                std::vector<Particle>& particles);
    SantaClick on_click(float x, float y);
    bool card_at(float x, float y) const;
    bool parcel_at(float x, float y) const;
    CardBox card_box() const;

    // Card, wish and parcel go; a flying sleigh flies on.
    void clear();
};

inline constexpr int preset_wish_count = 8;
std::string_view preset_wish_text(int wish);
