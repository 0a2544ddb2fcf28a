// Finds places for small pictures on large textures, called pages. Each picture gets a slot. When a picture
// is deleted, its slot can be used for another one.
#include "engine/render/PageSlots.h"

#include <algorithm>
#include <cassert>

namespace engine {

std::optional<size_t> PageSlots::take(int width, int height) {
    assert(width <= pageEdge && height <= pageEdge);
    auto roundedUp = [](int length) { return (length + grid - 1) / grid * grid; };
    width = roundedUp(width);
    height = roundedUp(height);
    std::optional<size_t> index = findFree(width, height);
    if (!index) index = add(width, height);
    if (index) slots[*index].isTaken = true;
    return index;
}

// Returns the smallest free slot into which the picture fits, unless even that one would waste too much room.
std::optional<size_t> PageSlots::findFree(int width, int height) const {
    constexpr int maxAreaPerPicture = 2;  // as a multiple of the picture's area
    const int maxArea = width * height * maxAreaPerPicture;
    std::optional<size_t> best;
    for (size_t i = 0; i < slots.size(); ++i) {
        const Slot& slot = slots[i];
        const bool fits = !slot.isTaken && slot.width >= width && slot.height >= height;
        if (!fits || slot.area() > maxArea) continue;
        if (!best || slot.area() < slots[*best].area()) best = i;
    }
    return best;
}

// Adds a slot to the last row of a page. If the row is full, starts a new row below it.
std::optional<size_t> PageSlots::add(int width, int height) {
    for (size_t i = 0; i < pageCount; ++i) {
        Page& page = pages[i];
        const bool needsNewRow = page.nextX + width > pageEdge;
        const int top = needsNewRow ? page.nextY + page.rowHeight : page.nextY;
        if (top + height > pageEdge) continue;
        if (needsNewRow) page = {.nextX = 0, .nextY = top, .rowHeight = 0};
        slots.push_back({.page = i,
                         .x = page.nextX,
                         .y = page.nextY,
                         .width = width,
                         .height = height,
                         .isTaken = false});
        page.nextX += width;
        page.rowHeight = std::max(page.rowHeight, height);
        return slots.size() - 1;
    }
    return std::nullopt;
}

}  // namespace engine
