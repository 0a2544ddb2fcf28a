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

struct BitmapFont {
    std::string name;
    float height = 0, gap = 0;  // of a line; between two characters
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
    font->height = top.number("height");
    font->gap = top.number("gap");
    std::string picture = top.text("picture");
    std::string path = Files::fullPath(file);
    const std::string inSameFolder = path.substr(0, path.rfind('/') + 1) + picture;
    const bool isInSameFolder = !picture.empty() && Files::exists(inSameFolder);
    const RefPtr<SpriteFrame> sheet = findPicture(isInSameFolder ? inSameFolder : picture);

    JsonPart glyphs = top.part("glyphs");
    for (const auto& name : glyphs.names()) {
        auto box = glyphs.numbers(name, 4, 4);
        std::u32string character = readUtf8(name);
        if (character.size() != 1) glyphs.reportInvalid(name);
        if (box.empty() || character.size() != 1) continue;
        Rect part(box[0], box[1], box[2], box[3]);
        if (sheet) part.origin += sheet->getPart().origin;
        font->glyphs[character[0]] =
            owned(new SpriteFrame(name, sheet ? sheet->getTexture() : nullptr, part));
    }
    return font;
}

// Labels with the same font share it. It is freed when the last of them is deleted.
std::shared_ptr<const BitmapFont> findFont(const std::string& file) {
    static auto* fonts = new std::unordered_map<std::string, std::weak_ptr<const BitmapFont>>;
    auto& known = (*fonts)[file];
    auto font = known.lock();
    if (!font) known = font = readFont(file);
    return font;
}

}  // namespace

BitmapLabel::BitmapLabel() {
    setAnchorPoint({0.5f, 0.5f});
    handDownTint(true);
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
    measureText();
}

void BitmapLabel::setFont(const std::string& file) {
    font = findFont(file);
    measureText();
}

void BitmapLabel::measureText() {
    Size size;
    if (font) {
        for (char32_t character : readUtf8(text)) {
            if (SpriteFrame* glyph = font->glyph(character)) {
                size.width += glyph->getSize().width + (size.width > 0 ? font->gap : 0);
                size.height = font->height;
            } else {
                char code[16];
                std::snprintf(code, sizeof code, " U+%04X", static_cast<unsigned>(character));
                Faults::report("character", font->name + code, text);
            }
        }
    }
    setContentSize(size);
}

void BitmapLabel::draw(Renderer& renderer, const DrawState& state) {
    if (!font) return;
    std::vector<Vertex> corners;
    Texture* texture = nullptr;
    float x = 0;
    for (char32_t character : readUtf8(text)) {
        SpriteFrame* glyph = font->glyph(character);
        if (!glyph) continue;
        texture = glyph->getTexture();
        addQuad(corners, state.transform, {{x, 0}, glyph->getSize()}, state.tint, glyph->getUpperLeft(),
                glyph->getLowerRight());
        x += glyph->getSize().width + font->gap;
    }
    if (texture) renderer.quads(corners, {texture, {}, getShader()});
}

}  // namespace engine
