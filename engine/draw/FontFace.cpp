#include "engine/draw/FontFace.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H
#include FT_STROKER_H
#include FT_GLYPH_H
#include <hb.h>

#include <algorithm>
#include <cmath>
#include <unordered_map>

#include "engine/base/Faults.h"
#include "engine/draw/CharacterRange.h"
#include "engine/draw/ColourPicture.h"
#include "engine/draw/Label.h"
#include "engine/draw/TextDirection.h"
#include "engine/io/Files.h"

namespace engine {
namespace {

// Searched in this order for characters that a font does not contain.
constexpr const char* fallbackFonts[] = {"letters.ttf", "fallback.ttf", "signs.ttf", "emoji.ttf",
                                         "pictures.ttf"};
// Words in alphabets such as Latin or Greek should not mix fonts. All of these alphabets are below this
// character; symbols and East Asian characters are above.
constexpr char32_t endOfAlphabets = 0x2000;

FT_Library library() {
    static FT_Library shared = [] {
        FT_Library made = nullptr;
        FT_Init_FreeType(&made);
        return made;
    }();
    return shared;
}

// All fonts by name. Missing and broken ones are null, so that they are not searched again until any file of
// the game changes.
std::unordered_map<std::string, std::unique_ptr<FontFace>>& faces() {
    static auto* byName = new std::unordered_map<std::string, std::unique_ptr<FontFace>>;
    static int fileChanges = Files::getChanges();
    if (fileChanges != Files::getChanges())
        std::erase_if(*byName, [](const auto& entry) { return !entry.second; });
    fileChanges = Files::getChanges();
    return *byName;
}

struct GlyphKey {
    uint32_t glyph;
    GlyphLook look;
    bool operator==(const GlyphKey&) const = default;
};

struct GlyphHash {
    size_t operator()(const GlyphKey& key) const {
        const GlyphLook& look = key.look;
        size_t hash = key.glyph;
        for (float number : {look.emSize, look.outline, float(look.isItalic), float(look.isBold),
                             float(look.shiftInQuarters)}) {
            hash = hash * 1000003 ^ static_cast<size_t>(number * 64);
        }
        return hash;
    }
};

// Characters without a picture. They only affect how other characters are displayed, so a font does not have
// to contain them.
constexpr CharacterRange invisibleSigns[] = {
    {0x200b, 0x200f},  // spaces without a width, joiners, marks for the direction
    {0x202a, 0x202e},  // the start and end of text in another direction
    {0x2060, 0x2069},  // the same, and invisible mathematical signs
    {0xfe00, 0xfe0f},  // choose between a plain sign and an emoji
    {0xfeff, 0xfeff},  // the byte order mark
};

bool isInvisibleSign(char32_t character) {
    return isInAnyOf(invisibleSigns, character);
}

// --- Drawing glyphs

// FreeType measures in 1/64 of a pixel.
FT_Pos toFreeType(float pixels) {
    return static_cast<FT_Pos>(std::lround(pixels * 64));
}

// Makes the glyph larger by this width on all sides, with rounded corners.
FT_Glyph addOutline(FT_Glyph glyph, float pixels) {
    FT_Stroker stroker;
    if (FT_Stroker_New(library(), &stroker)) return glyph;
    FT_Stroker_Set(stroker, toFreeType(pixels), FT_STROKER_LINECAP_ROUND, FT_STROKER_LINEJOIN_ROUND, 0);
    FT_Glyph_StrokeBorder(&glyph, stroker, false, true);
    FT_Stroker_Done(stroker);
    return glyph;
}

GlyphPicture drawLetter(FT_Face face, uint32_t index, const GlyphLook& look) {
    FT_Set_Char_Size(face, 0, toFreeType(look.emSize), 72, 72);
    if (FT_Load_Glyph(face, index, FT_LOAD_NO_BITMAP | FT_LOAD_TARGET_LIGHT)) return {};
    FT_Outline& outline = face->glyph->outline;
    if (look.isBold) FT_Outline_Embolden(&outline, toFreeType(look.emSize / 24));
    if (look.isItalic) {
        const FT_Matrix slant = {0x10000, 0x3600, 0, 0x10000};  // about 12 degrees
        FT_Outline_Transform(&outline, &slant);
    }
    FT_Outline_Translate(&outline, toFreeType(float(look.shiftInQuarters) / 4), 0);
    FT_Glyph glyph = nullptr;
    if (FT_Get_Glyph(face->glyph, &glyph)) return {};
    if (look.outline > 0) glyph = addOutline(glyph, look.outline);
    GlyphPicture picture;
    if (!FT_Glyph_To_Bitmap(&glyph, FT_RENDER_MODE_NORMAL, nullptr, true)) {
        const auto* drawn = reinterpret_cast<FT_BitmapGlyph>(glyph);
        picture = GlyphAtlas::shared().add({.opacities = drawn->bitmap.buffer,
                                            .bytesPerRow = drawn->bitmap.pitch,
                                            .width = static_cast<int>(drawn->bitmap.width),
                                            .height = static_cast<int>(drawn->bitmap.rows),
                                            .left = drawn->left,
                                            .top = drawn->top});
    }
    FT_Done_Glyph(glyph);
    return picture;
}

// Draws a glyph of an emoji font, which contains coloured pictures of a single size. Emoji are shown as line
// drawings, so that they can have the colour of the text. They have no outlines.
GlyphPicture drawEmoji(FT_Face face, uint32_t index, const GlyphLook& look) {
    if (look.outline > 0 || FT_Select_Size(face, 0) || FT_Load_Glyph(face, index, FT_LOAD_COLOR) ||
        face->glyph->bitmap.pixel_mode != FT_PIXEL_MODE_BGRA) {
        return {};
    }
    const FT_GlyphSlot slot = face->glyph;
    const float scale = look.emSize / face->size->metrics.y_ppem;
    auto scaled = [scale](auto length) { return static_cast<int>(std::lround(float(length) * scale)); };
    const int width = scaled(slot->bitmap.width), height = scaled(slot->bitmap.rows);
    if (width <= 0 || height <= 0) return {};
    const ColourPicture picture{.bytes = slot->bitmap.buffer,
                                .bytesPerRow = slot->bitmap.pitch,
                                .width = static_cast<int>(slot->bitmap.width),
                                .height = static_cast<int>(slot->bitmap.rows)};
    const std::vector<uint8_t> lines = drawnInLines(picture, width, height);
    return GlyphAtlas::shared().add({.opacities = lines.data(),
                                     .bytesPerRow = width,
                                     .width = width,
                                     .height = height,
                                     .left = scaled(slot->bitmap_left),
                                     .top = scaled(slot->bitmap_top)});
}

}  // namespace

struct FontFace::Handles {
    std::string bytes;
    FT_Face face = nullptr;
    hb_font_t* shaper = nullptr;
    hb_buffer_t* buffer = nullptr;
    float unitsPerEm = 1;
    std::unordered_map<GlyphKey, GlyphPicture, GlyphHash> pictures;
    int atlasGeneration = 0;  // when the pictures were drawn

