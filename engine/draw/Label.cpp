// A label. `TextLayout` divides its text into lines, and `DrawnText` draws the letters. This file passes them
// the settings, and draws the shadow first, then the outline and then the letters.
#include "engine/draw/Label.h"

#include <cmath>

#include "engine/draw/DrawnText.h"
#include "engine/draw/Quad.h"

namespace engine {

struct Label::Content {
    TextLayout layout;
    TextLook look;
    DrawnText drawn;
    Color4B color, outlineColor;
    TextShadow shadow;
};

namespace {

// Draws consecutive pieces with the same texture together.
void drawPieces(Renderer& renderer, const std::vector<DrawnText::Piece>& pieces, Color4B color,
                const Affine& transform, ShaderProgram* program) {
    static std::vector<Vertex> corners;  // static, so that it does not allocate memory in every frame
    for (size_t i = 0; i < pieces.size();) {
        Texture* texture = pieces[i].texture;
        corners.clear();
        for (; i < pieces.size() && pieces[i].texture == texture; ++i) {
            addQuad(corners, transform, pieces[i].box, color, pieces[i].area);
        }
        renderer.quads(corners, {.texture = texture, .blend = {}, .program = program});
    }
}

// False if the label has no height, or if its transform contains infinite or invalid numbers.
bool canBeDrawn(const Affine& transform) {
    const float heightScale = std::hypot(transform.c, transform.d);
    return heightScale > 0 && std::isfinite(heightScale + transform.tx + transform.ty);
}

}  // namespace

Label::Label() : content(std::make_unique<Content>()) {
    content->layout.font = defaultFont;
    setAnchorPoint({0.5f, 0.5f});
    setTintsChildren(true);
}

Label::~Label() = default;

Label* Label::create() {
    return make<Label>();
}

Label* Label::create(const std::string& text, const std::string& font, float size, Size box, TextAlign align,
                     TextVAlign valign) {
    Label* label = create();
    Content& c = *label->content;
    c.layout.text = text;
    c.layout.font = font;
    c.layout.fontSize = size;
    c.layout.box = box;
    c.look.align = align;
    c.look.valign = valign;
    label->updateLayout();
    return label;
}

// --- Drawing

void Label::draw(Renderer& renderer, const DrawState& state) {
    Content& c = *content;
    const float pixelsPerPoint = renderer.pixelsPerPoint();
    if (pixelsPerPoint <= 0 || c.layout.isEmpty() || !canBeDrawn(state.transform)) return;

    // The transform of the pieces, which are measured in pixels
    const Affine transform =
        c.drawn.prepare(c.layout, c.look, state.transform, pixelsPerPoint, getContentSize());
    const auto &letters = c.drawn.getLetters(), &outlines = c.drawn.getOutlines();
    auto drawTinted = [&](const std::vector<DrawnText::Piece>& pieces, Color4B color, const Affine& at) {
        drawPieces(renderer, pieces, color * state.tint, at, getShader());
    };
    if (c.shadow.offset != Vec2()) {
        const Vec2 offset = state.transform * c.shadow.offset - state.transform * Vec2();
        Affine shadowTransform = transform;
        shadowTransform.tx += offset.x;
        shadowTransform.ty += offset.y;
        drawTinted(outlines.empty() ? letters : outlines, c.shadow.color, shadowTransform);
    }
    drawTinted(outlines, c.outlineColor, transform);
    drawTinted(letters, c.color, transform);
}

// --- Settings. If a setting can change the size of the text, call `updateLayout` afterwards. If it only
// changes the shapes of the letters or their positions, call `drawn.clear`. Colours need neither.

const std::string& Label::getString() const {
    return content->layout.text;
}

void Label::setString(const std::string& text) {
    if (text == content->layout.text) return;
    content->layout.text = text;
    updateLayout();
}

void Label::setFontName(const std::string& font) {
    if (font == content->layout.font) return;
    content->layout.font = font;
    updateLayout();
}

float Label::getFontSize() const {
    return content->layout.fontSize;
}

void Label::setFontSize(float points) {
    content->layout.fontSize = points;
    updateLayout();
}

void Label::setDimensions(Size box) {
    content->layout.box = box;
    updateLayout();
}

Size Label::getDimensions() const {
    return content->layout.box;
}

void Label::setMaxLineWidth(float width) {
    content->layout.maxLineWidth = width;
    updateLayout();
}

void Label::setAlignment(TextAlign align, TextVAlign valign) {
    content->look.align = align;
    content->look.valign = valign;
    content->drawn.clear();
}

void Label::setTextColor(Color4B color) {
    content->color = color;
}

Color4B Label::getTextColor() const {
    return content->color;
}

void Label::enableOutline(Color4B color, float width) {
    content->outlineColor = color;
    content->look.outlineWidth = width;
    content->drawn.clear();
}

void Label::enableShadow(Color4B color, Vec2 offset) {
    content->shadow = {color, offset};
}

void Label::setAdditionalKerning(float points) {
    content->layout.kerning = points;
    updateLayout();
}

void Label::setLineHeight(float points) {
    content->layout.lineHeight = points;
    updateLayout();
}

void Label::setStyle(int styles) {
    content->look.style = styles;
    content->drawn.clear();
}

int Label::countLines() const {
    return static_cast<int>(content->layout.getLines().size());
}

Size Label::measure(const std::string& text, const std::string& font, float size) {
    TextLayout layout;
    layout.text = text;
    layout.font = font;
    layout.fontSize = size;
    return layout.update();
}

void Label::updateLayout() {
    content->drawn.clear();
    setContentSize(content->layout.update());
}

}  // namespace engine
