/*
 * Looks up whole numbers in the settings that a desktop publishes as a block of bytes on the
 * window that owns a selection. A small reader goes through the block in the sender's byte order,
 * and the search steps over each entry until the name fits. The factor by which windows are
 * enlarged comes from there, or else from the environment.
 */
#include "platform/desktop_settings.h"

#include "platform/x11.h"

#include <QString>
#include <algorithm>
#include <cstring>

namespace {

// Reads the parts one after the other; everything after the end is 0.
class SettingsReader {
public:
    // The first byte tells the order for all later numbers; it is a single byte itself, so it
    // reads the same either way.
    explicit SettingsReader(std::string_view bytes) : rest_(bytes) {
        big_endian_ = number<uint8_t>() == 1;
        skip(3);
        skip(4);  // serial number of the whole
    }

    template <typename T>
    T number() {
        // Bytes beyond the end stay 0, so a block that was cut short gives small numbers instead
        // of a read outside.
        T value = 0;
        for (size_t i = 0; i < sizeof(T) && i < rest_.size(); ++i) {
            const size_t place = big_endian_ ? sizeof(T) - 1 - i : i;
            value = static_cast<T>(value | static_cast<T>(static_cast<uint8_t>(rest_[i])) << (8 * place));
        }
        skip(sizeof(T));
        return value;
    }

    // Texts are filled up to whole words.
    std::string_view text(size_t size) {
        // A name of 7 bytes takes 8: without the filling, the next part would be read from the
        // wrong place.
        const std::string_view value = rest_.substr(0, size);
        skip((size + 3) / 4 * 4);
        return value;
    }

    void skip(size_t count) { rest_.remove_prefix(std::min(count, rest_.size())); }
    bool at_end() const { return rest_.empty(); }

private:
    std::string_view rest_;
    bool big_endian_ = false;
};

enum Kind : uint8_t { WholeNumber, Text, Colour };

}  // namespace

std::optional<int> find_setting(std::string_view published, std::string_view name) {
    SettingsReader reader(published);
    // The count comes from the sender; `at_end` stops a count that is larger than the block.
    for (auto left = reader.number<uint32_t>(); left > 0 && !reader.at_end(); --left) {
        const auto kind = reader.number<uint8_t>();
        reader.skip(1);
        // Entries have no length of their own, so name and value must be read even where the name
        // differs.
        const bool found = reader.text(reader.number<uint16_t>()) == name;
        reader.skip(4);  // serial number of the last change
        if (kind == WholeNumber) {
            const auto value = static_cast<int>(reader.number<uint32_t>());
            if (found) return value;
        } else if (kind == Text) {
            reader.text(reader.number<uint32_t>());
        } else if (kind == Colour) {
            reader.skip(8);
        } else {
            // The length of an unknown kind isn't known, so nothing behind it can be found.
            return std::nullopt;
        }
    }
    return std::nullopt;
}

std::optional<int> desktop_setting(std::string_view name) {
    xcb_connection_t* x = x_queries();
    if (x == nullptr) return std::nullopt;
    XAsked<xcb_get_selection_owner_reply> owner(x, xcb_get_selection_owner(x, x_atom("_XSETTINGS_S0")));
    if (owner.get() == nullptr || owner.get()->owner == 0) return std::nullopt;
    XProperty settings(owner.get()->owner, "_XSETTINGS_SETTINGS", 16384);
    return find_setting(settings.text(), name);
}

float window_factor() {
    // Without the variable the text is empty and gives 0, which becomes 1.
    if (const auto set = desktop_setting("Gdk/WindowScalingFactor")) return static_cast<float>(std::clamp(*set, 1, 4));
    // LXQt tells it only to the programs that it starts.
    return std::clamp(qEnvironmentVariable("QT_SCALE_FACTOR").toFloat(), 1.0f, 4.0f);
}
