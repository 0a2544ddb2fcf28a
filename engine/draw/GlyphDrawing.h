#pragma once

#include <ft2build.h>
#include FT_FREETYPE_H

#include "engine/draw/FontFace.h"

namespace engine {

FT_Library freeType();

// Draws a glyph and adds its picture to the shared `GlyphAtlas`. The result has no texture if there is
// nothing to draw, for example for a space.
GlyphPicture drawGlyph(FT_Face, uint32_t glyph, const GlyphLook&);

}  // namespace engine
