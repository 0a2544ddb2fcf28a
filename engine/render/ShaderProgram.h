#pragma once

#include <string>

#include "engine/base/Ref.h"

namespace engine {

// A fragment shader that changes how a node looks. Set it with `Node::setShader`.
//
// The source consists of the `main` function and the functions that it calls. It can use the node's `colour`,
// which includes its opacity, the texture coordinate `coordinate`, and the texture `picture`. This shader
// does not change anything:
//
//     void main() { gl_FragColor = colour * texture2D(picture, coordinate); }
//
// The shader is compiled when it is first used. If that fails, the error is reported and the node is drawn as
// usual.
class ShaderProgram : public Ref {
public:
    // Returns the same object for the same source, so that nodes with the same look can share a draw call.
    static ShaderProgram* create(const std::string& fragmentSource);
    ~ShaderProgram() override;

private:
    friend class GpuPrograms;
    explicit ShaderProgram(std::string source) : source(std::move(source)) {}
    std::string source;
    unsigned handle = 0;  // 0 if it is broken or has not been compiled yet
    int context = 0, scaleLocation = -1;
};

int glError();  // the last error of the graphics library; 0 if there is no error or no renderer

}  // namespace engine
