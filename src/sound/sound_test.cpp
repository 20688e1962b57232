/*
 * Checks the clips, the mixer and the sound thread by what comes out of them. The mixer tests
 * render straight into a buffer and measure its peak, its steepest step or its balance; a mixer
 * carries its state from one render to the next, so the order of calls within a test matters. The
 * thread tests hand AudioControl a function that opens a FakeDevice, which reports to an Ear that
 * the test holds and can unplug.
 */
#include "sound/audio_control.h"
#include "sound/clip_bank.h"
#include "sound/mixer.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <cmath>
#include <limits>
#include <thread>

namespace {

using namespace std::chrono_literals;

// The search yields the sample itself and not its size, so the sign has to be taken off again. The
// clip must not be empty.
float loudest(const std::vector<float>& clip) {
    return std::fabs(*std::ranges::max_element(clip, {}, [](float sample) { return std::fabs(sample); }));
}

std::vector<int16_t> rendered(Mixer& mixer, float seconds) {
    // Rounding down to whole pairs before doubling keeps the count even, so left and right stay in
    // step.
    std::vector<int16_t> out(2 * static_cast<size_t>(seconds * sample_rate));
    mixer.render(out);
    return out;
}

// Between neighbouring samples of the left side.
int widest_step(const std::vector<int16_t>& sound) {
    int widest = 0;
    for (size_t i = 2; i < sound.size(); i += 2) widest = std::max(widest, std::abs(sound[i] - sound[i - 2]));
    return widest;
}

int loudest(const std::vector<int16_t>& sound) {
    int peak = 0;
    for (const int16_t sample : sound) peak = std::max(peak, std::abs(int{sample}));
    return peak;
}

SoundWishes ambience_of(WeatherEffect season) {
    return {.volume = 1, .season = season, .enabled = true};
}

// Plays at a pace of its own and can be unplugged.
struct Ear {
    // The counters rise on the sound thread while the test reads them, hence the atomics.
    std::atomic<int> opened = 0;
    std::atomic<int> closed = 0;
    std::atomic<int> heard = 0;
    std::atomic<bool> plugged = true;

    std::unique_ptr<AudioDevice> open();
};

struct FakeDevice final : AudioDevice {
    Ear& ear;
    explicit FakeDevice(Ear& listener) : ear(listener) {}
    ~FakeDevice() override { ++ear.closed; }
    // The answer does not depend on what was submitted, so this device never fills up; no value
    // stands for one that is gone.
    std::optional<size_t> room() override { return ear.plugged ? std::optional<size_t>(2) : std::nullopt; }
    bool submit(const AudioBlock&) override {
        ++ear.heard;
        return ear.plugged;
    }
};

std::unique_ptr<AudioDevice> Ear::open() {
    // A failed attempt is not counted, so `opened` tells how many devices there really were.
    if (!plugged) return nullptr;
    ++opened;
    return std::make_unique<FakeDevice>(*this);
}

template <typename Condition>
bool comes_true(Condition condition) {
    // Gives a slow machine about 20 s, 2000 times 10 ms. The condition is asked once more at the
    // end, so it must stay true once it is.
    for (int i = 0; i < 2000 && !condition(); ++i) std::this_thread::sleep_for(10ms);
    return condition();
}

}  // namespace

TEST(Sound, ClipsFollowTheirRecipes) {
    const auto arpeggio = [](double t) {
        double sum = 0;
        const double starts[]{0, 0.06, 0.12};
        const double pitches[]{1046.5, 1318.51, 1568};
        const double loudness[]{0.14, 0.12, 0.14};
        for (int k = 0; k < 3; ++k) {
            const double tau = t - starts[k];
            const double angle = 2 * std::numbers::pi * pitches[k] * tau;
            sum += loudness[k] * (std::sin(angle) + 0.25 * std::sin(2 * angle)) * std::exp(-7.5 * tau);
        }
        return static_cast<float>(sum);
    };
    // In samples and in the order of the bank: 24255 / 44100 is 0.55 s.
    const std::vector<size_t> lengths{24255, 7938,  21168, 50715, 13230, 31752, 7056,
                                      10584, 18522, 14994, 29988, 15435, 12348};
    const ClipBank& bank = clip_bank();
    for (size_t i = 0; i < lengths.size(); ++i) {
        const auto& clip = bank.clips[i];
        ASSERT_EQ(clip.size(), lengths[i]) << i;
        const bool struck = i == 4 || i == 6;  // snow and pop start with their noise
        EXPECT_EQ(clip[0] == 0, !struck) << i;
        EXPECT_GT(loudest(clip), 0.05f) << i;
        EXPECT_LE(loudest(clip), 0.9f) << i;
    }
    // Sample 6000 is at 0.136 s, after the last note has begun at 0.12 s, so the formula needs no
    // case for notes still to come.
    for (const size_t sample : {6000u, 12345u}) {
        EXPECT_NEAR(bank.clips[0][sample], arpeggio(static_cast<double>(sample) / 44100), 1e-4);
    }
    // Building again must give exactly the same samples, noise included.
    EXPECT_EQ(build_clip_bank().clips, bank.clips);
}

