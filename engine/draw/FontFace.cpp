// Loads fonts, and turns texts into glyphs. Characters that a font does not contain are taken from other
// fonts. Glyphs are drawn by GlyphDrawing.cpp when they are first needed.
#include "engine/draw/FontFace.h"

#include <hb.h>

#include <algorithm>
#include <cmath>
#include <unordered_map>

#include "engine/base/Faults.h"
#include "engine/draw/CharacterRange.h"
#include "engine/draw/GlyphDrawing.h"
#include "engine/draw/Label.h"
#include "engine/draw/TextDirection.h"
#include "engine/io/Files.h"

namespace engine {
namespace {

// Searched in this order for characters that a font does not contain.
constexpr const char* fallbackFonts[] = {"letters.ttf", "fallback.ttf", "signs.ttf", "emoji.ttf",
                                         "pictures.ttf"};
// Latin, Greek and similar alphabets are below this character, with their digits and punctuation. Symbols and
// East Asian characters are above. A word in these alphabets should not mix fonts.
constexpr char32_t endOfAlphabets = 0x2000;

// All fonts by name. Missing and broken ones are stored as null, so that the game does not look for them
// again until one of its files changes.
std::unordered_map<std::string, std::unique_ptr<FontFace>>& faces() {
    // Never deleted, so that it outlives all static objects
    static auto* byName = new std::unordered_map<std::string, std::unique_ptr<FontFace>>;
    return *byName;
}

void forgetMissingFontsIfFilesChanged() {
    static int knownChanges = Files::getChanges();
    const int changes = Files::getChanges();
    if (changes == knownChanges) return;
    knownChanges = changes;
    std::erase_if(faces(), [](const auto& entry) { return !entry.second; });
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

// Invisible characters that only affect how other characters are displayed, so a font does not have to
// contain them.
constexpr CharacterRange invisibleSigns[] = {
    {0x200b, 0x200f},  // zero-width spaces, joiners and direction marks
    {0x202a, 0x202e},  // the start and end of text in another direction
    {0x2060, 0x2069},  // more joiners and direction marks, and invisible mathematical signs
    {0xfe00, 0xfe0f},  // variation selectors: show the previous character as plain text or as an emoji
    {0xfeff, 0xfeff},  // the byte order mark
};

bool isInvisibleSign(char32_t character) {
    return isInAnyOf(invisibleSigns, character);
}

// Divides a text into the smallest parts that should be drawn in a single font: words, and single characters
// that do not belong to words.
class WordSplitter {
public:
    explicit WordSplitter(std::u32string_view text) : text(text), levels(findBidiLevels(text)) {}

    // See `findBidiLevels`, whose result is empty if the whole text is read from left to right.
    int8_t bidiLevelAt(size_t i) const { return levels.empty() ? int8_t(0) : levels[i]; }
    bool isInWord(size_t i) const { return text[i] != U' ' && text[i] < endOfAlphabets; }
    size_t findEnd(size_t start) const {
        size_t end = start + 1;
        if (isInWord(start)) {
            while (end < text.size() && isInWord(end) && bidiLevelAt(end) == bidiLevelAt(start)) ++end;
        } else {
            while (end < text.size() && isInvisibleSign(text[end])) ++end;
        }
        return end;
    }

private:
    std::u32string_view text;
    std::vector<int8_t> levels;
};

}  // namespace

struct FontFace::Internals {
    std::string bytes;  // the font file, from which FreeType and HarfBuzz keep reading
    FT_Face drawer = nullptr;
    hb_font_t* shaper = nullptr;
    hb_buffer_t* buffer = nullptr;
    float unitsPerEm = 1;
    std::unordered_map<GlyphKey, GlyphPicture, GlyphHash> pictures;
    int atlasGeneration = 0;  // of the `GlyphAtlas`, when the pictures were drawn

