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

// Returns the source of a default shader: the colour of a vertex times the colour of its texture. If there
// are several textures, `unit` is the number of the one that the vertex uses. For two textures, the source
// is:
//
//     varying float unit;
//     uniform sampler2D pictures[2];
//     void main() {
//         vec4 texel;
//         if (unit < 0.5) texel = texture2D(pictures[0], coordinate);
//         else texel = texture2D(pictures[1], coordinate);
//         vec4 result = colour * texel;
//         gl_FragColor = result;
//     }
std::string defaultSource(int textureCount, bool isStencil) {
    std::string declarations, body;
    if (textureCount == 1) {
        body = "    vec4 texel = texture2D(picture, coordinate);\n";
    } else {
        declarations =
            "varying float unit;\nuniform sampler2D pictures[" + std::to_string(textureCount) + "];\n";
        auto lookUp = [](int i) {
            return "texel = texture2D(pictures[" + std::to_string(i) + "], coordinate);\n";
        };
        const int last = textureCount - 1;
        body = "    vec4 texel;\n    ";
        for (int i = 0; i < last; ++i) {
            body += "if (unit < " + std::to_string(i) + ".5) " + lookUp(i) + "    else ";
        }
        body += lookUp(last);
    }
    body += "    vec4 result = colour * texel;\n";
    if (isStencil) {
        declarations += "uniform float threshold;\n";
        body += "    if (result.a <= threshold) discard;\n";
    }
    return declarations + "void main() {\n" + body + "    gl_FragColor = result;\n}\n";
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
    char why[400] = "";
    glGetShaderInfoLog(shader, sizeof why, nullptr, why);
    Faults::report("shader", why);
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
    char why[400] = "";
    glGetProgramInfoLog(program, sizeof why, nullptr, why);
    Faults::report("shader", why, "linking");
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
        const bool isDeleted = unused.context != context;  // together with an earlier renderer
        if (!isDeleted) glDeleteProgram(unused.handle);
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

void GpuPrograms::use(ShaderProgram* custom, int textureCount, Size designSize) {
    if (custom && prepare(*custom)) {
        activate(custom->handle, custom->scaleLocation, designSize);
    } else {
        const DefaultProgram& program = defaultProgram(textureCount, Drawing);
        activate(program.handle, program.scaleLocation, designSize);
    }
}

void GpuPrograms::useForStencil(int textureCount, float alphaThreshold, Size designSize) {
    const DefaultProgram& program = defaultProgram(textureCount, Stencil);
    activate(program.handle, program.scaleLocation, designSize);
    glUniform1f(program.thresholdLocation, alphaThreshold);
}

const GpuPrograms::DefaultProgram& GpuPrograms::defaultProgram(int textureCount, Purpose purpose) {
    DefaultProgram& program = defaults[size_t(textureCount)][purpose];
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
        glUniform1iv(glGetUniformLocation(program.handle, "pictures"), textureCount, units.data());
    }
    return program;
}

}  // namespace engine
