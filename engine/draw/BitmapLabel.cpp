// A line of text in a font where each character is a picture.
#include "engine/draw/BitmapLabel.h"

#include <cstdio>
#include <unordered_map>
#include <vector>

#include "engine/base/Faults.h"
#include "engine/base/Utf8.h"
#include "engine/draw/Quad.h"
#include "engine/io/Files.h"
#include "engine/io/JsonFile.h"
#include "engine/render/FrameCache.h"

namespace engine {

// Labels refer to these frames by plain pointers, so the pictures must stay alive and unchanged
// for as long as a label holds the font.
struct BitmapFont {
    std::string name;
    RefPtr<Texture> texture;
    float lineHeight = 0;
    float gap = 0;  // between two characters; below 0 if they overlap
    std::unordered_map<char32_t, RefPtr<SpriteFrame>> glyphs;

    SpriteFrame* glyph(char32_t character) const {
        auto found = glyphs.find(character);
        return found == glyphs.end() ? nullptr : found->second.get();
    }
};

namespace {

std::shared_ptr<const BitmapFont> readFont(const std::string& file) {
    auto json = JsonFile::read(file, "font");
    if (!json) return nullptr;
    JsonPart top = json->top();
    auto font = std::make_shared<BitmapFont>();
    font->name = file;
    font->lineHeight = top.number("height");
    font->gap = top.number("gap");
    // Without a picture the font still gets its glyph boxes. Labels can then be measured, but
    // `draw` skips them because the texture is null.
    const RefPtr<SpriteFrame> picture = findPicture(Files::findNeighbour(file, top.text("picture")));
    if (picture) font->texture = picture->getTexture();

    JsonPart glyphs = top.part("glyphs");
    for (const std::string& name : glyphs.names()) {
        const auto box = glyphs.numbers(name, 4, 4);  // x, y, width, height
        const std::u32string character = readUtf8(name);
        // The name must be exactly one code point. A letter followed by a separate accent gives
        // two, so it is reported and left out.
        if (character.size() != 1) {
            glyphs.reportInvalid(name);
            continue;
        }
        if (box.empty()) continue;
        Rect part(box[0], box[1], box[2], box[3]);
        // A box at x = 8 in a picture that starts at x = 100 of its sheet becomes x = 108 in the
        // texture.
        if (picture) part.origin += picture->getPart().origin;  // it may be a part of a sprite sheet
        font->glyphs[character[0]] = owned(new SpriteFrame(name, font->texture, part));
    }
    return font;
}

// Labels with the same font share it. It is freed when the last of them is deleted. If a font is missing,
// each new label searches for it and reports it again.
std::shared_ptr<const BitmapFont> findFont(const std::string& file) {
    // The weak pointers don't keep a font alive. The map itself is never deleted, so it stays
    // usable while static objects are destroyed at exit.
    static auto* fonts = new std::unordered_map<std::string, std::weak_ptr<const BitmapFont>>;
    auto& known = (*fonts)[file];
    auto font = known.lock();
    if (!font) {
        font = readFont(file);
        known = font;
    }
    return font;
}

}  // namespace

BitmapLabel::BitmapLabel() {
    setAnchorPoint({0.5f, 0.5f});
    setTintsChildren(true);
}

BitmapLabel::~BitmapLabel() = default;

BitmapLabel* BitmapLabel::create(const std::string& font, const std::string& text) {
    auto* label = make<BitmapLabel>();
    label->text = text;
    label->setFont(font);
    return label;
}

void BitmapLabel::setString(const std::string& value) {
    if (value == text) return;
    text = value;
    layOut();
}

// Replacing the font may free the old one, and `placed` still points to its frames. The layout
// must therefore be rebuilt before anything is drawn.
void BitmapLabel::setFont(const std::string& file) {
    font = findFont(file);
    layOut();
}

// Computes the position of each glyph and the content size. Both depend on the text and the font,
// so this must run after a change to either.
void BitmapLabel::layOut() {
    placed.clear();
    if (!font) {
        setContentSize({});
        return;
    }
    Size size;
    for (char32_t character : readUtf8(text)) {
        SpriteFrame* picture = font->glyph(character);
        if (!picture) {
            char code[16];
            std::snprintf(code, sizeof code, " U+%04X", static_cast<unsigned>(character));
            Faults::report("character", font->name + code, text);
            continue;
        }
        // The gap comes only between placed glyphs, so skipped characters leave no space. With
        // widths 10 and 12 and a gap of -2, the second glyph starts at 8 and the total width is
        // 20.
        const float x = placed.empty() ? 0 : size.width + font->gap;
        placed.push_back({picture, x});
        // The height is set together with the first glyph, so a text without any known character
        // has the size zero.
        size = {x + picture->getSize().width, font->lineHeight};
    }
    setContentSize(size);
}

void BitmapLabel::draw(Renderer& renderer, const DrawState& state) {
    if (placed.empty() || !font->texture) return;
    std::vector<Vertex> corners;
    for (const auto& [picture, x] : placed) {
        addQuad(corners, state.transform, {{x, 0}, picture->getSize()}, state.tint, picture->getArea());
    }
    renderer.quads(corners, {.texture = font->texture, .blend = {}, .program = getShader()});
}

}  // namespace engine
