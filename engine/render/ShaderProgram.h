#pragma once

#include <string>

#include "engine/base/Ref.h"

namespace engine {

// A fragment program of the caller's with the engine's vertex program. The same source gives the same
// program, so that what shares a look stays one batch. It is compiled and linked when it is first drawn with;
// a broken one is reported, and the ordinary look takes its place.
//
// The source is the `main` function (and what it calls). These stand before it: `colour` (the node's, with
// its opacity), `coordinate` and `picture`, so that the ordinary look is
//
//     void main() { gl_FragColor = colour * texture2D(picture, coordinate); }
class ShaderProgram : public Ref {
public:
    // Places of what the vertex program reads.
    static constexpr int position = 0, color = 1, textureCoordinate = 2;

    static ShaderProgram* create(const std::string& fragmentSource);
    ~ShaderProgram() override;

private:
    friend class CardPrograms;
    explicit ShaderProgram(std::string source) : source(std::move(source)) {}
    std::string source;
    unsigned handle = 0;
    int context = 0, screenPlace = -1;
};

int glError();  // 0 without a context

}  // namespace engine
