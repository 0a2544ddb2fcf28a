#include "engine/draw/Label.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <string_view>
#include <vector>

#include "engine/base/Utf8.h"
#include "engine/draw/FontFace.h"
#include "engine/draw/LineBreaks.h"
#include "engine/draw/Quad.h"
#include "engine/render/Texture.h"

namespace engine {
namespace {

constexpr float maxFontSize =
    4000;  // points; text with a larger size is not drawn, because that must be a mistake
constexpr float maxGlyphSize = 220;  // pixels; larger letters are drawn at this size and stretched

struct Line {
    size_t from, to;  // indices of its glyphs
    float width;      // points
};

// A part of a texture that shows a glyph, or a piece of an underline. The box is relative to the lower left
// corner of the label, in the pixels that the label was drawn for.
struct Piece {
    RefPtr<Texture> texture;
    Rect box;
    TextureArea area;
};

// Draws consecutive pieces with the same texture together.
void drawPieces(Renderer& renderer, const std::vector<Piece>& pieces, Color4B color, const Affine& transform,
                ShaderProgram* program) {
    static std::vector<Vertex> corners;
    for (size_t i = 0; i < pieces.size();) {
        Texture* texture = pieces[i].texture;
        corners.clear();
        for (; i < pieces.size() && pieces[i].texture == texture; ++i) {
            addQuad(corners, transform, pieces[i].box, color, pieces[i].area);
        }
        renderer.quads(corners, {texture, {}, program});
    }
}

// Control characters are not displayed, and skin tones are not needed, because emoji have the colour of the
// text.
bool hasNoEffect(char32_t character) {
    const bool isSkinTone = character >= 0x1f3fb && character <= 0x1f3ff;
    return isSkinTone || character < U' ';
}

// Returns which part of the free space is before the text: 0, a half or all of it.
float shareBefore(TextAlign align) {
    return align == TextAlign::Left ? 0 : align == TextAlign::Center ? 0.5f : 1;
}
float shareAbove(TextVAlign align) {
    return align == TextVAlign::Top ? 0 : align == TextVAlign::Center ? 0.5f : 1;
}

}  // namespace

struct Label::Content {
    std::string text, font = defaultFont;
    float fontSize = 24;  // points
    Size box;
    float maxLineWidth = 0;
    TextAlign align = TextAlign::Left;
    TextVAlign valign = TextVAlign::Top;
    Color4B color;
    TextOutline outline;
    TextShadow shadow;
    float kerning = 0, lineHeight = 0;
    int style = 0;

    // --- The layout of the text, in points
    FontFace* face = nullptr;
    std::vector<ShapedGlyph> glyphs;
    std::vector<Line> lines;

    // --- The drawn text
    std::vector<Piece> outlinePieces, letterPieces;
    // The pixels per point that the pieces were drawn for; 0 if they have to be drawn again
    float drawnScale = 0;
    int drawnGeneration = 0;              // of the `GlyphAtlas`
    std::optional<Affine> lastTransform;  // in the last frame that the label was drawn in

    float letterHeight() const { return (face->getAscent() + face->getDescent()) * fontSize; }
    float lineStep() const { return lineHeight > 0 ? lineHeight : letterHeight(); }
    float advance(const ShapedGlyph& glyph) const { return glyph.advance * fontSize + kerning; }

