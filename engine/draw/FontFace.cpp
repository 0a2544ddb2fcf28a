#include "engine/draw/FontFace.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H
#include FT_STROKER_H
#include FT_GLYPH_H
#include <fribidi.h>
#include <hb.h>

#include <algorithm>
#include <cmath>
#include <unordered_map>
#include <unordered_set>

#include "engine/base/Faults.h"
#include "engine/draw/ColourPicture.h"
#include "engine/io/Files.h"
#include "engine/render/Texture.h"

namespace engine {
namespace {

constexpr const char* defaultFont = "msyh.ttf";
// Searched in this order for characters that a font does not contain.
constexpr const char* fallbackFonts[] = {"letters.ttf", "fallback.ttf", "signs.ttf", "emoji.ttf",
                                         "pictures.ttf"};
// Words in alphabets such as Latin or Greek should not mix fonts. All of these alphabets are below this
// character; symbols and East Asian characters are above.
constexpr char32_t endOfAlphabets = 0x2000;

// The value of `Files::getChanges` when the fallback fonts were last searched. -1: they have to be searched.
int fallbacksSearchedAt = -1;

FT_Library library() {
    static FT_Library shared = [] {
        FT_Library made = nullptr;
        FT_Init_FreeType(&made);
        return made;
    }();
    return shared;
}

std::unordered_map<std::string, std::unique_ptr<FontFace>>& faces() {
    static auto* byName = new std::unordered_map<std::string, std::unique_ptr<FontFace>>;
    return *byName;
}

// The shared textures with the pictures of all glyphs, called pages. They are filled row by row. When the
// last page is full, the atlas starts again with an empty one.
class GlyphAtlas {
public:
    static constexpr int edge = 1024;  // pixels
    static constexpr int maxPages = 6;
    // Each page has a white spot in its upper left corner (see `whiteSpot`).
    static constexpr int whiteSpotEdge = 4;  // pixels

    static GlyphAtlas& shared() {
        static auto* atlas = new GlyphAtlas;
        return *atlas;
    }

    // Finds room for a picture of this size. There is an empty pixel between neighbouring pictures.
    GlyphPicture reserve(int width, int height) {
        if (pages.empty() || !fits(width, height)) addPage();
        if (needsNewRow(width)) {
            nextX = 1;
            nextY += rowHeight + 1;
            rowHeight = 0;
        }
        GlyphPicture result;
        result.texture = pages.back();
        result.part = Rect(float(nextX), float(nextY), float(width), float(height));
        nextX += width + 1;
        rowHeight = std::max(rowHeight, height);
        return result;
    }

    // Labels keep the old pages alive until they draw their letters again.
    void clear() {
        pages.clear();
        ++generation;
    }

    int generation = 0;

private:
    bool needsNewRow(int width) const { return nextX + width + 1 > edge; }
    bool fits(int width, int height) const {
        const int top = needsNewRow(width) ? nextY + rowHeight + 1 : nextY;
        return top + height + 1 <= edge;
    }

    void addPage() {
        if (pages.size() == maxPages) clear();
        // Two bytes per pixel: brightness and alpha. Everything is white, but only the white spot is opaque.
        std::vector<uint8_t> pixels(size_t(edge) * edge * 2, 255);
        for (size_t i = 1; i < pixels.size(); i += 2) pixels[i] = 0;
        for (size_t y = 0; y < whiteSpotEdge; ++y) {
            for (size_t x = 0; x < whiteSpotEdge; ++x) pixels[(y * edge + x) * 2 + 1] = 255;
        }
        pages.emplace_back(Texture::createGrey(edge, edge, std::move(pixels)));
        nextX = whiteSpotEdge + 1;
        nextY = 1;
        rowHeight = whiteSpotEdge;
    }

