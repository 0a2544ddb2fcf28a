#pragma once

#include <array>

#include "engine/base/Geometry.h"

namespace engine {

class ShaderProgram;

// The programs on the graphics card: the callers' own, and the ordinary one, made for each number of pictures
// that a draw call shows.
class CardPrograms {
public:
    static constexpr int maxPictures = 8;  // in one draw call: what every card can do
    static constexpr int unitPlace = 3;    // of the attribute that tells a corner's picture

    explicit CardPrograms(int context) : context(context) {}

    void giveBack();  // what has lost its owner
    // `own` may be null, and is not used while it is broken. The screen is the size of the design.
    void use(ShaderProgram* own, int pictures, Size screen);
    void useAsStencil(int pictures, float alphaThreshold, Size screen);  // leaves out what is too transparent

private:
    struct Ordinary {
        unsigned handle = 0;
        int screen = -1, threshold = -1;
    };
    Ordinary& ordinary(int pictures, bool stencil);
    bool isReady(ShaderProgram&) const;

    int context;
    std::array<std::array<Ordinary, 2>, maxPictures + 1> ordinaries;
};

}  // namespace engine
