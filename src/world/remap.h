#pragma once

#include "config/desktop_file.h"
#include "world/weather/pile.h"

#include <vector>

// After a change of the display the same places have other coordinates: k x + dx, k y + dy.
struct Remap {
    float dx = 0;
    float dy = 0;
    float k = 1;

    bool usable() const;
    bool noticeable() const;

    float new_x(float x) const { return k * x + dx; }
    float new_y(float y) const { return k * y + dy; }

    void place(float& x, float& y) const {
        x = new_x(x);
        y = new_y(y);
    }

    // A y of 0 or less means "on the ground" and stays so.
    void figure(float& x, float& feet) const {
        x = new_x(x);
        raise(feet);
    }

    void raise(float& feet) const {
        if (feet > 0) feet = new_y(feet);
    }

    // Of what waits elsewhere for its monitor.
    template <typename Thing>
    void home(Thing& thing) const {
        if (thing.home_x) thing.home_x = new_x(*thing.home_x);
    }

    void rect(Rect& box) const {
        place(box.x0, box.y0);
        place(box.x1, box.y1);
    }

    void snowmen(std::vector<SavedSnowman>& kept) const;

    // The surface below has another length in new px.
    void snow(Pile& pile) const;

    template <typename T>
    void places(std::vector<T>& list) const {
        for (T& item : list) place(item.x, item.y);
    }
};
