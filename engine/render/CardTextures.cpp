/*
 * Brings pictures to the card and records in each texture which handle and which part of it to
 * draw from. `find` calls `bring` for a texture that is not ready. This either queues changed rows
 * for `bringChanges` or uploads the picture, into a slot of a shared page if it is small and there
 * is room, else into a texture of its own. Uploads bind to the active texture unit, so textures
 * for a draw call have to be bound after them.
 */
#include "engine/render/CardTextures.h"

#include <GLES2/gl2.h>

#include <algorithm>
#include <cstring>
#include <utility>

#include "engine/base/Faults.h"
#include "engine/render/LostHandles.h"
#include "engine/render/PictureFile.h"

namespace engine {
namespace {

// Leaves the new texture bound, which `setPixels` relies on. OpenGL ES 2 requires clamping for
// sizes that are not powers of two, unless an extension lifts this.
unsigned makeTexture(unsigned shrinking) {
    unsigned handle = 0;
    glGenTextures(1, &handle);
    glBindTexture(GL_TEXTURE_2D, handle);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, static_cast<int>(shrinking));
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
    return handle;
}

unsigned formatOf(size_t depth) {
    return depth == 2 ? GL_LUMINANCE_ALPHA : GL_RGBA;
}

// Works on the bound texture. If `pixels` is null, the level gets storage but no defined content.
void setPixels(int level, int width, int height, const void* pixels, unsigned format = GL_RGBA) {
    glTexImage2D(GL_TEXTURE_2D, level, static_cast<int>(format), width, height, 0, format, GL_UNSIGNED_BYTE,
                 pixels);
}

// The picture with its outermost pixels repeated `border` times on all sides.
std::vector<uint32_t> framed(const Picture& picture, int border) {
    int width = picture.width + 2 * border, height = picture.height + 2 * border;
    std::vector<uint32_t> result(size_t(width) * size_t(height));
    // Treats each pixel as one number of 32 bits, so the picture must have four bytes per pixel.
    auto* source = reinterpret_cast<const uint32_t*>(picture.pixels.data());
    for (int y = 0; y < height; ++y) {
        // Rows outside the picture repeat the nearest one: with a height of 3 and a border of 2,
        // the source rows are 0, 0, 0, 1, 2, 2, 2.
        const uint32_t* from = source + std::clamp(y - border, 0, picture.height - 1) * picture.width;
        uint32_t* row = &result[size_t(y) * size_t(width)];
        std::fill_n(row, border, from[0]);
        std::copy_n(from, picture.width, row + border);
        std::fill_n(row + border + picture.width, border, from[picture.width - 1]);
    }
    return result;
}

}  // namespace

CardTextures::CardTextures(int context) : context(context) {
    ++present;
    white = makeTexture(GL_LINEAR);
    constexpr uint8_t pixel[] = {255, 255, 255, 255};
    setPixels(0, 1, 1, pixel);
    auto* extensions = reinterpret_cast<const char*>(glGetString(GL_EXTENSIONS));
    // Without this extension, OpenGL ES 2 takes smaller copies only for sizes that are powers of
    // two, so `bringAlone` then uploads just the full size.
    anySizeShrinks = extensions && std::strstr(extensions, "GL_OES_texture_npot");
    while (pages.size() < mostPages) addPage();  // too slow for the frame that would need one
}

void CardTextures::giveBack() {
    for (const LostHandle& lost : std::exchange(lostTextures(), {})) {
        if (lost.context != context) continue;
        if (lost.slot >= 0) {
            // Only the slot becomes free. The page's texture must stay, because other pictures lie
            // on it.
            slots[size_t(lost.slot)].taken = false;
        } else {
            glDeleteTextures(1, &lost.handle);
        }
    }
}

void CardTextures::bring(Texture& texture) {
    if (texture.context == context && texture.handle) {
        // Written to: the new rows follow with the others of this batch.
        if (changed.empty() || changed.back() != &texture) changed.emplace_back(&texture);
        return;
    }
    std::vector<Picture> pictures;
    if (texture.path.empty()) {
        pictures.push_back({texture.width, texture.height, texture.pixels});
        // Adds smaller copies down to 1 x 1, each made from the one before. Larger pictures from
        // memory get none.
        while (texture.isSmall() && (pictures.back().width > 1 || pictures.back().height > 1)) {
            pictures.push_back(halved(pictures.back()));
        }
    } else {
        texture.decode();
        pictures = texture.job->take();
        texture.job.reset();
        if (pictures.front().pixels.empty()) {
            Faults::report("picture", texture.path, "cannot be decoded");
            pictures = {{1, 1, {0, 0, 0, 0}}};  // draws nothing
        }
    }
    texture.context = context;
    // The upload below includes all rows written so far, so nothing is left for `bringChanges`.
    texture.changedFrom = texture.changedTo = 0;
    if (!texture.isSmall() || !bringToPage(texture, pictures)) bringAlone(texture, pictures);
}

