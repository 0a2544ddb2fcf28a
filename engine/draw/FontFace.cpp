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

int fallbacksKnownAt = -1;  // state of the files

constexpr const char* defaultFace = "msyh.ttf";
// Asked in this order for what a face lacks.
constexpr const char* fallbackFaces[] = {"letters.ttf", "fallback.ttf", "signs.ttf", "emoji.ttf",
                                         "pictures.ttf"};
// Below are the alphabets, whose words are taken whole from one face; above are signs and the East.
constexpr char32_t alphabetsEnd = 0x2000;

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

// Places glyphs in shared textures, row by row. When the last allowed one is full, all start anew.
class GlyphAtlas {
public:
    static constexpr int edge = 1024, most = 6, spot = 4;  // the white spot takes the first corner

    static GlyphAtlas& shared() {
        static auto* atlas = new GlyphAtlas;
        return *atlas;
    }

    // Room for a picture of this size with an empty border of a pixel.
    GlyphPicture place(int width, int height) {
        if (pages.empty() || !fits(width, height)) addPage();
        if (x + width + 1 > edge) {
            x = 1;
            y += row + 1;
            row = 0;
        }
        GlyphPicture result{pages.back(), Rect(float(x), float(y), float(width), float(height)), 0, 0};
        x += width + 1;
        row = std::max(row, height);
        return result;
    }

    // Who still shows letters keeps their pages until it draws them again.
    void startAnew() {
        pages.clear();
        ++generation;
    }

    int generation = 0;

private:
    bool fits(int width, int height) const {
        int top = x + width + 1 > edge ? y + row + 1 : y;
        return top + height + 1 <= edge;
    }

    void addPage() {
        if (pages.size() == most) startAnew();
        std::vector<uint8_t> pixels(size_t(edge) * edge * 2, 255);
        for (size_t i = 1; i < pixels.size(); i += 2) pixels[i] = 0;
        for (size_t i = 0; i < spot * spot; ++i) pixels[((i / spot) * edge + i % spot) * 2 + 1] = 255;
        pages.emplace_back(Texture::createGrey(edge, edge, std::move(pixels)));
        x = spot + 1;
        y = 1;
        row = spot;
    }

    std::vector<RefPtr<Texture>> pages;
    int x = 0, y = 0, row = 0;
};

struct GlyphKey {
    uint32_t glyph;
    GlyphLook look;
    bool operator==(const GlyphKey&) const = default;
};

struct GlyphHash {
    size_t operator()(const GlyphKey& key) const {
        auto part = [](float pixels) { return static_cast<size_t>(pixels * 64); };
        size_t hash = key.glyph;
        for (size_t more :
             {part(key.look.pixels), part(key.look.outline), size_t(key.look.style * 4 + key.look.shift)}) {
            hash = hash * 1000003 ^ more;
        }
        return hash;
    }
};

bool isWithin(char32_t c, char32_t first, char32_t last) {
    return c >= first && c <= last;
}

// Joins or changes the sign before it, and has no picture of its own.
bool isUnseen(char32_t c) {
    return isWithin(c, 0x200b, 0x200f) || isWithin(c, 0x202a, 0x202e) || isWithin(c, 0x2060, 0x2069) ||
           isWithin(c, 0xfe00, 0xfe0f) || c == 0xfeff;
}

bool isRightToLeft(char32_t c) {
    return isWithin(c, 0x590, 0x8ff) || isWithin(c, 0xfb1d, 0xfdff) || isWithin(c, 0xfe70, 0xfefc) ||
           isWithin(c, 0x10800, 0x10fff) || isWithin(c, 0x1e800, 0x1efff);
}