    Size layOut();
    void addLines(size_t start, float wrapWidth);
    void arrangeForDisplay(const Line&);
    void render(float pixelsPerPoint, bool isUpright, Size area);
    Affine prepareDrawing(Affine transform, float screenScale, float ownScale, Size area);
    void addPieces(std::vector<Piece>& out, float outlinePixels, Size area, bool isUpright) const;
    std::optional<Piece> drawGlyph(const ShapedGlyph&, Vec2 pen, float outlinePixels) const;
    void addRule(std::vector<Piece>& out, float x, float y, float length, float outlinePixels) const;
    Vec2 lineStart(size_t line, Size area) const;
};

// Creates the glyphs and lines of the text and returns the size of the label.
Size Label::Content::layOut() {
    drawnScale = 0;
    lines.clear();
    glyphs.clear();
    face = FontFace::find(font);
    if (!face || !(fontSize > 0 && fontSize < maxFontSize)) return box;

    std::u32string characters = readUtf8(text);
    std::ranges::replace(characters, U'\t', U' ');
    std::erase_if(characters, [](char32_t c) { return c != U'\n' && hasNoEffect(c); });
    const float wrapWidth = box.width > 0 ? box.width : maxLineWidth;
    std::u32string_view rest = characters;
    while (true) {
        const size_t end = rest.find(U'\n'), firstGlyph = glyphs.size();
        const auto shaped = face->shape(rest.substr(0, end));
        glyphs.insert(glyphs.end(), shaped.begin(), shaped.end());
        addLines(firstGlyph, wrapWidth);
        if (end == std::u32string_view::npos) break;
        rest.remove_prefix(end + 1);
    }
    for (const Line& line : lines) arrangeForDisplay(line);
    float width = 0;
    for (const Line& line : lines) width = std::max(width, line.width);
    const bool hasNoSize = text.empty() && box.width <= 0;  // in a box, an empty text is as tall as one line
    const float height = hasNoSize ? 0 : lineStep() * float(lines.size());
    return {box.width > 0 ? box.width : width, box.height > 0 ? box.height : height};
}

// Splits the last paragraph, which starts at this glyph, into lines that fit into the width. Spaces where a
// line is wrapped do not count. Those at the end of the paragraph do, because text fields show the caret
// after them.
void Label::Content::addLines(size_t start, float wrapWidth) {
    size_t breakAt = start;  // the last place where the line may end
    float width = 0, widthWithoutSpaces = 0, widthAtBreak = 0;
    for (size_t i = start; i < glyphs.size();) {
        const ShapedGlyph& glyph = glyphs[i];
        if (i > start && mayBreakBetween(glyphs[i - 1].character, glyph.character)) {
            breakAt = i;
            widthAtBreak = widthWithoutSpaces;
        }
        const float step = advance(glyph);
        const bool isSpace = glyph.character == U' ';
        const bool isTooLong = wrapWidth > 0 && !isSpace && width + step > wrapWidth + 0.01f && i > start;
        if (isTooLong) {
            const bool hasBreak = breakAt > start;  // otherwise, split the word
            const size_t next = hasBreak ? breakAt : i;
            lines.push_back({start, next, hasBreak ? widthAtBreak : widthWithoutSpaces});
            width = widthWithoutSpaces = 0;
            start = breakAt = i = next;
            continue;
        }
        width += step;
        if (!isSpace) widthWithoutSpaces = width;
        ++i;
    }
    lines.push_back({start, glyphs.size(), wrapWidth > 0 ? std::min(width, wrapWidth) : width});
}

// Changes the order of a line's glyphs from reading order to the order from left to right. Texts with a
// higher bidi level are nested inside others, so they are reversed first. Spaces at the end of the line stay
// there.
void Label::Content::arrangeForDisplay(const Line& line) {
    const auto begin = glyphs.begin() + static_cast<std::ptrdiff_t>(line.from);
    auto end = glyphs.begin() + static_cast<std::ptrdiff_t>(line.to);
    while (end != begin && end[-1].character == U' ') --end;
    int highestLevel = 0;
    for (auto glyph = begin; glyph != end; ++glyph)
        highestLevel = std::max<int>(highestLevel, glyph->bidiLevel);
    for (int level = highestLevel; level > 0; --level) {
        auto isNested = [level](const ShapedGlyph& glyph) { return glyph.bidiLevel >= level; };
        for (auto from = begin; from != end;) {
            from = std::find_if(from, end, isNested);
            const auto to = std::find_if_not(from, end, isNested);
            std::reverse(from, to);
            from = to;
        }
    }
}

// Returns the pen position at the start of a line, in points. `area` is the size of the label.
Vec2 Label::Content::lineStart(size_t line, Size area) const {
    const float freeWidth = area.width - lines[line].width;
    const float freeHeight = area.height - lineStep() * float(lines.size());
    const float lineTop = area.height - freeHeight * shareAbove(valign) - lineStep() * float(line);
    const float leading = lineStep() - letterHeight();  // a half above the letters, a half below
    return {freeWidth * shareBefore(align), lineTop - leading / 2 - face->getAscent() * fontSize};
}

// Adds the pictures of all letters to `out`, and the lines that underline them or strike them through.
void Label::Content::addPieces(std::vector<Piece>& out, float outlinePixels, Size area,
                               bool isUpright) const {
    // The positions of the lines relative to the baseline, as parts of the font size
    constexpr float underline = -0.12f, strikeThrough = 0.26f;
    out.clear();
    const float em = fontSize * drawnScale;  // pixels
    for (size_t line = 0; line < lines.size(); ++line) {
        Vec2 pen = lineStart(line, area) * drawnScale;
        if (isUpright) pen.y = std::round(pen.y);
        const float startX = pen.x;
        for (size_t i = lines[line].from; i < lines[line].to; ++i) {
            if (auto piece = drawGlyph(glyphs[i], pen, outlinePixels)) out.push_back(std::move(*piece));
            pen.x += advance(glyphs[i]) * drawnScale;
        }
        const float length = pen.x - startX;
        if (style & Underline) addRule(out, startX, pen.y + em * underline, length, outlinePixels);
        if (style & StrikeThrough) addRule(out, startX, pen.y + em * strikeThrough, length, outlinePixels);
    }
}

// Returns nothing if there is nothing to draw, for example for a space.
std::optional<Piece> Label::Content::drawGlyph(const ShapedGlyph& glyph, Vec2 pen,
                                               float outlinePixels) const {
    const float em = fontSize * drawnScale;
    // Letters start at quarters of a pixel. That keeps them sharp and the gaps between them even.
    const float x = std::round((pen.x + glyph.x * em) * 4) / 4, wholeX = std::floor(x);
    const GlyphPicture& picture =
        glyph.face->picture(glyph.glyph, {.emSize = em,
                                          .outline = outlinePixels,
                                          .isItalic = (style & Italics) != 0,
                                          .isBold = (style & Bold) != 0,
                                          .shiftInQuarters = int((x - wholeX) * 4)});
    if (!picture.texture) return std::nullopt;
    const Vec2 lowerLeft(wholeX + float(picture.left),
                         pen.y + glyph.y * em + float(picture.top) - picture.size.height);
    return Piece{.texture = picture.texture, .box = {lowerLeft, picture.size}, .area = picture.area};
}

// Adds a horizontal line. It is drawn with the white spot of a texture that the letters use anyway.
void Label::Content::addRule(std::vector<Piece>& out, float x, float y, float length,
                             float outlinePixels) const {
    if (letterPieces.empty() && out.empty()) return;
    const float thickness = std::max(1.0f, std::round(fontSize * drawnScale / 14));
    Texture* texture = out.empty() ? letterPieces.front().texture.get() : out.front().texture.get();
    const Rect box(x - outlinePixels, std::round(y) - outlinePixels, length + 2 * outlinePixels,
                   thickness + 2 * outlinePixels);
    const Vec2 white = GlyphAtlas::whiteSpot();
    out.push_back({texture, box, {white, white}});
}

void Label::Content::render(float pixelsPerPoint, bool isUpright, Size area) {
    drawnScale = pixelsPerPoint;
    drawnGeneration = GlyphAtlas::shared().getGeneration();
    addPieces(letterPieces, 0, area, isUpright);
    outlinePieces.clear();
    if (outline.width > 0) addPieces(outlinePieces, outline.width * pixelsPerPoint, area, isUpright);
}

// Draws the letters again if the existing ones cannot be used. `screenScale` is the number of pixels per
// point on the screen, `ownScale` the scale of the label. Returns the transform for the pieces.
Affine Label::Content::prepareDrawing(Affine transform, float screenScale, float ownScale, Size area) {
    const Affine last = lastTransform.value_or(transform);
    lastTransform = transform;
    const bool isUpright = transform.b == 0 && transform.c == 0 && transform.a > 0 && transform.d > 0;
    const bool hasSameSize = transform.a == last.a && transform.d == last.d && transform.b == last.b;
    const bool isStill = hasSameSize && transform.tx == last.tx && transform.ty == last.ty;

    // While the label grows or shrinks, its letters are only scaled, unless they would look blurred or rough.
    const float wantedScale = std::clamp(screenScale * ownScale, 2 / fontSize, maxGlyphSize / fontSize);
    const bool isSharpEnough = hasSameSize
                                   ? drawnScale == wantedScale
                                   : wantedScale < drawnScale * 1.3f && wantedScale > drawnScale * 0.4f;
    const bool isUsable =
        drawnScale > 0 && drawnGeneration == GlyphAtlas::shared().getGeneration() && isSharpEnough;
    if (!isUsable) render(hasSameSize ? wantedScale : std::max(wantedScale, screenScale), isUpright, area);

    if (isUpright && isStill) {  // start at a whole pixel
        transform.tx = std::round(transform.tx * screenScale) / screenScale;
        transform.ty = std::round(transform.ty * screenScale) / screenScale;
    }
    return transform * Affine{1 / drawnScale, 0, 0, 1 / drawnScale, 0, 0};
}

Label::Label() : content(std::make_unique<Content>()) {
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
    c.text = text;
    c.font = font;
    c.fontSize = size;
    c.box = box;
    c.align = align;
    c.valign = valign;
    label->setContentSize(c.layOut());
    return label;
}

const std::string& Label::getString() const {
    return content->text;
}

void Label::setString(const std::string& text) {
    if (text == content->text) return;
    content->text = text;
    setContentSize(content->layOut());
}

void Label::setFontName(const std::string& font) {
    if (font == content->font) return;
    content->font = font;
    setContentSize(content->layOut());
}

float Label::getFontSize() const {
    return content->fontSize;
}

void Label::setFontSize(float points) {
    content->fontSize = points;
    setContentSize(content->layOut());
}

void Label::setDimensions(Size box) {
    content->box = box;
    setContentSize(content->layOut());
}

Size Label::getDimensions() const {
    return content->box;
}

void Label::setMaxLineWidth(float width) {
    content->maxLineWidth = width;
    setContentSize(content->layOut());
}

void Label::setAlignment(TextAlign align, TextVAlign valign) {
    content->align = align;
    content->valign = valign;
    content->drawnScale = 0;
}

void Label::setTextColor(Color4B color) {
    content->color = color;
}

Color4B Label::getTextColor() const {
    return content->color;
}

void Label::enableOutline(Color4B color, float width) {
    content->outline = {color, width};
    content->drawnScale = 0;
}

void Label::enableShadow(Color4B color, Vec2 offset) {
    content->shadow = {color, offset};
}

void Label::setAdditionalKerning(float points) {
    content->kerning = points;
    setContentSize(content->layOut());
}

void Label::setLineHeight(float points) {
    content->lineHeight = points;
    setContentSize(content->layOut());
}

void Label::setStyle(int styles) {
    content->style = styles;
    content->drawnScale = 0;
}

int Label::countLines() const {
    return static_cast<int>(content->lines.size());
}

Size Label::measure(const std::string& text, const std::string& font, float size) {
    Content c;
    c.text = text;
    c.font = font;
    c.fontSize = size;
    return c.layOut();
}

void Label::draw(Renderer& renderer, const DrawState& state) {
    Content& c = *content;
    const float screenScale = renderer.pixelsPerPoint();
    const float ownScale = std::hypot(state.transform.c, state.transform.d);
    if (screenScale <= 0 || c.glyphs.empty() || !c.face) return;
    const bool isVisible = ownScale > 0 && std::isfinite(ownScale + state.transform.tx + state.transform.ty);
    if (!isVisible) return;

    const Affine transform = c.prepareDrawing(state.transform, screenScale, ownScale, getContentSize());
    auto draw = [&](const std::vector<Piece>& pieces, Color4B color, const Affine& at) {
        drawPieces(renderer, pieces, color * state.tint, at, getShader());
    };
    if (c.shadow.offset != Vec2()) {
        const Vec2 offset = state.transform * c.shadow.offset - state.transform * Vec2();
        Affine shadowTransform = transform;
        shadowTransform.tx += offset.x;
        shadowTransform.ty += offset.y;
        draw(c.outlinePieces.empty() ? c.letterPieces : c.outlinePieces, c.shadow.color, shadowTransform);
    }
    draw(c.outlinePieces, c.outline.color, transform);
    draw(c.letterPieces, c.color, transform);
}

}  // namespace engine
