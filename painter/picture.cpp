/*
 * Reads a picture between its pixels and links picture points with directions in the world; ray
 * and project undo each other through the same right, ahead and pixel.
 */
#include "scene.h"

Vec3 Picture::smooth_at(float x, float y) const {
    // Pixel centres lie at halves: x = 2.5 becomes 2 and gives column 2 unmixed.
    x -= 0.5f;
    y -= 0.5f;
    const float fx = std::floor(x), fy = std::floor(y);
    const int i = int(fx), j = int(fy);
    x -= fx;
    y -= fy;
    return mix(mix(at(i, j), at(i + 1, j), x), mix(at(i, j + 1), at(i + 1, j + 1), x), y);
}

// eye.width is a full angle in degrees, halved by pi / 360: 90 over 1000 pixels makes pixel 0.002.
Camera::Camera(const Eye& from, int wide, int high)
    : eye(from),
      width(wide),
      height(high),
      right(std::cos(eye.turn), 0, -std::sin(eye.turn)),
      ahead(std::sin(eye.turn), 0, std::cos(eye.turn)),
      pixel(2 * std::tan(eye.width * pi / 360) / width) {}

Vec3 Camera::ray(float x, float y) const {
    return ahead + right * ((x - width * 0.5f) * pixel) + Vec3(0, (height * (1 - eye.horizon) - y) * pixel, 0);
}

Vec3 Camera::project(Vec3 place) const {
    const Vec3 way = place - eye.at;
    // Depth along ahead, not distance; x and y are meaningful only where it is above 0.
    const float far = dot(way, ahead);
    return {width * 0.5f + dot(way, right) / (far * pixel), height * (1 - eye.horizon) - way.y / (far * pixel), far};
}