    ~Handles() {
        hb_buffer_destroy(buffer);
        hb_font_destroy(shaper);
        if (face) FT_Done_Face(face);
    }
};

FontFace::FontFace() : handles(std::make_unique<Handles>()) {}
FontFace::~FontFace() = default;

std::unique_ptr<FontFace> FontFace::read(const std::string& name) {
    const std::string file = Files::exists(name) ? name : "fonts/" + name;
    if (!Files::exists(file)) return nullptr;

    std::unique_ptr<FontFace> made(new FontFace);
    Handles& h = *made->handles;
    h.bytes = Files::read(file);
    auto* data = reinterpret_cast<const FT_Byte*>(h.bytes.data());
    if (FT_New_Memory_Face(library(), data, static_cast<FT_Long>(h.bytes.size()), 0, &h.face) ||
        (!FT_IS_SCALABLE(h.face) && !FT_HAS_COLOR(h.face))) {
        Faults::report("font", name, "broken");
        return nullptr;
    }
    auto* blob = hb_blob_create(h.bytes.data(), static_cast<unsigned>(h.bytes.size()),
                                HB_MEMORY_MODE_READONLY, nullptr, nullptr);
    auto* face = hb_face_create(blob, 0);
    h.shaper = hb_font_create(face);
    h.buffer = hb_buffer_create();
    h.unitsPerEm = static_cast<float>(hb_face_get_upem(face));
    hb_face_destroy(face);
    hb_blob_destroy(blob);
    made->ascent = float(h.face->ascender) / h.unitsPerEm;
    made->descent = float(-h.face->descender) / h.unitsPerEm;
    return made;
}

FontFace* FontFace::load(const std::string& name) {
    auto [entry, isNew] = faces().try_emplace(name);
    if (isNew) entry->second = read(name);
    return entry->second.get();
}

FontFace* FontFace::find(const std::string& name) {
    if (FontFace* face = load(name)) return face;
    if (FontFace* face = load(Label::defaultFont)) return face;
    Faults::report("font", Label::defaultFont);
    for (const char* fallback : fallbackFonts) {
        if (FontFace* face = load(fallback)) return face;
    }
    return nullptr;
}

void FontFace::forgetAll() {
    faces().clear();
}

bool FontFace::contains(char32_t character) const {
    return FT_Get_Char_Index(handles->face, character) != 0;
}

bool FontFace::containsAll(std::u32string_view text) const {
    return std::ranges::all_of(text, [this](char32_t c) { return contains(c) || isInvisibleSign(c); });
}

FontFace* FontFace::findFaceFor(std::u32string_view word) {
    if (containsAll(word)) return this;
    for (const char* fallback : fallbackFonts) {
        FontFace* face = load(fallback);
        if (face && face->containsAll(word)) return face;
    }
    return nullptr;
}

std::vector<ShapedGlyph> FontFace::shape(std::u32string_view text) {
    std::vector<ShapedGlyph> glyphs;
    glyphs.reserve(text.size());
    const std::vector<int8_t> levels = findBidiLevels(text);
    auto levelAt = [&](size_t i) { return levels.empty() ? int8_t(0) : levels[i]; };
    auto isLetter = [&](size_t i) { return text[i] != U' ' && text[i] < endOfAlphabets; };

    // A run is a part of the text with the same font and the same direction. It is shaped as a whole.
    FontFace* runFace = nullptr;
    size_t runStart = 0;
    auto finishRun = [&](size_t end) {
        if (runFace && end > runStart)
            runFace->shapeRun(text.substr(runStart, end - runStart), levelAt(runStart), glyphs);
        runStart = end;
    };
    // A part is a word, or one other character and the invisible signs after it. It should use a single font.
    auto endOfPart = [&](size_t start) {
        size_t end = start + 1;
        if (isLetter(start)) {
            while (end < text.size() && isLetter(end) && levelAt(end) == levelAt(start)) ++end;
        } else {
            while (end < text.size() && isInvisibleSign(text[end])) ++end;
        }
        return end;
    };
    for (size_t start = 0; start < text.size();) {
        size_t end = endOfPart(start);
        FontFace* face = findFaceFor(text.substr(start, end - start));
        const bool mixesAlphabets = !face && isLetter(start) && end > start + 1;
        if (mixesAlphabets) {  // no font contains the whole word, so find one for each letter
            end = start + 1;
            face = findFaceFor(text.substr(start, 1));
        }
        if (!face) face = this;
        if (face != runFace || levelAt(start) != levelAt(runStart)) finishRun(start);
        runFace = face;
        start = end;
    }
    finishRun(text.size());
    return glyphs;
}

// Adds the glyphs in reading order, whatever their direction is.
void FontFace::shapeRun(std::u32string_view text, int8_t bidiLevel, std::vector<ShapedGlyph>& out) {
    const bool isRightToLeft = bidiLevel % 2 != 0;
    hb_buffer_t* buffer = handles->buffer;
    hb_buffer_reset(buffer);
    const int length = static_cast<int>(text.size());
    hb_buffer_add_utf32(buffer, reinterpret_cast<const uint32_t*>(text.data()), length, 0, length);
    hb_buffer_set_direction(buffer, isRightToLeft ? HB_DIRECTION_RTL : HB_DIRECTION_LTR);
    hb_buffer_set_cluster_level(buffer, HB_BUFFER_CLUSTER_LEVEL_MONOTONE_CHARACTERS);
    hb_buffer_guess_segment_properties(buffer);
    // Without this, the game's fonts would turn every "oe" into "œ", for example in "heroes".
    const hb_feature_t noRequiredLigatures = {HB_TAG('r', 'l', 'i', 'g'), 0, HB_FEATURE_GLOBAL_START,
                                              HB_FEATURE_GLOBAL_END};
    hb_shape(handles->shaper, buffer, &noRequiredLigatures, 1);
    if (isRightToLeft) hb_buffer_reverse(buffer);

    unsigned count = 0;
    const auto* infos = hb_buffer_get_glyph_infos(buffer, &count);
    const auto* positions = hb_buffer_get_glyph_positions(buffer, &count);
    const float em = handles->unitsPerEm;
    for (unsigned i = 0; i < count; ++i) {
        out.push_back({.face = this,
                       .glyph = infos[i].codepoint,
                       .character = text[infos[i].cluster],
                       .advance = float(positions[i].x_advance) / em,
                       .x = float(positions[i].x_offset) / em,
                       .y = float(positions[i].y_offset) / em,
                       .bidiLevel = bidiLevel});
    }
}

const GlyphPicture& FontFace::picture(uint32_t glyph, const GlyphLook& look) {
    const int generation = GlyphAtlas::shared().getGeneration();
    if (handles->atlasGeneration != generation) {
        handles->pictures.clear();
        handles->atlasGeneration = generation;
    }
    auto [entry, isNew] = handles->pictures.try_emplace(GlyphKey{glyph, look});
    if (isNew) {
        FT_Face face = handles->face;
        entry->second = FT_IS_SCALABLE(face) ? drawLetter(face, glyph, look) : drawEmoji(face, glyph, look);
    }
    return entry->second;
}

}  // namespace engine
