#include "engine/draw/Label.h"

#include <algorithm>
#include <cmath>
#include <string_view>
#include <vector>

#include "engine/base/Utf8.h"
#include "engine/draw/FontFace.h"
#include "engine/draw/LineBreaks.h"
#include "engine/draw/Quad.h"
#include "engine/render/Texture.h"

namespace engine {
namespace {

constexpr int underlined = 4, struckThrough = 8;
constexpr float largestSize = 4000;    // points; whoever asks for more has miscounted
constexpr float largestDrawing = 220;  // pixels; larger letters are these, stretched

struct Line {
    size_t from, to;  // glyphs
    float width;      // points
};

// A glyph's or a rule's place in pixels from the label's lower left corner, at the size it was drawn for.
struct Piece {
    RefPtr<Texture> texture;
    Rect box;
    Vec2 upperLeft, lowerRight;
};

// Neighbours of one texture go together.
void drawPieces(Renderer& renderer, const std::vector<Piece>& pieces, Color4B color, const Affine& place,
                ShaderProgram* program) {
    static std::vector<Vertex> corners;
    for (size_t i = 0; i < pieces.size();) {
        Texture* texture = pieces[i].texture;
        corners.clear();
        for (; i < pieces.size() && pieces[i].texture == texture; ++i) {
            addQuad(corners, place, pieces[i].box, color, pieces[i].upperLeft, pieces[i].lowerRight);
        }
        renderer.quads(corners, {texture, {}, program});
    }
}

}  // namespace

struct Label::Content {
    std::string text, font = defaultFont;
    float size = 24;
    Size box;
    float maxLineWidth = 0;
    TextAlign align = TextAlign::Left;
    TextVAlign valign = TextVAlign::Top;
    Color4B color;
    TextOutline outline;
    TextShadow shadow;
    float kerning = 0, lineHeight = 0;
    int style = 0;

    // The text laid out, in points
    FontFace* face = nullptr;
    std::vector<ShapedGlyph> glyphs;
    std::vector<Line> lines;

    // The text drawn, for so many pixels a point
    std::vector<Piece> edges, letters;
    float drawnFor = 0;
    int drawnGeneration = 0;
    Affine lastPlace;
    bool drawnBefore = false;

    float lineStep() const {
        return lineHeight > 0 ? lineHeight : (face->getAscent() + face->getDescent()) * size;
    }
    float advance(const ShapedGlyph& glyph) const { return glyph.advance * size + kerning; }