    std::vector<RefPtr<Texture>> pages;
    int nextX = 0, nextY = 0, rowHeight = 0;  // on the last page
};

struct GlyphKey {
    uint32_t glyph;
    GlyphLook look;
    bool operator==(const GlyphKey&) const = default;
};

struct GlyphHash {
    size_t operator()(const GlyphKey& key) const {
        const GlyphLook& look = key.look;
        auto whole = [](float pixels) { return static_cast<size_t>(pixels * 64); };
        const int flags = look.isItalic << 3 | look.isBold << 2 | look.shiftInQuarters;
        size_t hash = key.glyph;
        for (size_t more : {whole(look.emSize), whole(look.outline), static_cast<size_t>(flags)}) {
            hash = hash * 1000003 ^ more;
        }
        return hash;
    }
};

bool isWithin(char32_t c, char32_t first, char32_t last) {
    return c >= first && c <= last;
}

// Characters without a picture, which only affect how other characters are displayed.
bool isInvisibleSign(char32_t c) {
    return isWithin(c, 0x200b, 0x200f) || isWithin(c, 0x202a, 0x202e) || isWithin(c, 0x2060, 0x2069) ||
           isWithin(c, 0xfe00, 0xfe0f) || c == 0xfeff;
}

bool isOfRightToLeftScript(char32_t c) {
    return isWithin(c, 0x590, 0x8ff) || isWithin(c, 0xfb1d, 0xfdff) || isWithin(c, 0xfe70, 0xfefc) ||
           isWithin(c, 0x10800, 0x10fff) || isWithin(c, 0x1e800, 0x1efff);
}

// Returns the bidi level of each character (see `ShapedGlyph`). The result is empty if the whole text is read
// from left to right.
std::vector<int8_t> findBidiLevels(std::u32string_view text) {
    if (std::ranges::none_of(text, isOfRightToLeftScript)) return {};
    const auto length = static_cast<FriBidiStrIndex>(text.size());
    std::vector<FriBidiCharType> types(text.size());
    std::vector<FriBidiBracketType> brackets(text.size());
    std::vector<FriBidiLevel> levels(text.size());
    const auto* characters = reinterpret_cast<const FriBidiChar*>(text.data());
    fribidi_get_bidi_types(characters, length, types.data());
    fribidi_get_bracket_types(characters, length, types.data(), brackets.data());
    FriBidiParType base = FRIBIDI_PAR_ON;
    if (!fribidi_get_par_embedding_levels_ex(types.data(), brackets.data(), length, &base, levels.data()))
        return {};
    return {levels.begin(), levels.end()};
}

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

// The opacity of each pixel of a glyph, and where the glyph is relative to the pen.
struct GlyphBitmap {
    const uint8_t* opacities;
    int bytesPerRow, width, height, left, top;
};

// Copies the glyph to a shared texture.
GlyphPicture addToAtlas(const GlyphBitmap& glyph) {
    constexpr int longest = GlyphAtlas::edge - 8;
    const bool fits = glyph.width < longest && glyph.height < longest;
    if (glyph.width <= 0 || glyph.height <= 0 || !fits) return {};
    const size_t width = size_t(glyph.width), height = size_t(glyph.height);
    std::vector<uint8_t> pixels(width * height * 2, 255);
    for (size_t y = 0; y < height; ++y) {
        const uint8_t* row = glyph.opacities + std::ptrdiff_t(y) * glyph.bytesPerRow;
        for (size_t x = 0; x < width; ++x) pixels[(y * width + x) * 2 + 1] = row[x];
    }
    GlyphPicture picture = GlyphAtlas::shared().reserve(glyph.width, glyph.height);
    picture.left = glyph.left;
    picture.top = glyph.top;
    picture.texture->write(int(picture.part.getMinX()), int(picture.part.getMinY()), glyph.width,
                           glyph.height, pixels.data());
    return picture;
}

// Draws a glyph of an emoji font, which contains coloured pictures of a single size. They have no outlines.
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
    return addToAtlas({.opacities = lines.data(),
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
    int generation = 0;

    ~Handles() {
        hb_buffer_destroy(buffer);
        hb_font_destroy(shaper);
        if (face) FT_Done_Face(face);
    }
};

FontFace::FontFace() : handles(std::make_unique<Handles>()) {}
FontFace::~FontFace() = default;

FontFace* FontFace::load(const std::string& name) {
    const auto known = faces().find(name);
    if (known != faces().end()) return known->second.get();
    const std::string file = Files::exists(name) ? name : "fonts/" + name;
    if (!Files::exists(file)) return nullptr;

    std::unique_ptr<FontFace> made(new FontFace);
    Handles& h = *made->handles;
    h.bytes = Files::read(file);
    auto* data = reinterpret_cast<const FT_Byte*>(h.bytes.data());
    if (FT_New_Memory_Face(library(), data, static_cast<FT_Long>(h.bytes.size()), 0, &h.face) ||
        (!FT_IS_SCALABLE(h.face) && !FT_HAS_COLOR(h.face))) {
        Faults::report("font", name, "broken");
        return faces()[name].get();  // null, and remembered as such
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
    return (faces()[name] = std::move(made)).get();
}

FontFace* FontFace::find(const std::string& name) {
    // Names of missing fonts are remembered, so that no file is searched again.
    static auto* missingFonts = new std::unordered_set<std::string>;
    const bool isMissing = missingFonts->contains(name);
    if (FontFace* face = isMissing ? nullptr : load(name)) return face;
    if (FontFace* face = load(defaultFont)) {
        missingFonts->insert(name);
        return face;
    }
    Faults::report("font", defaultFont);
    return fallbacks().empty() ? nullptr : fallbacks().front();
}

void FontFace::forgetAll() {
    faces().clear();
    fallbacksSearchedAt = -1;
}

const std::vector<FontFace*>& FontFace::fallbacks() {
    static auto* found = new std::vector<FontFace*>;
    if (fallbacksSearchedAt == Files::getChanges()) return *found;
    fallbacksSearchedAt = Files::getChanges();
    found->clear();
    for (const char* name : fallbackFonts) {
        if (FontFace* face = load(name)) found->push_back(face);
    }
    return *found;
}

bool FontFace::contains(char32_t character) const {
    return FT_Get_Char_Index(handles->face, character) != 0;
}

bool FontFace::containsAll(std::u32string_view text) const {
    return std::ranges::all_of(text, [this](char32_t c) { return contains(c) || isInvisibleSign(c); });
}

FontFace* FontFace::findFaceFor(std::u32string_view word) {
    if (containsAll(word)) return this;
    for (FontFace* face : fallbacks()) {
        if (face->containsAll(word)) return face;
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
    // Each step consumes a word, or one other character and the invisible characters after it.
    for (size_t from = 0, to = 0; from < text.size(); from = to) {
        to = from + 1;
        if (isLetter(from)) {
            while (to < text.size() && isLetter(to) && levelAt(to) == levelAt(from)) ++to;
        } else {
            while (to < text.size() && isInvisibleSign(text[to])) ++to;
        }
        FontFace* face = findFaceFor(text.substr(from, to - from));
        const bool mixesAlphabets = !face && to > from + 1 && isLetter(from);
        if (mixesAlphabets) {
            to = from + 1;
            face = findFaceFor(text.substr(from, 1));
        }
        if (!face) face = this;
        if (face != runFace || levelAt(from) != levelAt(runStart)) finishRun(from);
        runFace = face;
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

const GlyphPicture& FontFace::picture(uint32_t index, const GlyphLook& look) {
    if (handles->generation != glyphGeneration()) {
        handles->pictures.clear();
        handles->generation = glyphGeneration();
    }
    auto [entry, isNew] = handles->pictures.try_emplace(GlyphKey{index, look});
    if (!isNew) return entry->second;

    FT_Face face = handles->face;
    if (!FT_IS_SCALABLE(face)) return entry->second = drawEmoji(face, index, look);
    FT_Set_Char_Size(face, 0, toFreeType(look.emSize), 72, 72);
    FT_Glyph glyph = nullptr;
    if (FT_Load_Glyph(face, index, FT_LOAD_NO_BITMAP | FT_LOAD_TARGET_LIGHT)) return entry->second;
    FT_Outline& outline = face->glyph->outline;
    if (look.isBold) FT_Outline_Embolden(&outline, toFreeType(look.emSize / 24));
    if (look.isItalic) {
        const FT_Matrix slant = {0x10000, 0x3600, 0, 0x10000};
        FT_Outline_Transform(&outline, &slant);
    }
    FT_Outline_Translate(&outline, look.shiftInQuarters * 16, 0);
    if (FT_Get_Glyph(face->glyph, &glyph)) return entry->second;
    if (look.outline > 0) glyph = addOutline(glyph, look.outline);
    if (!FT_Glyph_To_Bitmap(&glyph, FT_RENDER_MODE_NORMAL, nullptr, true)) {
        const auto* drawn = reinterpret_cast<FT_BitmapGlyph>(glyph);
        const FT_Bitmap& bitmap = drawn->bitmap;
        entry->second = addToAtlas({.opacities = bitmap.buffer,
                                    .bytesPerRow = bitmap.pitch,
                                    .width = static_cast<int>(bitmap.width),
                                    .height = static_cast<int>(bitmap.rows),
                                    .left = drawn->left,
                                    .top = drawn->top});
    }
    FT_Done_Glyph(glyph);
    return entry->second;
}

void forgetGlyphs() {
    GlyphAtlas::shared().clear();
}

int glyphGeneration() {
    return GlyphAtlas::shared().generation;
}

Vec2 whiteSpot() {
    return Vec2(1, 1) * (GlyphAtlas::whiteSpotEdge / 2.0f / GlyphAtlas::edge);
}

}  // namespace engine