// How deep each character stands in texts of the other direction; odd ones are read from the right. Empty
// where everything is read from the left.
std::vector<int8_t> levelsOf(std::u32string_view text) {
    if (std::ranges::none_of(text, isRightToLeft)) return {};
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

FT_Pos fixed(float pixels) {
    return static_cast<FT_Pos>(std::lround(pixels * 64));
}

// The glyph grown on all sides, corners rounded.
FT_Glyph grown(FT_Glyph glyph, float pixels) {
    FT_Stroker stroker;
    if (FT_Stroker_New(library(), &stroker)) return glyph;
    FT_Stroker_Set(stroker, fixed(pixels), FT_STROKER_LINECAP_ROUND, FT_STROKER_LINEJOIN_ROUND, 0);
    FT_Glyph_StrokeBorder(&glyph, stroker, false, true);
    FT_Stroker_Done(stroker);
    return glyph;
}

// The picture on its shared page, from one byte of strength for each pixel.
GlyphPicture placeOnPage(const uint8_t* strengths, int pitch, int width, int height, int left, int top) {
    if (width <= 0 || height <= 0 || width >= GlyphAtlas::edge - 8 || height >= GlyphAtlas::edge - 8)
        return {};
    std::vector<uint8_t> pixels(size_t(width) * size_t(height) * 2, 255);
    for (int y = 0; y < height; ++y) {
        const uint8_t* row = strengths + std::ptrdiff_t(y) * pitch;
        for (int x = 0; x < width; ++x) pixels[(size_t(y) * size_t(width) + size_t(x)) * 2 + 1] = row[x];
    }
    GlyphPicture made = GlyphAtlas::shared().place(width, height);
    made.left = left;
    made.top = top;
    made.texture->write(int(made.part.getMinX()), int(made.part.getMinY()), width, height, pixels.data());
    return made;
}

// Of a face that holds pictures instead of outlines. They have one size, and no edge.
GlyphPicture pictureInLines(FT_Face face, uint32_t index, const GlyphLook& look) {
    if (look.outline > 0 || FT_Select_Size(face, 0) || FT_Load_Glyph(face, index, FT_LOAD_COLOR) ||
        face->glyph->bitmap.pixel_mode != FT_PIXEL_MODE_BGRA) {
        return {};
    }
    const FT_GlyphSlot slot = face->glyph;
    const float scale = look.pixels / face->size->metrics.y_ppem;
    auto scaled = [scale](auto length) { return static_cast<int>(std::lround(float(length) * scale)); };
    const int width = scaled(slot->bitmap.width), height = scaled(slot->bitmap.rows);
    if (width <= 0 || height <= 0) return {};
    return placeOnPage(
        drawnInLines({slot->bitmap.buffer, slot->bitmap.pitch, static_cast<int>(slot->bitmap.width),
                      static_cast<int>(slot->bitmap.rows)},
                     width, height)
            .data(),
        width, width, height, scaled(slot->bitmap_left), scaled(slot->bitmap_top));
}

}  // namespace

struct FontFace::Handles {
    std::string bytes;
    FT_Face face = nullptr;
    hb_font_t* shaper = nullptr;
    hb_buffer_t* buffer = nullptr;
    float em = 1;  // its units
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
    auto known = faces().find(name);
    if (known != faces().end()) return known->second.get();
    std::string file = Files::exists(name) ? name : "fonts/" + name;
    if (!Files::exists(file)) return nullptr;

    std::unique_ptr<FontFace> made(new FontFace);
    Handles& h = *made->handles;
    h.bytes = Files::read(file);
    auto* data = reinterpret_cast<const FT_Byte*>(h.bytes.data());
    if (FT_New_Memory_Face(library(), data, static_cast<FT_Long>(h.bytes.size()), 0, &h.face) ||
        (!FT_IS_SCALABLE(h.face) && !FT_HAS_COLOR(h.face))) {
        Faults::report("font", name, "broken");
        return faces()[name].get();
    }
    auto* blob = hb_blob_create(h.bytes.data(), static_cast<unsigned>(h.bytes.size()),
                                HB_MEMORY_MODE_READONLY, nullptr, nullptr);
    auto* face = hb_face_create(blob, 0);
    h.shaper = hb_font_create(face);
    h.buffer = hb_buffer_create();
    const float em = h.em = static_cast<float>(hb_face_get_upem(face));
    hb_face_destroy(face);
    hb_blob_destroy(blob);
    made->ascent = float(h.face->ascender) / em;
    made->descent = float(-h.face->descender) / em;
    return (faces()[name] = std::move(made)).get();
}

FontFace* FontFace::find(const std::string& name) {
    // Names that are no files, remembered while there is a default face to stand in.
    static auto* strangers = new std::unordered_set<std::string>;
    bool strange = strangers->contains(name);
    if (FontFace* face = strange ? nullptr : load(name)) return face;
    if (FontFace* face = load(defaultFace)) {
        if (!strange) strangers->insert(name);
        return face;
    }
    Faults::report("font", defaultFace);
    return fallbacks().empty() ? nullptr : fallbacks().front();
}

void FontFace::forget() {
    faces().clear();
    fallbacksKnownAt = -1;
}

const std::vector<FontFace*>& FontFace::fallbacks() {
    static auto* found = new std::vector<FontFace*>;
    if (fallbacksKnownAt == Files::getChanges()) return *found;
    fallbacksKnownAt = Files::getChanges();
    found->clear();
    for (const char* name : fallbackFaces) {
        if (FontFace* face = load(name)) found->push_back(face);
    }
    return *found;
}

bool FontFace::has(char32_t character) const {
    return FT_Get_Char_Index(handles->face, character) != 0;
}

bool FontFace::hasAll(std::u32string_view text) const {
    return std::ranges::all_of(text, [this](char32_t c) { return has(c) || isUnseen(c); });
}

FontFace* FontFace::faceFor(std::u32string_view word) {
    if (hasAll(word)) return this;
    for (FontFace* face : fallbacks()) {
        if (face->hasAll(word)) return face;
    }
    return nullptr;
}

