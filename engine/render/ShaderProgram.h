#pragma once

#include <string>

#include "engine/base/Ref.h"

namespace engine {

// A fragment program of the caller's with the engine's vertex program: position, colour, texture
// coordinate. The same source gives the same program, so that what shares a look stays one batch.
class ShaderProgram : public Ref {
public:
    static ShaderProgram* create(const std::string& fragmentSource);
    ~ShaderProgram() override;

    void bindAttribLocation(const std::string& name, int place);
    bool link();
    void updateUniforms();

    const std::string& getFragmentSource() const { return source; }

private:
    friend class GlesRenderer;
    explicit ShaderProgram(std::string source) : source(std::move(source)) {}
    std::string source;
    unsigned handle = 0;
    bool broken = false;
};

int glError();  // 0 without a context

}  // namespace engine