TEST(Sound, EightVoicesPlayAndTheOldestMakesRoom) {
    Mixer mixer;
    // The ninth clip takes the place of the first, which is the oldest. The volume of 2 has to
    // come out as 1.
    for (int i = 0; i < 9; ++i) mixer.play(i == 8 ? SoundCue::Thunder : SoundCue::Fling, 2);
    EXPECT_EQ(mixer.voices[0].serial, 9u);
    EXPECT_EQ(mixer.voices[0].place.left, 1);
    EXPECT_FLOAT_EQ(mixer.voices[1].place.left, 1.07f);
    EXPECT_EQ(mixer.voices[1].volume, 1);

    // Neither an unknown cue nor a volume that is no number may use up a serial, so the next one
    // is still 10.
    mixer.play(static_cast<SoundCue>(sound_count), 1);
    mixer.play(SoundCue::Pip, std::numeric_limits<float>::quiet_NaN());
    EXPECT_EQ(mixer.next_serial, 10u);
}

TEST(Sound, ComesFromBothSides) {
    Mixer mixer;
    const auto leaning = [&mixer] {  // how much louder it is on the right
        const std::vector<int16_t> sound = rendered(mixer, 0.5f);
        int64_t sum = 0;
        for (size_t i = 0; i < sound.size(); i += 2) sum += std::abs(sound[i + 1]) - std::abs(sound[i]);
        return sum;
    };
    mixer.play(SoundCue::Pip, 1);
    const int64_t first = leaning();
    mixer.play(SoundCue::Pip, 1);
    // The product is negative only if the two lean to different sides. Each sum stays below about
    // 22050 * 32768, so the product fits into 64 bits.
    EXPECT_LT(first * leaning(), 0) << "one on each";
    mixer.wishes = ambience_of(WeatherEffect::Rain);
    EXPECT_NE(leaning(), 0);
}

TEST(Sound, LoudMomentsAreBentSoftly) {
    Mixer mixer;
    const std::vector<float> steady(1000, 1.0f);
    mixer.voices[0].clip = &steady;
    mixer.voices[0].volume = 1;
    // Two whole pairs and one value left over, which must keep its 7. Full level comes out as
    // 30572, short of 32767.
    std::vector<int16_t> out(5, 7);
    mixer.render(out);
    EXPECT_EQ(out, (std::vector<int16_t>{30572, 30572, 30572, 30572, 7}));
}