    Size layOut();
    void breakLines(float width);
    void turnRound(const Line&);
    void render(float pixelsPerPoint, bool upright, Size area);
    Affine fit(Affine place, float ratio, float scale, Size area);
    void addPieces(std::vector<Piece>& out, float outline, Size area, bool upright) const;
    void addRule(std::vector<Piece>& out, float x, float y, float length, float grown) const;
    Vec2 lineStart(size_t line, Size area) const;
};

// Makes glyphs and lines of the text; gives the size that they take.
Size Label::Content::layOut() {
    drawnFor = 0;
    lines.clear();
    glyphs.clear();
    face = FontFace::find(font);
    if (!face || !(size > 0 && size < largestSize)) return box;

    std::u32string characters = readUtf8(text);
    std::erase_if(characters, [](char32_t c) {
        const bool isSkinTone = c >= 0x1f3fb && c <= 0x1f3ff;  // all signs have the colour of the text
        return isSkinTone || (c < 0x20 && c != U'\n' && c != U'\t');
    });
    std::replace(characters.begin(), characters.end(), U'\t', U' ');
    float wrapWidth = box.width > 0 ? box.width : maxLineWidth;
    std::u32string_view rest = characters;
    while (true) {
        size_t end = rest.find(U'\n');
        size_t first = glyphs.size();
        auto shaped = face->shape(rest.substr(0, end));
        glyphs.insert(glyphs.end(), shaped.begin(), shaped.end());
        lines.push_back({first, glyphs.size(), 0});
        breakLines(wrapWidth);
        if (end == std::u32string_view::npos) break;
        rest.remove_prefix(end + 1);
    }
    for (const Line& line : lines) turnRound(line);
    float width = 0;
    for (const Line& line : lines) width = std::max(width, line.width);
    float height = text.empty() && box.width <= 0 ? 0 : lineStep() * float(lines.size());
    return {box.width > 0 ? box.width : width, box.height > 0 ? box.height : height};
}

// Cuts the last line, a whole paragraph yet, into lines that fit; measures them all.
void Label::Content::breakLines(float wrapWidth) {
    Line rest = lines.back();
    lines.pop_back();
    size_t lineStart = rest.from, breakAt = rest.from;
    float width = 0, widthAtBreak = 0, widthOfText = 0;  // the last without the blanks at its end
    for (size_t i = rest.from; i < rest.to; ++i) {
        const ShapedGlyph& glyph = glyphs[i];
        if (i > lineStart && mayBreakBetween(glyphs[i - 1].character, glyph.character)) {
            breakAt = i;
            widthAtBreak = widthOfText;
        }
        float step = advance(glyph);
        bool blank = glyph.character == U' ';
        if (wrapWidth > 0 && !blank && width + step > wrapWidth + 0.01f && i > lineStart) {
            bool wholeWords = breakAt > lineStart;
            size_t next = wholeWords ? breakAt : i;
            lines.push_back({lineStart, next, wholeWords ? widthAtBreak : widthOfText});
            lineStart = breakAt = next;
            width = widthOfText = 0;
            i = next - 1;  // measures the new line from its start
            continue;
        }
        width += step;
        if (!blank) widthOfText = width;
    }
    lines.push_back({lineStart, rest.to, wrapWidth > 0 ? std::min(width, wrapWidth) : width});
}

// What is read from the right is put so, the innermost texts first; blanks at the end stay there.
void Label::Content::turnRound(const Line& line) {
    const auto begin = glyphs.begin() + static_cast<std::ptrdiff_t>(line.from);
    auto end = glyphs.begin() + static_cast<std::ptrdiff_t>(line.to);
    while (end != begin && end[-1].character == U' ') --end;
    int deepest = 0;
    for (auto glyph = begin; glyph != end; ++glyph) deepest = std::max<int>(deepest, glyph->level);
    for (int level = deepest; level > 0; --level) {
        auto isDeep = [level](const ShapedGlyph& glyph) { return glyph.level >= level; };
        for (auto from = begin; from != end;) {
            from = std::find_if(from, end, isDeep);
            const auto to = std::find_if_not(from, end, isDeep);
            std::reverse(from, to);
            from = to;
        }
    }
}

// Where a line's pen starts, in points.
Vec2 Label::Content::lineStart(size_t line, Size area) const {
    float spare = area.width - lines[line].width;
    float x = align == TextAlign::Left ? 0 : align == TextAlign::Center ? spare / 2 : spare;
    float spareHeight = area.height - lineStep() * float(lines.size());
    float top = area.height - (valign == TextVAlign::Top      ? 0
                               : valign == TextVAlign::Center ? spareHeight / 2
                                                              : spareHeight);
    float leading = lineStep() - (face->getAscent() + face->getDescent()) * size;
    return {x, top - lineStep() * float(line) - leading / 2 - face->getAscent() * size};
}

void Label::Content::addRule(std::vector<Piece>& out, float x, float y, float length, float grow) const {
    if (letters.empty() && out.empty()) return;
    float thickness = std::max(1.0f, std::round(size * drawnFor / 14));
    Texture* texture = out.empty() ? letters.front().texture.get() : out.front().texture.get();
    Rect box(x - grow, std::round(y) - grow, length + 2 * grow, thickness + 2 * grow);
    out.push_back({texture, box, whiteSpot(), whiteSpot()});
}

void Label::Content::addPieces(std::vector<Piece>& out, float grown, Size area, bool upright) const {
    out.clear();
    for (size_t line = 0; line < lines.size(); ++line) {
        Vec2 pen = lineStart(line, area) * drawnFor;
        if (upright) pen.y = std::round(pen.y);
        float start = pen.x;
        for (size_t i = lines[line].from; i < lines[line].to; ++i) {
            const ShapedGlyph& glyph = glyphs[i];
            float em = size * drawnFor;
            // Letters start at quarters of a pixel: even gaps and sharp stems.
            float x = std::round((pen.x + glyph.x * em) * 4) / 4, whole = std::floor(x);
            GlyphLook look{em, grown, style & 3, int((x - whole) * 4)};
            const GlyphPicture& picture = glyph.face->picture(glyph.glyph, look);
            if (picture.texture) {
                Size texture = picture.texture->getSize();
                const Rect& part = picture.part;
                Rect box(whole + float(picture.left),
                         pen.y + glyph.y * em + float(picture.top) - part.size.height, part.size.width,
                         part.size.height);
                out.push_back({picture.texture,
                               box,
                               {part.getMinX() / texture.width, part.getMinY() / texture.height},
                               {part.getMaxX() / texture.width, part.getMaxY() / texture.height}});
            }
            pen.x += advance(glyph) * drawnFor;
        }
        if (style & underlined) addRule(out, start, pen.y - size * drawnFor * 0.12f, pen.x - start, grown);
        if (style & struckThrough) addRule(out, start, pen.y + size * drawnFor * 0.26f, pen.x - start, grown);
    }
}

void Label::Content::render(float pixelsPerPoint, bool upright, Size area) {
    drawnFor = pixelsPerPoint;
    drawnGeneration = glyphGeneration();
    addPieces(letters, 0, area, upright);
    edges.clear();
    if (outline.width > 0) addPieces(edges, outline.width * pixelsPerPoint, area, upright);
}

// Draws the letters anew where those of the last frame do not do. Returns the way from their pixels to the
// screen.
Affine Label::Content::fit(Affine place, float ratio, float scale, Size area) {
    const bool upright = place.b == 0 && place.c == 0 && place.a > 0 && place.d > 0;
    const bool resting =
        !drawnBefore || (place.a == lastPlace.a && place.d == lastPlace.d && place.b == lastPlace.b);
    const bool still = resting && (!drawnBefore || (place.tx == lastPlace.tx && place.ty == lastPlace.ty));
    lastPlace = place;
    drawnBefore = true;

    // While the label grows or shrinks, its letters stay as they are unless they would look coarse.
    const float wanted = std::clamp(ratio * scale, 2 / size, largestDrawing / size);
    const bool usable = drawnFor > 0 && drawnGeneration == glyphGeneration() &&
                        (resting ? drawnFor == wanted : wanted < drawnFor * 1.3f && wanted > drawnFor * 0.4f);
    if (!usable) render(resting ? wanted : std::max(wanted, ratio), upright, area);

    if (upright && still) {
        place.tx = std::round(place.tx * ratio) / ratio;
        place.ty = std::round(place.ty * ratio) / ratio;
    }
    return place * Affine{1 / drawnFor, 0, 0, 1 / drawnFor, 0, 0};
}

Label::Label() : content(std::make_unique<Content>()) {
    setAnchorPoint({0.5f, 0.5f});
    handDownTint(true);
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
    c.size = size;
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
    return content->size;
}

void Label::setFontSize(float points) {
    content->size = points;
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
    content->drawnFor = 0;
}

void Label::setTextColor(Color4B color) {
    content->color = color;
}

Color4B Label::getTextColor() const {
    return content->color;
}

void Label::enableOutline(Color4B color, float width) {
    content->outline = {color, width};
    content->drawnFor = 0;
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

void Label::setStyle(int flags) {
    content->style = flags;
    content->drawnFor = 0;
}

int Label::countLines() const {
    return static_cast<int>(content->lines.size());
}

Size Label::measure(const std::string& text, const std::string& font, float size) {
    Content c;
    c.text = text;
    c.font = font;
    c.size = size;
    return c.layOut();
}

void Label::draw(Renderer& renderer, const DrawState& state) {
    Content& c = *content;
    const float ratio = renderer.pixelsPerPoint(), scale = std::hypot(state.place.c, state.place.d);
    if (ratio <= 0 || c.glyphs.empty() || !c.face) return;
    if (!(scale > 0) || !std::isfinite(scale + state.place.tx + state.place.ty))
        return;  // nowhere to be seen

    const Affine place = c.fit(state.place, ratio, scale, getContentSize());
    auto draw = [&](const std::vector<Piece>& pieces, Color4B color, const Affine& at) {
        drawPieces(renderer, pieces, color * state.tint, at, getShader());
    };
    if (c.shadow.offset != Vec2()) {
        Affine below = place;
        Vec2 way = state.place * c.shadow.offset - state.place * Vec2();
        below.tx += way.x;
        below.ty += way.y;
        draw(c.edges.empty() ? c.letters : c.edges, c.shadow.color, below);
    }
    draw(c.edges, c.outline.color, place);
    draw(c.letters, c.color, place);
}

}  // namespace engine
