#pragma once

#include <array>
#include <functional>

#include "Prelude.h"
#include "engine/scene/Node.h"

// The four game modes of the hub, arranged on a ring. The front one is large and sharp, the other three are
// small and blurred behind it. The player turns the ring with a finger and opens a mode by tapping on it.
//
// The four places and their tap areas are fixed. Place 0 is in front, 1 on the left, 2 at the back and 3 on
// the right. When the ring turns, every entry moves on to the next place.
class HubRing {
public:
    enum Mode { Ladder, Conquest, CityWar, Arena };
    static constexpr int count = 4;
    static constexpr float glideSeconds = 0.2f;  // until the entries have reached their places after a turn

    void collect(Node* panel);  // finds the ring's widgets in the layout
    void fill(int front);       // puts this mode in front; the others follow in the order of the enum
    int front() const { return entries[0].mode; }
    Node* imageOf(int mode) const;
    int modeAt(Vec2 point) const;  // -1 if the point is outside all tap areas

    // --- The finger that turns the ring
    void begin(Vec2 finger);
    void drag(Vec2 finger);
    bool isDragged() const { return dragged; }  // still false at the end of a tap
    void release(Vec2 finger);
    void cancel();

private:
    struct Entry {
        WeakPtr<ImageView> image, blurred;
        WeakPtr<Node> lock;
        int mode = Ladder;
    };
    // The position and look of an entry at one of the places.
    struct Place {
        Vec2 position;
        float scale = 0;  // 0 if the layout lacks this place, so that an entry there is invisible
        int z = 0;
        float blur = 1;  // 0 in front of the ring, 1 at the other places
    };
    static Place between(const Place& from, const Place& to, float progress);
    void turn(int direction);          // 1: every entry moves on to the next place; -1: to the previous one
    void settle();                     // makes all entries glide to their places
    void showDragged(float distance);  // draws the entries between their places while the finger moves them

    std::array<Entry, count> entries;  // the entry at each place
    std::array<Place, count> places{};
    std::array<Rect, count> areas{};
    Vec2 start;
    bool dragged = false;
};
