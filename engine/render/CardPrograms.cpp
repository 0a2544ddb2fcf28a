/*
 * Builds GLSL programs from source text and makes the right one current for a draw call. Callers'
 * programs are built on first use in this context. The ordinary ones are generated for a number of
 * pictures, with or without an alpha test, and then kept. Both kinds share one vertex shader, so
 * the same vertex layout serves them all. `use` and `useAsStencil` leave their program current
 * with the screen scale set, and the draw call has to follow before another program is chosen.
 */
#include "engine/render/CardPrograms.h"

#include <GLES2/gl2.h>

#include <string>
#include <utility>

#include "engine/base/Faults.h"
#include "engine/render/LostHandles.h"
#include "engine/render/ShaderProgram.h"

namespace engine {
namespace {

constexpr const char* vertexSource = R"(
attribute vec2 position;
attribute vec4 vertexColour;
attribute vec2 vertexCoordinate;
attribute float vertexUnit;
uniform vec2 screen;
varying vec4 colour;
varying vec2 coordinate;
varying float unit;
void main() {
    gl_Position = vec4(position * screen - 1.0, 0.0, 1.0);
    colour = vertexColour;
    coordinate = vertexCoordinate;
    unit = vertexUnit;
}
)";

// Put in front of each fragment source, the callers' own included, so those must not declare these
// names again.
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

// The ordinary look for a batch of so many pictures; as a stencil it leaves out what is too transparent.
std::string ordinarySource(int pictures, bool stencil) {
    std::string source = "void main() {\n    vec4 texel;\n";
    if (pictures == 1) {
        source += "    texel = texture2D(picture, coordinate);\n";
    } else {
        source =
            "uniform sampler2D pictures[" + std::to_string(pictures) + "];\nvarying float unit;\n" + source;
        // Three pictures give: if unit < 0.5 read pictures[0], else if unit < 1.5 read
        // pictures[1], else read pictures[2]. The chain is needed because GLSL ES 1.00 does not
        // guarantee that a fragment shader can index samplers with a varying. The halves leave
        // room for rounding when `unit` is interpolated.
        for (int i = 0; i < pictures; ++i) {
            std::string number = std::to_string(i);
            source += i + 1 < pictures ? "    if (unit < " + number + ".5) " : "    ";
            source += "texel = texture2D(pictures[" + number + "], coordinate);\n";
            if (i + 1 < pictures) source += "    else\n";
        }
    }
    source += "    vec4 result = colour * texel;\n";
    if (stencil) {
        // The uniform has to be declared ahead of main, so it goes in front. A pixel whose alpha
        // equals the threshold is discarded too.
        source = "uniform float threshold;\n" + source + "    if (result.a <= threshold) discard;\n";
    }
    return source + "    gl_FragColor = result;\n}\n";
}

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

// 0 when the source is broken.
unsigned buildProgram(const std::string& fragmentSource) {
    // Compiled first, so that a broken source returns before there is anything else to delete.
    unsigned fragment = compile(GL_FRAGMENT_SHADER, fragmentHead + fragmentSource);
    if (!fragment) return 0;
    unsigned vertex = compile(GL_VERTEX_SHADER, vertexSource);
    unsigned program = glCreateProgram();
    glAttachShader(program, vertex);
    glAttachShader(program, fragment);
    // Locations take effect only when the program is linked, so they must be bound before that.
    glBindAttribLocation(program, ShaderProgram::position, "position");
    glBindAttribLocation(program, ShaderProgram::color, "vertexColour");
    glBindAttribLocation(program, ShaderProgram::textureCoordinate, "vertexCoordinate");
    glBindAttribLocation(program, CardPrograms::unitPlace, "vertexUnit");
    glLinkProgram(program);
    // OpenGL only marks attached shaders for deletion here; they go when the program is deleted.
    glDeleteShader(vertex);
    glDeleteShader(fragment);
    int done = 0;
    glGetProgramiv(program, GL_LINK_STATUS, &done);
    if (done) return program;
    Faults::report("shader", "cannot be linked");
    glDeleteProgram(program);
    return 0;
}

void useFor(unsigned program, int screenPlace, Size screen) {
    glUseProgram(program);
    // The shader computes position * screen - 1, which maps 0..size to -1..1. With a width of
    // 1280, x = 640 gives 640 * 2 / 1280 - 1 = 0, the middle.
    glUniform2f(screenPlace, 2 / screen.width, 2 / screen.height);
}

}  // namespace

// Takes the whole list and leaves it empty. Handles of another context are dropped without a call,
// because the same number may belong to a different program here.
void CardPrograms::giveBack() {
    for (const LostHandle& lost : std::exchange(lostPrograms(), {})) {
        if (lost.context == context) glDeleteProgram(lost.handle);
    }
}

// The context is recorded even if the build fails. So a broken source is compiled and reported
// once per context, and later calls just return false.
bool CardPrograms::isReady(ShaderProgram& program) const {
    if (program.context != context) {
        program.context = context;
        program.handle = buildProgram(program.source);
        if (program.handle) program.screenPlace = glGetUniformLocation(program.handle, "screen");
    }
    return program.handle;
}

void CardPrograms::use(ShaderProgram* own, int pictures, Size screen) {
    if (own && isReady(*own)) {
        useFor(own->handle, own->screenPlace, screen);
    } else {
        const Ordinary& look = ordinary(pictures, false);
        useFor(look.handle, look.screen, screen);
    }
}

void CardPrograms::useAsStencil(int pictures, float alphaThreshold, Size screen) {
    const Ordinary& look = ordinary(pictures, true);
    useFor(look.handle, look.screen, screen);
    // Must come after `useFor`, because glUniform1f acts on the current program.
    glUniform1f(look.threshold, alphaThreshold);
}

// Index 0 or 1 of the inner array is the `stencil` flag. A handle of 0 means that the program has
// yet to be built.
CardPrograms::Ordinary& CardPrograms::ordinary(int number, bool stencil) {
    Ordinary& look = ordinaries[size_t(number)][stencil];
    if (look.handle) return look;
    look.handle = buildProgram(ordinarySource(number, stencil));
    look.screen = glGetUniformLocation(look.handle, "screen");
    look.threshold = glGetUniformLocation(look.handle, "threshold");
    glUseProgram(look.handle);
    // Makes sampler i read texture unit i. The values are stored in the program, so setting them
    // once is enough, but the program must be current for it. A single `picture` needs nothing,
    // since samplers start at unit 0.
    std::array<int, maxPictures> inOrder{};
    for (int i = 0; i < maxPictures; ++i) inOrder[size_t(i)] = i;
    if (number > 1) glUniform1iv(glGetUniformLocation(look.handle, "pictures"), number, inOrder.data());
    return look;
}

}  // namespace engine