// The steepest step is where a click would be heard.
TEST(Sound, NothingClicks) {
    for (size_t i = 0; i < sound_count; ++i) {
        Mixer mixer;
        mixer.play(static_cast<SoundCue>(i), 1);
        const auto& clip = mixer.bank.clips[i];
        float own_step = 0;
        for (size_t k = 1; k < clip.size(); ++k) own_step = std::max(own_step, std::fabs(clip[k] - clip[k - 1]));
        // The factor leaves room for a side that is louder than the clip, such as 1.07, and the 2
        // for rounding. The longest clip has 50715 samples, or 1.15 s, so 1.3 s outlasts them all.
        EXPECT_LE(widest_step(rendered(mixer, 1.3f)), 1.2f * own_step * 32767 + 2) << i;
        EXPECT_FALSE(mixer.audible()) << i;
    }

    for (const WeatherEffect season : {WeatherEffect::Snow, WeatherEffect::Rain, WeatherEffect::Sakura}) {
        Mixer mixer;
        mixer.wishes = ambience_of(season);
        // The fade at the start is thrown away, so that only the settled ambience sets the
        // measure.
        rendered(mixer, 3);
        const int usual = widest_step(rendered(mixer, 4));
        std::vector<int16_t> sound;
        const auto listen = [&] {
            const auto next = rendered(mixer, 0.2f);
            sound.insert(sound.end(), next.begin(), next.end());
        };
        // Season, volume and switch change 0.2 s apart, so a change can fall into the fade of the
        // one before.
        for (const WeatherEffect next : {WeatherEffect::Rain, WeatherEffect::Autumn, WeatherEffect::Snow}) {
            mixer.wishes.season = next;
            listen();
            mixer.wishes.volume = mixer.wishes.volume > 0.5f ? 0.1f : 1.0f;
            listen();
            mixer.wishes.enabled = !mixer.wishes.enabled;
            listen();
        }
        EXPECT_LT(widest_step(sound), std::max(2 * usual, 2500));
    }
}

TEST(Sound, AmbienceBelongsToTheSeasonAndEndsInSilence) {
    const std::vector<std::pair<WeatherEffect, bool>> seasons{
        {WeatherEffect::Snow, true},     {WeatherEffect::Fireworks, false}, {WeatherEffect::Rain, true},
        {WeatherEffect::Sakura, true},   {WeatherEffect::Autumn, false},    {WeatherEffect::Aurora, true},
        {WeatherEffect::Starfall, true}, {WeatherEffect::Fireflies, false},
    };
    for (const auto& [season, sounds] : seasons) {
        Mixer mixer;
        mixer.wishes = ambience_of(season);
        EXPECT_EQ(loudest(rendered(mixer, 2)) > 50, sounds) << static_cast<int>(season);
        EXPECT_EQ(mixer.audible(), sounds) << static_cast<int>(season);
        // The campfire burns in every season, even in those that have no sound of their own.
        mixer.wishes.campfire_on = true;
        EXPECT_GT(loudest(rendered(mixer, 2)), 50) << static_cast<int>(season);
        mixer.wishes.enabled = false;
        rendered(mixer, 2);
        EXPECT_FALSE(mixer.audible());
        EXPECT_EQ(loudest(rendered(mixer, 0.1f)), 0);
    }
}

TEST(Sound, TheThreadStartsWithTheFirstSoundAndRestsInSilence) {
    Ear ear;
    AudioControl control([&] { return ear.open(); });
    // Too quiet, not a number, too quiet again: none of these is a reason to open a device.
    control.set_wishes({.volume = 0.001f, .enabled = true});
    control.set_wishes({.volume = std::numeric_limits<float>::quiet_NaN(), .enabled = true});
    control.play(SoundCue::Pip, 0.001f);
    std::this_thread::sleep_for(50ms);
    EXPECT_EQ(ear.opened, 0);

    control.play(SoundCue::Pip, 0.5f);
    constexpr int blocks_of_a_pip = 11;
    ASSERT_TRUE(comes_true([&] { return ear.heard >= blocks_of_a_pip; }));
    // Time enough for further blocks to show up. The exact count below proves that the thread
    // sends no silence after the clip.
    std::this_thread::sleep_for(100ms);
    control.shut_down();
    control.play(SoundCue::Pip, 0.5f);
    EXPECT_EQ(ear.heard, blocks_of_a_pip);
}

TEST(Sound, ComesBackWithItsDevice) {
    Ear ear;
    AudioControl control([&] { return ear.open(); });
    ear.plugged = false;
    control.set_wishes(ambience_of(WeatherEffect::Rain));
    // Lets the thread meet the missing device first. After that it has to try again by itself, as
    // no new wish arrives.
    std::this_thread::sleep_for(20ms);
    ear.plugged = true;
    ASSERT_TRUE(comes_true([&] { return ear.heard > 3; }));
    ear.plugged = false;
    ASSERT_TRUE(comes_true([&] { return ear.closed == 1; }));
    ear.plugged = true;
    ASSERT_TRUE(comes_true([&] { return ear.opened == 2; }));
    control.shut_down();
}
