#pragma once
#include "scene.h"

// Sky, light, air and weather in one word; a recipe may change what it likes afterwards.
enum class Mood {
    BlueHour,
    RoseEvening,
    PolarNight,
    RainDusk,
    GoldenEvening,
    MistyMorning,
    ClearNight,
    FrostyDawn,
    SpringMorning,
    CityNight,
    SummerDusk,
    Sunset,
    StarryNight,
    RainyDay
};
void mood(Scene& scene, Mood wanted);
