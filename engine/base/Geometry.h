#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <numbers>

namespace engine {

struct Vec2 {
    float x = 0, y = 0;

    constexpr Vec2() = default;
    constexpr Vec2(float x, float y) : x(x), y(y) {}

    constexpr Vec2 operator+(Vec2 o) const { return {x + o.x, y + o.y}; }
    constexpr Vec2 operator-(Vec2 o) const { return {x - o.x, y - o.y}; }
    constexpr Vec2 operator-() const { return {-x, -y}; }
    constexpr Vec2 operator*(float f) const { return {x * f, y * f}; }
    constexpr Vec2 operator/(float f) const { return {x / f, y / f}; }
    constexpr Vec2& operator+=(Vec2 o) { return *this = *this + o; }
    constexpr Vec2& operator-=(Vec2 o) { return *this = *this - o; }
    constexpr bool operator==(const Vec2&) const = default;

    float length() const { return std::sqrt(x * x + y * y); }
    float distance(Vec2 o) const { return (*this - o).length(); }
};

struct Vec3 {
    float x = 0, y = 0, z = 0;

    constexpr Vec3() = default;
    constexpr Vec3(float x, float y, float z) : x(x), y(y), z(z) {}
    constexpr bool operator==(const Vec3&) const = default;
};

struct Size {
    float width = 0, height = 0;

    constexpr Size() = default;
    constexpr Size(float width, float height) : width(width), height(height) {}
    constexpr Size operator*(float f) const { return {width * f, height * f}; }
    constexpr bool operator==(const Size&) const = default;
};

struct Rect {
    Vec2 origin;
    Size size;

    constexpr Rect() = default;
    constexpr Rect(float x, float y, float width, float height) : origin(x, y), size(width, height) {}
    constexpr Rect(Vec2 origin, Size size) : origin(origin), size(size) {}

    constexpr float getMinX() const { return origin.x; }
    constexpr float getMinY() const { return origin.y; }
    constexpr float getMaxX() const { return origin.x + size.width; }
    constexpr float getMaxY() const { return origin.y + size.height; }
    constexpr float getMidX() const { return origin.x + size.width / 2; }
    constexpr float getMidY() const { return origin.y + size.height / 2; }
    // Points on the edges count as inside.
    constexpr bool contains(Vec2 p) const {
        return p.x >= getMinX() && p.x <= getMaxX() && p.y >= getMinY() && p.y <= getMaxY();
    }
    constexpr bool operator==(const Rect&) const = default;
};

struct Color3B {
    uint8_t r = 255, g = 255, b = 255;

    constexpr Color3B() = default;
    constexpr Color3B(int r, int g, int b) : r(uint8_t(r)), g(uint8_t(g)), b(uint8_t(b)) {}
    constexpr bool operator==(const Color3B&) const = default;
};

struct Color4B {
    uint8_t r = 255, g = 255, b = 255, a = 255;

    constexpr Color4B() = default;
    constexpr Color4B(int r, int g, int b, int a)
        : r(uint8_t(r)), g(uint8_t(g)), b(uint8_t(b)), a(uint8_t(a)) {}
    constexpr explicit Color4B(Color3B c, int a = 255) : r(c.r), g(c.g), b(c.b), a(uint8_t(a)) {}
    constexpr bool operator==(const Color4B&) const = default;

    // Multiplies each channel, which tints this colour with `o`.
    constexpr Color4B operator*(Color4B o) const {
        auto part = [](int a, int b) { return a == 255 ? b : b == 255 ? a : (a * b + 127) / 255; };
        return {part(r, o.r), part(g, o.g), part(b, o.b), part(a, o.a)};
    }
};

// An affine transform: x' = a x + c y + tx, y' = b x + d y + ty.
struct Affine {
    float a = 1, b = 0, c = 0, d = 1, tx = 0, ty = 0;

    constexpr Vec2 operator*(Vec2 p) const { return {a * p.x + c * p.y + tx, b * p.x + d * p.y + ty}; }
    // Applies `o` first, then this transform.
    constexpr Affine operator*(const Affine& o) const {
        return {a * o.a + c * o.b, b * o.a + d * o.b,        a * o.c + c * o.d,
                b * o.c + d * o.d, a * o.tx + c * o.ty + tx, b * o.tx + d * o.ty + ty};
    }
    // Returns the identity if there is no inverse (a scale of 0).
    constexpr Affine inverse() const {
        float det = a * d - b * c;
        if (det == 0) return {};
        return {d / det, -b / det, -c / det, a / det, (c * ty - d * tx) / det, (b * tx - a * ty) / det};
    }
};

// Scales, then rotates clockwise about the origin, then moves the origin to `point`.
inline Affine placeAt(Vec2 point, float degrees, Vec2 scale = {1, 1}) {
    if (degrees == 0) return {scale.x, 0, 0, scale.y, point.x, point.y};
    float angle = degrees * std::numbers::pi_v<float> / 180, sine = std::sin(angle), cosine = std::cos(angle);
    return {cosine * scale.x, -sine * scale.x, sine * scale.y, cosine * scale.y, point.x, point.y};
}

// The bounding box of a transformed rectangle of this size.
constexpr Rect boxAround(const Affine& transform, Size size) {
    // The transform turns the bottom and left edges into vectors. Their negative components move the lower
    // left corner of the box.
    const Vec2 bottomEdge(transform.a * size.width, transform.b * size.width);
    const Vec2 leftEdge(transform.c * size.height, transform.d * size.height);
    const Vec2 corner(transform.tx + std::min(bottomEdge.x, 0.0f) + std::min(leftEdge.x, 0.0f),
                      transform.ty + std::min(bottomEdge.y, 0.0f) + std::min(leftEdge.y, 0.0f));
    return {corner, Size(std::abs(bottomEdge.x) + std::abs(leftEdge.x),
                         std::abs(bottomEdge.y) + std::abs(leftEdge.y))};
}

}  // namespace engine