    ~Internals() {
        hb_buffer_destroy(buffer);
        hb_font_destroy(shaper);
        if (drawer) FT_Done_Face(drawer);
    }
};

FontFace::FontFace() : internals(std::make_unique<Internals>()) {}
FontFace::~FontFace() = default;

std::unique_ptr<FontFace> FontFace::load(const std::string& name) {
    const std::string file = Files::exists(name) ? name : "fonts/" + name;
    if (!Files::exists(file)) return nullptr;

    std::unique_ptr<FontFace> made(new FontFace);
    Internals& font = *made->internals;
    font.bytes = Files::read(file);
    auto* data = reinterpret_cast<const FT_Byte*>(font.bytes.data());
    const auto length = static_cast<FT_Long>(font.bytes.size());
    const bool isLoaded = FT_New_Memory_Face(freeType(), data, length, 0, &font.drawer) == 0;
    const bool isUsable = isLoaded && (FT_IS_SCALABLE(font.drawer) || FT_HAS_COLOR(font.drawer));
    if (!isUsable) {
        Faults::report("font", name, "broken");
        return nullptr;
    }
    auto* blob = hb_blob_create(font.bytes.data(), static_cast<unsigned>(font.bytes.size()),
                                HB_MEMORY_MODE_READONLY, nullptr, nullptr);
    auto* shaperFace = hb_face_create(blob, 0);
    font.shaper = hb_font_create(shaperFace);
    font.buffer = hb_buffer_create();
    font.unitsPerEm = static_cast<float>(hb_face_get_upem(shaperFace));
    hb_face_destroy(shaperFace);
    hb_blob_destroy(blob);
    made->ascent = float(font.drawer->ascender) / font.unitsPerEm;
    made->descent = float(-font.drawer->descender) / font.unitsPerEm;
    return made;
}

// --- Finding fonts

FontFace* FontFace::loadOnce(const std::string& name) {
    forgetMissingFontsIfFilesChanged();
    auto [entry, isNew] = faces().try_emplace(name);
    if (isNew) entry->second = load(name);
    return entry->second.get();
}

FontFace* FontFace::find(const std::string& name) {
    if (FontFace* face = loadOnce(name)) return face;
    if (FontFace* face = loadOnce(Label::defaultFont)) return face;
    Faults::report("font", Label::defaultFont);
    for (const char* fallback : fallbackFonts) {
        if (FontFace* face = loadOnce(fallback)) return face;
    }
    return nullptr;
}

void FontFace::forgetAll() {
    faces().clear();  // labels have plain pointers to the fonts, so no label may exist now
}

bool FontFace::contains(char32_t character) const {
    return FT_Get_Char_Index(internals->drawer, character) != 0;
}

bool FontFace::containsAll(std::u32string_view text) const {
    return std::ranges::all_of(text, [this](char32_t c) { return contains(c) || isInvisibleSign(c); });
}

FontFace* FontFace::findFaceFor(std::u32string_view word) {
    if (containsAll(word)) return this;
    for (const char* fallback : fallbackFonts) {
        FontFace* face = loadOnce(fallback);
        if (face && face->containsAll(word)) return face;
    }
    return nullptr;
}

// --- Turning texts into glyphs

std::vector<ShapedGlyph> FontFace::shape(std::u32string_view text) {
    std::vector<ShapedGlyph> glyphs;
    glyphs.reserve(text.size());
    for (const Run& run : splitIntoRuns(text)) {
        run.face->shapeRun(text.substr(run.start, run.end - run.start), run.bidiLevel, glyphs);
    }
    return glyphs;
}

// Divides the text by font and direction. A word should be drawn in a single font. If no font contains all of
// its letters, a font is chosen for the first letter alone, and the rest is treated as a new word.
std::vector<FontFace::Run> FontFace::splitIntoRuns(std::u32string_view text) {
    const WordSplitter words(text);
    std::vector<Run> runs;
    for (size_t start = 0, end = 0; start < text.size(); start = end) {
        end = words.findEnd(start);
        FontFace* face = findFaceFor(text.substr(start, end - start));
        const bool hasSeveralLetters = words.isInWord(start) && end > start + 1;
        if (!face && hasSeveralLetters) {
            end = start + 1;
            face = findFaceFor(text.substr(start, 1));
        }
        if (!face) face = this;  // shows a placeholder for the missing character
        const int8_t bidiLevel = words.bidiLevelAt(start);
        const bool continuesRun =
            !runs.empty() && runs.back().face == face && runs.back().bidiLevel == bidiLevel;
        if (continuesRun) {
            runs.back().end = end;
        } else {
            runs.push_back({.face = face, .start = start, .end = end, .bidiLevel = bidiLevel});
        }
    }
    return runs;
}

// Adds the glyphs in reading order, whatever their direction is. `TextLayout` wraps the lines in this order
// and arranges them for display afterwards.
void FontFace::shapeRun(std::u32string_view text, int8_t bidiLevel, std::vector<ShapedGlyph>& out) {
    const bool isRightToLeft = bidiLevel % 2 != 0;
    hb_buffer_t* buffer = internals->buffer;
    hb_buffer_reset(buffer);
    const int length = static_cast<int>(text.size());
    hb_buffer_add_utf32(buffer, reinterpret_cast<const uint32_t*>(text.data()), length, 0, length);
    hb_buffer_set_direction(buffer, isRightToLeft ? HB_DIRECTION_RTL : HB_DIRECTION_LTR);
    // With this setting, each glyph knows its character.
    hb_buffer_set_cluster_level(buffer, HB_BUFFER_CLUSTER_LEVEL_MONOTONE_CHARACTERS);
    hb_buffer_guess_segment_properties(buffer);
    // Without this, the game's fonts would turn every "oe" into "œ", for example in "heroes".
    const hb_feature_t noRequiredLigatures = {HB_TAG('r', 'l', 'i', 'g'), 0, HB_FEATURE_GLOBAL_START,
                                              HB_FEATURE_GLOBAL_END};
    hb_shape(internals->shaper, buffer, &noRequiredLigatures, 1);
    if (isRightToLeft) hb_buffer_reverse(buffer);  // the result of `hb_shape` starts at the left

    unsigned count = 0;
    const auto* infos = hb_buffer_get_glyph_infos(buffer, &count);
    const auto* positions = hb_buffer_get_glyph_positions(buffer, &count);
    const float em = internals->unitsPerEm;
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

// --- Pictures of glyphs

const GlyphPicture& FontFace::picture(uint32_t glyph, const GlyphLook& look) {
    const int generation = GlyphAtlas::shared().getGeneration();
    if (internals->atlasGeneration != generation) {
        internals->pictures.clear();
        internals->atlasGeneration = generation;
    }
    auto [entry, isNew] = internals->pictures.try_emplace(GlyphKey{glyph, look});
    if (isNew) entry->second = drawGlyph(internals->drawer, glyph, look);
    return entry->second;
}

}  // namespace engine
