// aurora.cpp compiles this for one column of pixels and again for eight side by side.

// Light along a ray: full at the base line, none at its tip or at the hem.
inline Lane towards_tip(Lane way) {
    const Lane rest = 1.0f - way;
    return rest * rest * (1.0f + 2.0f * way) * (1.0f - 0.18f * way);
}

inline Lane towards_hem(Lane way, Lane change) {
    const Lane rest = 1.0f - way;
    return rest * rest * (1.0f - 0.25f * way) * (1.0f - 0.18f * way) * (1.0f + change * way);
}

inline Lane smooth(Lane x) {
    const Lane t = unit(x);
    return t * t * (3.0f - 2.0f * t);
}

// One group of columns, from the tips of the rays down to the hem.
inline void paint_rows(const PixelBuffer& target, int x, const Columns& columns, size_t group, const Light& glow) {
    const Lane change_of_hem[] = {load(&columns.curtains[0].hem[group]), load(&columns.curtains[1].hem[group])};
    const AuroraTips tips(columns, group);
    const int end = columns.end_row[group / side_by_side];
    for (int row = columns.first_row[group / side_by_side]; row < end; ++row) {
        const auto y = static_cast<float>(row);
        Lane light = splat(0.0f);
        Lane height = splat(0.0f);  // in the curtain, weighted with its light
        for (size_t i = 0; i < 2; ++i) {
            const Curtain& curtain = columns.curtains[i];
            const Lane rise = load(&curtain.base[group]) - y;
            const Lane up = unit(rise * load(&curtain.up[group]));
            const Lane down = unit(-rise * load(&curtain.down[group]));
            const Lane here = load(&curtain.strength[group]) * towards_tip(up) * towards_hem(down, change_of_hem[i]);
            light = light + here;
            height = height + here * up;
        }
        const Lane place = height * inverse(light + 1e-5f) * (1.0f / 0.42f);
        const Lane weight = smaller(light * glow.gain * std::min(y * glow.fade, 1.0f), splat(glow.most));
        lay(target.row(row) + x, AuroraBrush(tips, smooth(place - 1.0f)), above(weight, 0.008f) * whole, smooth(place));
    }
}
