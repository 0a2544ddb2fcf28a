#pragma once

#include <array>
#include <cstdint>

#include "engine/base/Geometry.h"

namespace engine {

class ShaderProgram;

// The shader programs on the GPU: custom programs of the game, and one default program for each number of
// textures that a draw call can use.
class GpuPrograms {
public:
    // The indices of the vertex attributes, the data that each vertex has
    enum Attribute : unsigned { Position, Colour, TextureCoordinate, TextureUnit };

    static constexpr uint32_t maxTextures = 8;  // in one draw call; every graphics card supports this many

    explicit GpuPrograms(int context) : context(context) {}

    void deleteUnused();  // programs whose `ShaderProgram` no longer exists
    // If `custom` is null or cannot be compiled, the default program is used. Custom programs can only use a
    // single texture.
    void use(ShaderProgram* custom, uint32_t textureCount, Size designSize);
    // Uses a program that only draws pixels whose alpha is above the threshold.
    void useForStencil(uint32_t textureCount, float alphaThreshold, Size designSize);

private:
    struct DefaultProgram {
        bool isBuilt = false;
        unsigned handle = 0;                             // 0 if it could not be built
        int scaleLocation = -1, thresholdLocation = -1;  // of its uniforms
    };
    enum Purpose { Drawing, Stencil, PurposeCount };

    // Both compile the program when it is first used.
    const DefaultProgram& defaultProgram(uint32_t textureCount, Purpose);
    bool prepare(ShaderProgram&) const;

    int context;
    std::array<std::array<DefaultProgram, PurposeCount>, maxTextures + 1> defaults;
};

}  // namespace engine