void CardTextures::bringAlone(Texture& texture, const std::vector<Picture>& pictures) {
    size_t levels = anySizeShrinks ? pictures.size() : 1;
    // A mipmap filter on a texture with a single level would make it incomplete, unless it is 1 x
    // 1.
    texture.handle = makeTexture(levels > 1 ? GL_LINEAR_MIPMAP_NEAREST : GL_LINEAR);
    // Tells `giveBack` that the texture has its own handle, which can be deleted.
    texture.slot = -1;
    texture.partFrom = {};
    texture.partSize = {1, 1};
    for (size_t i = 0; i < levels; ++i) {
        setPixels(static_cast<int>(i), pictures[i].width, pictures[i].height, pictures[i].pixels.data(),
                  formatOf(texture.depth));
    }
}

bool CardTextures::bringToPage(Texture& texture, const std::vector<Picture>& pictures) {
    const Picture& whole = pictures.front();
    int slot = findSlot(whole.width + 2 * border, whole.height + 2 * border);
    if (slot < 0) return false;
    const Slot& place = slots[size_t(slot)];
    texture.handle = pages[place.page].handle;
    texture.slot = slot;
    // Texture coordinates are fractions of the page: a slot at x = 0 starts its picture at 8 /
    // 2048, behind the border.
    texture.partFrom = Vec2(float(place.x + border), float(place.y + border)) / pageEdge;
    texture.partSize = Vec2(float(whole.width), float(whole.height)) / pageEdge;
    glBindTexture(GL_TEXTURE_2D, texture.handle);
    for (size_t i = 0; i < pictures.size(); ++i) {
        // The border shrinks with the copies: 8, 4, 2, 1, then 0 pixels.
        int level = static_cast<int>(i), edge = border >> level;
        // Stops once the shorter side would vanish on the page: a picture 5 pixels high gets
        // levels 0 to 2, as 5 >> 3 is 0.
        if (whole.width >> level == 0 || whole.height >> level == 0) break;
        auto pixels = framed(pictures[i], edge);
        glTexSubImage2D(GL_TEXTURE_2D, level, ((place.x + border) >> level) - edge,
                        ((place.y + border) >> level) - edge, pictures[i].width + 2 * edge,
                        pictures[i].height + 2 * edge, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
    }
    return true;
}

// A free place that fits well, else a new one; -1 when all pages are full.
int CardTextures::findSlot(int width, int height) {
    // Places begin and end where the smaller copies have whole pixels too.
    width = (width + border - 1) / border * border;
    // A picture 100 pixels high asks for 116 with its borders and gets 120, the next multiple of
    // 8.
    height = (height + border - 1) / border * border;
    int best = -1;
    auto area = [](const Slot& slot) { return slot.width * slot.height; };
    for (size_t i = 0; i < slots.size(); ++i) {
        const Slot& slot = slots[i];
        if (slot.taken || slot.width < width || slot.height < height) continue;
        // Takes the smallest free slot, but none above twice the needed area, so that a small
        // picture does not block a large slot. For 120 x 120 the limit is 28800 pixels.
        if (area(slot) <= width * height * 2 && (best < 0 || area(slot) < area(slots[size_t(best)]))) {
            best = static_cast<int>(i);
        }
    }
    if (best < 0) best = newSlot(width, height);
    if (best >= 0) slots[size_t(best)].taken = true;
    return best;
}

// Fills each page in rows from left to right. Slots are never removed or resized, so an index kept
// in a texture stays valid.
int CardTextures::newSlot(int width, int height) {
    for (size_t i = 0; i < pages.size(); ++i) {
        Page& page = pages[i];
        bool nextRow = page.x + width > pageEdge;
        // Checked before the page is changed, so a page that is too full for this picture can
        // still take a lower one.
        if ((nextRow ? page.y + page.rowHeight : page.y) + height > pageEdge) continue;
        if (nextRow) {
            page.x = 0;
            page.y += page.rowHeight;
            page.rowHeight = 0;
        }
        slots.push_back({i, page.x, page.y, width, height, false});
        page.x += width;
        // The next row starts below the tallest slot of this one.
        page.rowHeight = std::max(page.rowHeight, height);
        return static_cast<int>(slots.size()) - 1;
    }
    return -1;
}

void CardTextures::addPage() {
    pages.push_back({makeTexture(GL_LINEAR_MIPMAP_NEAREST)});
    // Allocates all 12 levels, from 2048 down to 1. The mipmap filter needs the full set, and
    // glTexSubImage2D can only write to levels that exist.
    for (int level = 0; pageEdge >> level; ++level)
        setPixels(level, pageEdge >> level, pageEdge >> level, nullptr);
}

void CardTextures::bringChanges() {
    for (const RefPtr<Texture>& texture : std::exchange(changed, {})) {
        if (!texture->changedTo) continue;  // twice in the list
        // `changedTo` is the row after the last changed one, so rows 10 to 14 are stored as 10 and
        // 15 and give 5 rows.
        int from = texture->changedFrom, rows = texture->changedTo - from;
        glBindTexture(GL_TEXTURE_2D, texture->handle);
        glTexSubImage2D(GL_TEXTURE_2D, 0, 0, from, texture->width, rows, formatOf(texture->depth),
                        GL_UNSIGNED_BYTE,
                        &texture->pixels[size_t(from) * size_t(texture->width) * texture->depth]);
        // Makes the texture ready for `find` again and lets a second entry in the list be skipped.
        texture->changedFrom = texture->changedTo = 0;
    }
}

}  // namespace engine
