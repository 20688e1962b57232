/*
 * Fills a scene's sky and air, and in two rainy cases its wetness and flakes too, from one preset
 * picked by a switch. The numbers and colours go straight into the scene; nothing is drawn and
 * nothing is returned. A case writes just the fields it names, so a field it leaves out keeps
 * whatever the scene held before the call. The result therefore depends on the scene handed in as
 * well as on the mood, and values set by hand must come after the call or they may be overwritten.
 */
#include "moods.h"

void mood(Scene& scene, Mood m) {
    // These are references, so the writes below reach the scene itself and not a copy.
    Sky& s = scene.sky;
    Air& a = scene.air;
    // There is no default branch: a value outside the enum leaves the scene as it was, and a new
    // mood needs its own case here.
    switch (m) {
        case Mood::BlueHour:
            // Each stop pairs a position with a colour. In every mood the positions rise from -0.1
            // to 0.9 or 0.95, so keep that order when adding one. The assignment replaces the
            // whole list, so no stops of an earlier mood remain.
            s.stops = {{-0.1f, hex(0xe7a98f)}, {0.03f, hex(0xdda59c)}, {0.10f, hex(0x9a8fbc)},
                       {0.22f, hex(0x5078b8)}, {0.45f, hex(0x234a8e)}, {0.9f, hex(0x102552)}};
            // unit() keeps only the direction, so the three numbers matter as ratios: 0.03 up
            // against about 1.03 along the ground is a sun less than 2 degrees high. With z = 1 it
            // stands ahead of a camera whose turn is 0.
            s.sun = unit(Vec3(-0.25f, 0.03f, 1));
            s.sun_glow = hex(0xff9a6a) * 0.35f;
            // key is a direction of its own, apart from the sun's. In each mood that sets both,
            // key lies on the same side in x and higher up: here its y is about 0.32 after unit(),
            // against 0.03 for the sun.
            s.key = unit(Vec3(-0.85f, 0.30f, 0.30f));
            // The factor scales strength and leaves the hue alone. Over the moods that set light
            // it runs from 0.16 in PolarNight to 1.25 in Sunset.
            s.light = hex(0xff9078) * 0.24f;
            s.stars = 0.6f;
            s.cloud = 0.38f;
            s.cloud_lit = hex(0xf0b0a0);
            s.cloud_shade = hex(0x5a6a9c);
            s.cloud_seed = 3;
            a.haze = 0.00006f;
            a.mist = 0.0009f;
            a.mist_height = 26;
            // Blue goes past 1 while red is held back most, so tint is not limited to the range 0
            // to 1.
            a.tint = {0.62f, 0.80f, 1.08f};
            break;
        case Mood::RoseEvening:
            s.stops = {{-0.1f, hex(0xf7ab8e)}, {0.03f, hex(0xf4a58e)}, {0.13f, hex(0xd98aa0)},
                       {0.30f, hex(0x8d72b0)}, {0.55f, hex(0x4a539c)}, {0.95f, hex(0x26326f)}};
            s.sun = unit(Vec3(-0.1f, 0.03f, 1));
            s.sun_glow = hex(0xff9a60) * 0.28f;
            s.key = unit(Vec3(-0.35f, 0.30f, 0.8f));
            s.light = hex(0xff9a80) * 0.30f;
            s.stars = 0.2f;
            s.cloud = 0.55f;
            s.cloud_lit = hex(0xffc4b0);
            s.cloud_shade = hex(0x9a7fb4);
            s.cloud_seed = 9;
            a.haze = 0.0012f;
            a.height = 300;
            a.halo = 0.05f;
            break;
        // No sun is set here, nor in the other night moods or the two rainy ones, so sun and
        // sun_glow stay as the scene had them.
        case Mood::PolarNight:
            s.stops = {{-0.1f, hex(0x2e5a6e)},
                       {0.03f, hex(0x2b556b)},
                       {0.15f, hex(0x1d3d5c)},
                       {0.4f, hex(0x11244a)},
                       {0.9f, hex(0x0a1433)}};
            // z is negative, so this vector points behind a camera with turn 0, which looks along
            // +z.
            s.key = unit(Vec3(-0.4f, 0.5f, -0.6f));
            s.light = hex(0x9fc4ff) * 0.16f;
            s.stars = 1;
            s.aurora = 1.1f;
            s.aurora_seed = 6;
            a.haze = 0.00005f;
            a.halo = 0.04f;
            break;
        // key, light and cloud_seed are left as found, so two scenes that differ in them still
        // differ after this call.
        case Mood::RainDusk:
            s.stops = {{-0.1f, hex(0x9c8fae)},
                       {0.05f, hex(0x8f8ab0)},
                       {0.25f, hex(0x5a6ea6)},
                       {0.6f, hex(0x37508c)},
                       {0.95f, hex(0x29407a)}};
            s.cloud = 0.8f;
            s.cloud_lit = hex(0x8f86a0);
            s.cloud_shade = hex(0x39466b);
            a.haze = 0.0035f;
            a.height = 200;
            a.halo = 0.10f;
            // Wetness and flakes lie outside sky and air, and only this mood and RainyDay write
            // them. A scene that changes from here to a dry mood keeps them until the caller
            // resets them.
            scene.wet = 0.8f;
            scene.finish.flakes = 0.6f;
            scene.finish.flake_kind = 3;
            scene.finish.flake_size = 1.6f;
            scene.finish.flake_colour = hex(0xb8c4e0);
            break;
        case Mood::GoldenEvening:
            s.stops = {{-0.1f, hex(0xffd08a)}, {0.03f, hex(0xffc98a)}, {0.12f, hex(0xf2b58c)},
                       {0.28f, hex(0xbfa9a6)}, {0.55f, hex(0x7f9cba)}, {0.95f, hex(0x4d77a8)}};
            s.sun = unit(Vec3(0.35f, 0.10f, 1));
            s.sun_glow = hex(0xffb050) * 0.55f;
            s.key = unit(Vec3(0.75f, 0.30f, 0.45f));
            s.light = hex(0xffb870) * 1.15f;
            s.cloud = 0.45f;
            s.cloud_lit = hex(0xffdcb0);
            s.cloud_shade = hex(0xb09aa4);
            s.cloud_seed = 14;
            a.haze = 0.00022f;
            a.height = 500;
            break;
        case Mood::MistyMorning:
            s.stops = {{-0.1f, hex(0xcfd8d2)},
                       {0.05f, hex(0xd6dcd2)},
                       {0.25f, hex(0xc2d0cf)},
                       {0.6f, hex(0x9db7bf)},
                       {0.95f, hex(0x86a6b4)}};
            s.sun = unit(Vec3(0.15f, 0.25f, 1));
            s.sun_glow = hex(0xfff0c8) * 0.55f;
            s.key = unit(Vec3(0.25f, 0.55f, 0.75f));
            s.light = hex(0xfff0cc) * 0.7f;
            // The highest haze of all the moods goes with the lowest height: 0.010 and 40, where
            // RainDusk has 0.0035 and 200.
            a.haze = 0.010f;
            a.height = 40;
            a.tint = {0.93f, 0.98f, 1.0f};
            break;
        case Mood::ClearNight:
            s.stops = {{-0.1f, hex(0x54608f)},
                       {0.03f, hex(0x4d5c8e)},
                       {0.15f, hex(0x2f427a)},
                       {0.4f, hex(0x182a5a)},
                       {0.9f, hex(0x0b1538)}};
            s.key = unit(Vec3(-0.5f, 0.6f, 0.2f));
            s.light = hex(0xa9c0ff) * 0.22f;
            s.stars = 1;
            a.haze = 0.00012f;
            a.halo = 0.05f;
            break;
        case Mood::FrostyDawn:
            s.stops = {{-0.1f, hex(0xffcdb0)}, {0.03f, hex(0xfcc8b2)}, {0.10f, hex(0xe6bccb)},
                       {0.24f, hex(0xa4b8dc)}, {0.5f, hex(0x6b97cf)},  {0.95f, hex(0x3f6fb4)}};
            s.sun = unit(Vec3(0.45f, 0.07f, 1));
            s.sun_glow = hex(0xffb27a) * 0.55f;
            s.key = unit(Vec3(0.80f, 0.27f, 0.52f));
            s.light = hex(0xffb98c) * 1.05f;
            s.cloud = 0.42f;
            s.cloud_lit = hex(0xffd8c4);
            s.cloud_shade = hex(0xb4aecb);
            // Each mood that sets cloud_seed has a number of its own, so pick an unused one for a
            // new mood.
            s.cloud_seed = 23;
            a.haze = 0.00014f;
            a.height = 500;
            a.mist = 0.0006f;
            a.mist_height = 20;
            break;
        case Mood::SpringMorning:
            s.stops = {{-0.1f, hex(0xe9e6dc)}, {0.03f, hex(0xe4e6e4)}, {0.12f, hex(0xc4dcec)},
                       {0.32f, hex(0x93c2e6)}, {0.6f, hex(0x66a2d8)},  {0.95f, hex(0x4584c4)}};
            s.sun = unit(Vec3(-0.5f, 0.30f, 1));
            s.sun_glow = hex(0xfff0cc) * 0.35f;
            s.key = unit(Vec3(-0.60f, 0.55f, 0.25f));
            s.light = hex(0xfff0d4) * 0.95f;
            s.cloud = 0.50f;
            s.cloud_lit = hex(0xffffff);
            s.cloud_shade = hex(0xb6c6da);
            s.cloud_seed = 31;
            a.haze = 0.00028f;
            a.height = 350;
            break;
        case Mood::CityNight:
            s.stops = {{-0.1f, hex(0xa0709c)},
                       {0.03f, hex(0x90689c)},
                       {0.14f, hex(0x5c5294)},
                       {0.35f, hex(0x303674)},
                       {0.9f, hex(0x121a48)}};
            s.key = unit(Vec3(-0.5f, 0.6f, -0.4f));
            s.light = hex(0xa9b4ff) * 0.20f;
            s.stars = 0.9f;
            a.haze = 0.00035f;
            a.height = 160;
            a.halo = 0.05f;
            break;
        case Mood::SummerDusk:
            s.stops = {{-0.1f, hex(0xe8b888)}, {0.03f, hex(0xd8b08e)}, {0.10f, hex(0x9fa79a)},
                       {0.24f, hex(0x56849c)}, {0.5f, hex(0x28507e)},  {0.95f, hex(0x122c58)}};
            s.sun = unit(Vec3(0.25f, 0.02f, 1));
            s.sun_glow = hex(0xffa850) * 0.28f;
            s.key = unit(Vec3(0.3f, 0.35f, 0.8f));
            s.light = hex(0xffc890) * 0.20f;
            s.stars = 0.4f;
            a.haze = 0.0007f;
            a.height = 120;
            // The strongest mist goes with the smallest mist_height: 0.0030 and 5, against 0.0009
            // and 26 in BlueHour.
            a.mist = 0.0030f;
            a.mist_height = 5;
            a.halo = 0.05f;
            break;
        case Mood::Sunset:
            s.stops = {{-0.1f, hex(0xffb060)}, {0.03f, hex(0xffa45c)}, {0.10f, hex(0xf58a6a)},
                       {0.22f, hex(0xc4788e)}, {0.42f, hex(0x7a6ea6)}, {0.95f, hex(0x38488c)}};
            s.sun = unit(Vec3(-0.2f, 0.045f, 1));
            s.sun_glow = hex(0xffb050) * 0.8f;
            s.key = unit(Vec3(-0.45f, 0.20f, 0.75f));
            s.light = hex(0xff9c58) * 1.25f;
            s.cloud = 0.52f;
            s.cloud_lit = hex(0xffc896);
            s.cloud_shade = hex(0x9c7898);
            s.cloud_seed = 44;
            a.haze = 0.00035f;
            a.height = 300;
            break;
        case Mood::StarryNight:
            s.stops = {{-0.1f, hex(0x4a7488)},
                       {0.03f, hex(0x426c86)},
                       {0.13f, hex(0x274a74)},
                       {0.35f, hex(0x13284f)},
                       {0.9f, hex(0x081030)}};
            s.key = unit(Vec3(-0.5f, 0.6f, 0.1f));
            s.light = hex(0xa4bcff) * 0.17f;
            // This goes past the 1 of PolarNight and ClearNight, so stars is not a share between 0
            // and 1.
            s.stars = 1.3f;
            s.milky_way = 1;
            a.haze = 0.00008f;
            a.halo = 0.05f;
            break;
        case Mood::RainyDay:
            s.stops = {{-0.1f, hex(0xa9b4bc)},
                       {0.05f, hex(0xa2b0ba)},
                       {0.25f, hex(0x8496a6)},
                       {0.6f, hex(0x66798c)},
                       {0.95f, hex(0x52667a)}};
            s.cloud = 0.85f;
            s.cloud_lit = hex(0xb4bec6);
            s.cloud_shade = hex(0x5f7080);
            s.cloud_seed = 6;
            a.haze = 0.0016f;
            a.height = 260;
            a.halo = 0.08f;
            scene.wet = 0.5f;
            // Kind and size match RainDusk, while amount, colour and wetness are tuned apart, so a
            // change to one mood does not carry over to the other.
            scene.finish.flakes = 0.7f;
            scene.finish.flake_kind = 3;
            scene.finish.flake_size = 1.6f;
            scene.finish.flake_colour = hex(0xccd6e0);
            break;
    }
}
