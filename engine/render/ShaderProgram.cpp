// Creates one shared object for each shader source. `GpuPrograms` compiles the shaders.
#include "engine/render/ShaderProgram.h"

#include <unordered_map>

#include "engine/render/UnusedHandles.h"

namespace engine {
namespace {

// All existing shader programs, by source code. A program removes itself when it is deleted.
std::unordered_map<std::string, ShaderProgram*>& programs() {
    static auto* bySource = new std::unordered_map<std::string, ShaderProgram*>;
    return *bySource;
}

}  // namespace

ShaderProgram* ShaderProgram::create(const std::string& fragmentSource) {
    ShaderProgram*& program = programs()[fragmentSource];
    if (program) {
        program->retain();
    } else {
        program = new ShaderProgram(fragmentSource);
    }
    program->autorelease();
    return program;
}

ShaderProgram::~ShaderProgram() {
    programs().erase(source);
    if (handle) unusedPrograms().push_back({context, handle});
}

}  // namespace engine
