// Builds the programs that the GPU runs for each draw call, and activates them. There is a default program
// for every number of textures, and nodes can have custom ones. Each renderer has its own `GpuPrograms` with
// its own `context` number.
#include "engine/render/GpuPrograms.h"

#include <GLES2/gl2.h>

#include <numeric>
#include <string>

#include "engine/base/Faults.h"
#include "engine/render/ShaderProgram.h"
#include "engine/render/UnusedHandles.h"

namespace engine {
namespace {

// `scale` converts design points to the range from 0 to 2.
constexpr const char* vertexSource = R"(
attribute vec2 position;
attribute vec4 vertexColour;
attribute vec2 vertexCoordinate;
attribute float vertexUnit;
uniform vec2 scale;
varying vec4 colour;
varying vec2 coordinate;
varying float unit;
void main() {
    gl_Position = vec4(position * scale - 1.0, 0.0, 1.0);
    colour = vertexColour;
    coordinate = vertexCoordinate;
    unit = vertexUnit;
}
)";

// The start of all fragment shaders. Custom shaders use `picture`, and so does the default shader for one
// texture.
constexpr const char* fragmentHead = R"(
#ifdef GL_FRAGMENT_PRECISION_HIGH
precision highp float;
#else
precision mediump float;
#endif
varying vec4 colour;
varying vec2 coordinate;
uniform sampler2D picture;
)";

// Returns the lines that look up the colour of a texture. `unit` is the number of the texture that the vertex
// uses. For two textures, the result is:
//
//     if (unit < 0.5) texel = texture2D(pictures[0], coordinate);
//     else texel = texture2D(pictures[1], coordinate);
std::string lookUpOneOf(uint32_t textureCount) {
    std::string lines;
    for (uint32_t i = 0; i < textureCount; ++i) {
        const std::string number = std::to_string(i);
        const bool isLast = i + 1 == textureCount;
        if (i > 0) lines += "else ";
        if (!isLast) lines += "if (unit < " + number + ".5) ";
        lines += "texel = texture2D(pictures[" + number + "], coordinate);\n";
    }
    return lines;
}

// Returns the source of a default shader. It draws the colour of the vertex times the colour of the texture.
std::string defaultSource(uint32_t textureCount, bool isStencil) {
    const bool isMixed = textureCount > 1;
    std::string source;
    if (isMixed) source += "varying float unit;\n";
    if (isMixed) source += "uniform sampler2D pictures[" + std::to_string(textureCount) + "];\n";
    if (isStencil) source += "uniform float threshold;\n";
    source += "void main() {\n";
    source += "vec4 texel;\n";
    source += isMixed ? lookUpOneOf(textureCount) : "texel = texture2D(picture, coordinate);\n";
    source += "vec4 result = colour * texel;\n";
    if (isStencil) source += "if (result.a <= threshold) discard;\n";
    source += "gl_FragColor = result;\n}\n";
    return source;
}

// Returns the error log of a shader or a program. `getLog` is the OpenGL function for its type.
template <class GetLog>
std::string readLog(unsigned handle, GetLog getLog) {
    char log[400] = "";
    getLog(handle, sizeof log, nullptr, log);
    return log;
}

// Returns 0 and reports the error if the source cannot be compiled.
unsigned compile(GLenum kind, const std::string& source) {
    unsigned shader = glCreateShader(kind);
    const char* text = source.c_str();
    glShaderSource(shader, 1, &text, nullptr);
    glCompileShader(shader);
    int done = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &done);
    if (done) return shader;
    Faults::report("shader", readLog(shader, glGetShaderInfoLog));
    glDeleteShader(shader);
    return 0;
}

// Returns 0 and reports the error if the source cannot be compiled or linked.
unsigned buildProgram(const std::string& fragmentSource) {
    const unsigned vertex = compile(GL_VERTEX_SHADER, vertexSource);
    const unsigned fragment = compile(GL_FRAGMENT_SHADER, fragmentHead + fragmentSource);
    if (!vertex || !fragment) {
        glDeleteShader(vertex);  // has no effect on 0
        glDeleteShader(fragment);
        return 0;
    }
    const unsigned program = glCreateProgram();
    glAttachShader(program, vertex);
    glAttachShader(program, fragment);
    glBindAttribLocation(program, GpuPrograms::Position, "position");
    glBindAttribLocation(program, GpuPrograms::Colour, "vertexColour");
    glBindAttribLocation(program, GpuPrograms::TextureCoordinate, "vertexCoordinate");
    glBindAttribLocation(program, GpuPrograms::TextureUnit, "vertexUnit");
    glLinkProgram(program);
    glDeleteShader(vertex);
    glDeleteShader(fragment);
    int done = 0;
    glGetProgramiv(program, GL_LINK_STATUS, &done);
    if (done) return program;
    Faults::report("shader", readLog(program, glGetProgramInfoLog), "linking");
    glDeleteProgram(program);
    return 0;
}

void activate(unsigned program, int scaleLocation, Size designSize) {
    glUseProgram(program);
    glUniform2f(scaleLocation, 2 / designSize.width, 2 / designSize.height);
}

}  // namespace

void GpuPrograms::deleteUnused() {
    for (const UnusedHandle& unused : unusedPrograms()) {
        const bool wasDeletedWithItsRenderer = unused.context != context;
        if (!wasDeletedWithItsRenderer) glDeleteProgram(unused.handle);
    }
    unusedPrograms().clear();
}

// Returns false if the program cannot be compiled. A program that was compiled for an earlier renderer is
// compiled again.
bool GpuPrograms::prepare(ShaderProgram& program) const {
    if (program.context != context) {
        program.context = context;
        program.handle = buildProgram(program.source);
        if (program.handle) program.scaleLocation = glGetUniformLocation(program.handle, "scale");
    }
    return program.handle != 0;
}

void GpuPrograms::use(ShaderProgram* custom, uint32_t textureCount, Size designSize) {
    if (custom && prepare(*custom)) {
        activate(custom->handle, custom->scaleLocation, designSize);
    } else {
        const DefaultProgram& program = defaultProgram(textureCount, Drawing);
        activate(program.handle, program.scaleLocation, designSize);
    }
}

void GpuPrograms::useForStencil(uint32_t textureCount, float alphaThreshold, Size designSize) {
    const DefaultProgram& program = defaultProgram(textureCount, Stencil);
    activate(program.handle, program.scaleLocation, designSize);
    glUniform1f(program.thresholdLocation, alphaThreshold);
}

const GpuPrograms::DefaultProgram& GpuPrograms::defaultProgram(uint32_t textureCount, Purpose purpose) {
    DefaultProgram& program = defaults[textureCount][purpose];
    if (program.isBuilt) return program;
    program.isBuilt = true;
    program.handle = buildProgram(defaultSource(textureCount, purpose == Stencil));
    if (!program.handle) return program;  // nothing can be drawn, which `buildProgram` has reported
    program.scaleLocation = glGetUniformLocation(program.handle, "scale");
    program.thresholdLocation = glGetUniformLocation(program.handle, "threshold");
    if (textureCount > 1) {  // picture i uses texture unit i
        std::array<int, maxTextures> units;
        std::iota(units.begin(), units.end(), 0);
        glUseProgram(program.handle);
        glUniform1iv(glGetUniformLocation(program.handle, "pictures"), static_cast<int>(textureCount),
                     units.data());
    }
    return program;
}

}  // namespace engine