std::vector<ShapedGlyph> FontFace::shape(std::u32string_view text) {
    std::vector<ShapedGlyph> glyphs;
    glyphs.reserve(text.size());
    const std::vector<int8_t> levels = levelsOf(text);
    auto levelAt = [&](size_t i) { return levels.empty() ? int8_t(0) : levels[i]; };

    // Neighbours of one face and one direction are shaped together.
    FontFace* face = nullptr;
    size_t begin = 0;
    auto finish = [&](size_t end) {
        if (face && end > begin) face->shapeRun(text.substr(begin, end - begin), levelAt(begin), glyphs);
        begin = end;
    };
    for (size_t from = 0, to = 0; from < text.size(); from = to) {
        to = from + 1;
        auto isLetter = [&](size_t i) { return text[i] != U' ' && text[i] < alphabetsEnd; };
        if (isLetter(from)) {
            while (to < text.size() && isLetter(to) && levelAt(to) == levelAt(from)) ++to;
        } else {
            while (to < text.size() && isUnseen(text[to])) ++to;
        }
        FontFace* next = faceFor(text.substr(from, to - from));
        if (!next && to > from + 1 && isLetter(from)) {  // letters of several alphabets
            to = from + 1;
            next = faceFor(text.substr(from, 1));
        }
        if (!next) next = this;
        if (next != face || levelAt(from) != levelAt(begin)) finish(from);
        face = next;
    }
    finish(text.size());
    return glyphs;
}

// The glyphs stand in the order of reading, whatever their direction.
void FontFace::shapeRun(std::u32string_view text, int8_t level, std::vector<ShapedGlyph>& out) {
    hb_buffer_t* buffer = handles->buffer;
    hb_buffer_reset(buffer);
    int length = static_cast<int>(text.size());
    hb_buffer_add_utf32(buffer, reinterpret_cast<const uint32_t*>(text.data()), length, 0, length);
    hb_buffer_set_direction(buffer, level % 2 ? HB_DIRECTION_RTL : HB_DIRECTION_LTR);
    hb_buffer_set_cluster_level(buffer, HB_BUFFER_CLUSTER_LEVEL_MONOTONE_CHARACTERS);
    hb_buffer_guess_segment_properties(buffer);
    // The game's faces demand an "œ" wherever "oe" stands, as in "heroes".
    const hb_feature_t apart = {HB_TAG('r', 'l', 'i', 'g'), 0, HB_FEATURE_GLOBAL_START,
                                HB_FEATURE_GLOBAL_END};
    hb_shape(handles->shaper, buffer, &apart, 1);
    if (level % 2) hb_buffer_reverse(buffer);

    unsigned count = 0;
    const auto* infos = hb_buffer_get_glyph_infos(buffer, &count);
    const auto* places = hb_buffer_get_glyph_positions(buffer, &count);
    const float em = handles->em;
    for (unsigned i = 0; i < count; ++i) {
        out.push_back({this, infos[i].codepoint, text[infos[i].cluster], float(places[i].x_advance) / em,
                       float(places[i].x_offset) / em, float(places[i].y_offset) / em, level});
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
    if (!FT_IS_SCALABLE(face)) return entry->second = pictureInLines(face, index, look);
    FT_Set_Char_Size(face, 0, fixed(look.pixels), 72, 72);
    FT_Glyph glyph = nullptr;
    if (FT_Load_Glyph(face, index, FT_LOAD_NO_BITMAP | FT_LOAD_TARGET_LIGHT)) return entry->second;
    FT_Outline& outline = face->glyph->outline;
    if (look.style & 2) FT_Outline_Embolden(&outline, fixed(look.pixels / 24));
    if (look.style & 1) {
        const FT_Matrix slant = {0x10000, 0x3600, 0, 0x10000};
        FT_Outline_Transform(&outline, &slant);
    }
    FT_Outline_Translate(&outline, look.shift * 16, 0);
    if (FT_Get_Glyph(face->glyph, &glyph)) return entry->second;
    if (look.outline > 0) glyph = grown(glyph, look.outline);
    if (!FT_Glyph_To_Bitmap(&glyph, FT_RENDER_MODE_NORMAL, nullptr, true)) {
        const auto* drawn = reinterpret_cast<FT_BitmapGlyph>(glyph);
        const FT_Bitmap& bitmap = drawn->bitmap;
        entry->second = placeOnPage(bitmap.buffer, bitmap.pitch, static_cast<int>(bitmap.width),
                                    static_cast<int>(bitmap.rows), drawn->left, drawn->top);
    }
    FT_Done_Glyph(glyph);
    return entry->second;
}

void forgetGlyphs() {
    GlyphAtlas::shared().startAnew();
}

int glyphGeneration() {
    return GlyphAtlas::shared().generation;
}

Vec2 whiteSpot() {
    return Vec2(1, 1) * (GlyphAtlas::spot / 2.0f / GlyphAtlas::edge);
}

}  // namespace engine
