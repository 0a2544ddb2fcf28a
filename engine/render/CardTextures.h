#pragma once

#include <vector>

#include "engine/render/Texture.h"

namespace engine {

struct Picture;

// The pictures on the graphics card.
//
// Small ones share a few large textures, so that a screen made of many files is drawn in few calls. Each lies
// there with a border of its own edge: what the card mixes in from beyond a picture is the picture. Room that
// one leaves is taken by the next of its size, as when a screen is opened again.
class CardTextures {
public:
    static constexpr int largestShared = 640;  // pixels, on both sides

    explicit CardTextures(int context);
    ~CardTextures() { --present; }
    CardTextures(const CardTextures&) = delete;
    CardTextures& operator=(const CardTextures&) = delete;

    static bool exist() { return present > 0; }  // without any, no picture has to be decoded

    void giveBack();  // what has lost its owner; not while something waits to be drawn
    // The texture that holds the picture, brought to the card when it is not there; white for none.
    unsigned find(Texture* texture) {
        if (!texture) return white;
        if (!isReady(*texture)) bring(*texture);
        return texture->handle;
    }
    void bringChanges();  // of pictures that were written to since

private:
    static constexpr int pageEdge = 2048, border = 8, mostPages = 2;

    struct Page {
        unsigned handle = 0;
        int x = 0, y = 0, rowHeight = 0;  // where the next picture goes
    };
    struct Slot {
        size_t page;
        int x, y, width, height;
        bool taken;
    };

    bool isReady(const Texture& texture) const {
        return texture.context == context && texture.handle && !texture.changedTo;
    }
    void bring(Texture&);
    void bringAlone(Texture&, const std::vector<Picture>&);
    bool bringToPage(Texture&, const std::vector<Picture>&);
    int findSlot(int width, int height);
    int newSlot(int width, int height);
    void addPage();

    static inline int present = 0;
    int context;
    unsigned white = 0;
    bool anySizeShrinks = false;  // the card takes smaller copies of pictures of any size
    std::vector<Page> pages;
    std::vector<Slot> slots;
    std::vector<RefPtr<Texture>> changed;
};

}  // namespace engine
