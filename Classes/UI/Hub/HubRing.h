#pragma once

#include <array>
#include <functional>

#include "Prelude.h"
#include "engine/scene/Node.h"

// The four ways to fight, on a ring: one in front, large and sharp, the others small behind it. A finger
// turns it; a tap opens the one that it touches.
//
// Places and tap areas stay; what stands on them moves on by one with every turn.
class HubRing {
public:
    enum Function { Ladder, Conquest, CityWar, Arena };
    static constexpr int count = 4;

    void collect(Node* panel);  // the widgets that the layout has for it
    void fill(int front);       // the function in front; the others follow
    int front() const { return entries[0].function; }
    Node* imageOf(int function) const;

    // Where a finger is. It has turned the ring when it went past half of the way to the next place.
    void begin(Vec2 place);
    void drag(Vec2 place);
    bool isDragged() const { return dragged; }
    void release(Vec2 place);
    void cancel();                     // the finger was taken away: all settles
    int functionAt(Vec2 place) const;  // -1: none

private:
    struct Entry {
        WeakPtr<ImageView> image, blurred;
        WeakPtr<Node> lock;
        int function = Ladder;
    };
    struct Place {
        Vec2 position;
        float scale;
        int z;
    };
    void turn(int way);  // 1: each entry moves on to the next place, -1: back
    void settle();       // everything glides to its place
    void showBetween(float way);

    std::array<Entry, count> entries;
    std::array<Place, count> places{};
    std::array<Rect, count> areas{};
    Vec2 start;
    bool dragged = false;
};
