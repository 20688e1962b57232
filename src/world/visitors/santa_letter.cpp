/*
 * Writes a letter from Santa as plain text, put together from fixed sentences that a seed picks.
 * compose_santa_letter strings the parts together: greeting, a line to suit the hour, what the
 * user has done, a run of days, closing and signature. The wording comes from the tables and the
 * about_ functions, and choose picks among them without keeping state, so no pick depends on an
 * earlier one. The order of stats is fixed: snowmen, bells, snowballs, trees, fox pets, days in a
 * row.
 */
#include "world/visitors/santa_letter.h"

#include "config/settings_file.h"

#include <algorithm>
#include <array>
#include <functional>
#include <vector>

namespace {

using Texts = std::span<const std::string_view>;

constexpr std::array<std::string_view, 3> mornings{
    "Good morning from the North Pole! The kettle is on and the reindeer are still yawning.",
    "A bright good morning to you. Mrs. Claus says the first snow of the day is the softest.",
    "Morning! I am writing this with a cup of cocoa and very cold fingers.",
};
constexpr std::array<std::string_view, 3> afternoons{
    "Good afternoon! The elves have stopped for cookies, so I have a moment to write.",
    "Hello from the workshop on this snowy afternoon.",
    "The afternoon light here is all pink and gold, and I thought of you.",
};
constexpr std::array<std::string_view, 3> evenings{
    "Good evening! The fire is crackling and the reindeer are tucked in.",
    "The stars came out early tonight, so I pulled up a chair and picked up my pen.",
    "Evening greetings from a very cosy North Pole.",
};
constexpr std::array<std::string_view, 3> nights{
    "It is late, and the whole North Pole is asleep except me and one curious owl.",
    "A quiet midnight hello. Even the elves are snoring.",
    "Up late too? I am, checking the list by lantern light.",
};
constexpr std::array<std::string_view, 2> quiet_desktops{
    "Your desktop looks peaceful and snowy. Try building a snowman sometime; I would love to hear about it.",
    "I have been watching the snow fall on your screen. It is the calm kind, the very best kind.",
};
constexpr std::array<std::string_view, 4> closings{
    "Keep warm, be kind to yourself, and save me a cookie.",
    "Stay cosy, and remember that small happy things count too.",
    "Wishing you a calm, snowy week and a cup of something warm.",
    "Take a little break today and watch the snow for a minute. It helps.",
};
constexpr std::array<std::string_view, 3> sign_offs{"With a warm wave,", "Love from the North Pole,", "Your friend,"};

// Each choice of a letter has a number of its own, so that the same seed always writes the same letter.
enum Choice : uint64_t {
    Morning = 1,
    Afternoon,
    Evening,
    Night,
    Snowmen = 10,
    Trees,
    Bells,
    FoxPets,
    Snowballs,
    QuietDesktop = 20,
    Closing = 30,
    SignOff,
};

// Mixes seed and choice into one hash; the unsigned products may wrap around, which does no harm
// here. Because the choice goes in too, one seed can pick the third morning and the first closing.
// The result is a remainder, from 0 to count - 1, so count must not be zero.
size_t choose(uint64_t seed, Choice choice, size_t count) {
    uint64_t hash = seed * 0x9E3779B97F4A7C15 + choice * 0xBF58476D1CE4E5B9;
    hash ^= hash >> 31;
    hash *= 0x94D049BB133111EB;
    hash ^= hash >> 29;
    return hash % count;
}

// Needs n to be at least 1, since the table starts at "one": 3 reads words[2], "three". From 11 on
// the number is written in digits.
std::string number_word(uint32_t n) {
    constexpr std::array words{"one", "two", "three", "four", "five", "six", "seven", "eight", "nine", "ten"};
    return n <= words.size() ? words[n - 1] : std::to_string(n);
}

// One takes the singular and twelve becomes "a dozen": 4 gives "four bells", 11 gives "11 bells",
// 12 gives "a dozen bells".
std::string count_phrase(uint32_t n, std::string_view singular, std::string_view plural) {
    if (n == 1) return "one " + std::string(singular);
    return (n == 12 ? "a dozen" : number_word(n)) + " " + std::string(plural);
}

std::string times(uint32_t n) {
    return n == 1 ? "once" : std::to_string(n) + " times";
}

// The letter's own words all begin with a letter of the alphabet or a digit.
std::string capitalise_first(std::string text) {
    // A text that starts with a digit, such as "11 bells", passes through unchanged.
    if (!text.empty() && text[0] >= 'a' && text[0] <= 'z') text[0] = static_cast<char>(text[0] - 'a' + 'A');
    return text;
}

// The last line takes what the ranges above leave over: 23, 0 to 4, and also a number that is no
// hour at all. The 3 given to choose has to match the size of the tables.
std::string_view opening(int hour, uint64_t seed) {
    if (hour >= 5 && hour < 12) return mornings[choose(seed, Morning, 3)];
    if (hour >= 12 && hour < 18) return afternoons[choose(seed, Afternoon, 3)];
    if (hour >= 18 && hour < 23) return evenings[choose(seed, Evening, 3)];
    return nights[choose(seed, Night, 3)];
}

std::string about_snowmen(uint32_t n, uint64_t seed) {
    const std::string snowmen = count_phrase(n, "snowman", "snowmen");
    switch (choose(seed, Snowmen, 3)) {
        case 0:
            return "I hear you have built " + snowmen +
                   " on your desktop. The elves keep asking how you get the heads so round.";
        case 1:
            return std::string("Word reached me about your ") + (n <= 2 ? "little" : "growing") +
                   " snowman family: " + snowmen + " so far. Please tell them I said hello.";
        default:
            return std::string(n <= 4 ? "Lovely work." : "What a crowd!") + " You have built " + snowmen +
                   ", and every one of them looks proud.";
    }
}

std::string about_trees(uint32_t n, uint64_t seed) {
    if (choose(seed, Trees, 2) == 0)
        return "You have decorated your trees " + times(n) + " now. My elves are taking notes.";
    // This wording leaves out the count, so n goes unused here.
    return "Your Christmas trees look wonderful. I spotted the topper all the way from here.";
}

std::string about_bells(uint32_t n, uint64_t seed) {
    const std::string bells = count_phrase(n, "bell", "bells");
    if (choose(seed, Bells, 2) == 0)
        return "Somebody rang " + bells + " with a slingshot! The reindeer heard every jingle.";
    // The count opens the sentence here, so "a dozen bells" has to become "A dozen bells".
    return capitalise_first(bells + " rung, I am told. Rudolph's ears perk up each time.");
}

std::string about_fox(uint32_t n, uint64_t seed) {
    if (choose(seed, FoxPets, 2) == 0)
        return "Your little fox told me you give the gentlest pets. That is high praise from a fox.";
    return "The fox says you have petted it " + times(n) + " and would like to report that it was nice.";
}

std::string about_snowballs(uint32_t n, uint64_t seed) {
    const std::string snowballs = count_phrase(n, "snowball", "snowballs");
    if (choose(seed, Snowballs, 2) == 0)
        return capitalise_first(snowballs) + " thrown! Remind me never to start a snowball fight with you.";
    return "The elves counted " + snowballs + " flying across your screen. A fine throwing arm.";
}

// The three things that the user has done most, by their weight.
std::string what_was_done(std::span<const uint32_t, 6> stats, uint64_t seed) {
    struct Deed {
        uint32_t count;
        uint64_t weight;
        std::string (*tell)(uint32_t count, uint64_t seed);
    };
    // The factors let rarer deeds outweigh frequent ones, and the caps keep fox pets and snowballs
    // from crowding out the rest: 200 pets weigh 400 instead of 600, so 67 snowmen, at 402, still
    // come first. Only the weight is capped; the letter tells the true count. The ull factors make
    // the products 64 bits wide, so that large counts don't wrap.
    std::vector<Deed> deeds{
        {stats[0], 6ull * stats[0], about_snowmen},
        {stats[3], 4ull * stats[3], about_trees},
        {stats[1], 5ull * stats[1], about_bells},
        {stats[4], std::min(3ull * stats[4], 400ull), about_fox},
        {stats[2], std::min(stats[2], 300u), about_snowballs},
    };
    // Zero counts must go before tell is called, because number_word can't handle them.
    std::erase_if(deeds, [](const Deed& deed) { return deed.count == 0; });
    if (deeds.empty()) return std::string(quiet_desktops[choose(seed, QuietDesktop, 2)]);

    // Heaviest first. On a tie the order of the list above holds: 2 snowmen and 3 trees both weigh
    // 12, and the snowmen are told first.
    std::ranges::stable_sort(deeds, std::greater(), &Deed::weight);
    std::string text;
    for (size_t i = 0; i < std::min<size_t>(deeds.size(), 3); ++i) {
        if (i > 0) text += ' ';
        text += deeds[i].tell(deeds[i].count, seed);
    }
    return text;
}

// Expects at least 2 days, as the wording is plural. Up to 6 the number is a word, "Six days in a
// row now!", and from 7 on it is in digits.
std::string about_days(uint32_t days) {
    if (days < 7)
        return capitalise_first(number_word(days)) +
               " days in a row now! The snowflakes have started to recognise you.";
    return "You have visited the snow " + std::to_string(days) + " days in a row. That is real North Pole spirit.";
}

}  // namespace

// The stats span has a fixed length of six, so the indices used here and in what_was_done are in
// range. Line breaks matter: an empty line sets off the greeting, the closing and the signature,
// while the sentences between them follow on single lines.
std::string compose_santa_letter(std::string_view name, std::span<const uint32_t, 6> stats, int hour, uint64_t seed) {
    const std::string friend_name = clean_santa_name(name);
    const uint32_t days_in_a_row = stats[5];

    // A name that is empty after cleaning becomes "friend", so the greeting still reads well.
    std::string letter = "Dear " + (friend_name.empty() ? "friend" : friend_name) + ",\n\n";
    letter.append(opening(hour, seed)).append("\n");
    letter.append(what_was_done(stats, seed)).append("\n");
    // A single day is no run yet, so the line is left out below 2.
    if (days_in_a_row >= 2) letter.append(about_days(days_in_a_row)).append("\n");
    letter.append("\n").append(closings[choose(seed, Closing, closings.size())]).append("\n\n");
    letter.append(sign_offs[choose(seed, SignOff, sign_offs.size())]).append("\nSanta");
    return letter;
}
