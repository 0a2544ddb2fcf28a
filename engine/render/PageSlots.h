#pragma once

#include <cstddef>
#include <optional>
#include <vector>

namespace engine {

// Divides a few large textures, called pages, into slots for small pictures. This class only calculates
// positions. See `GpuTextures` for the textures themselves.
class PageSlots {
public:
    static constexpr int pageEdge = 2048;  // pixels
    static constexpr size_t pageCount = 2;
    // Slots start and end at multiples of this number. So the first three mipmaps start and end at whole
    // pixels, too. A picture that is drawn even smaller may show a trace of its neighbours at its edges.
    static constexpr int grid = 8;

    struct Slot {
        size_t page;
        int x, y, width, height;  // pixels
        bool isTaken;
        int area() const { return width * height; }
    };

    // Returns the index of a slot of at least this size, or nothing if all pages are full.
    std::optional<size_t> take(int width, int height);
    void release(size_t index) { slots[index].isTaken = false; }  // another picture can use the slot
    const Slot& operator[](size_t index) const { return slots[index]; }

private:
    std::optional<size_t> findFree(int width, int height) const;
    std::optional<size_t> add(int width, int height);

    struct Page {
        int nextX = 0, nextY = 0, rowHeight = 0;  // pages are filled row by row
    };
    Page pages[pageCount];
    std::vector<Slot> slots;
};

}  // namespace engine
