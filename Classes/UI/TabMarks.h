#pragma once

#include <vector>

#include "Prelude.h"
#include "engine/scene/Node.h"

// The marks behind the entries of a menu at the left edge of the screen. Only the mark of the chosen entry is
// visible; the others are outside the screen. When the player chooses another entry, its mark slides in, the
// old one slides out, and the words of the entry move a little to the right and back.
class TabMarks {
public:
    explicit TabMarks(float nudgeDistance = 30) : nudgeDistance(nudgeDistance) {}
    void add(Node* mark, Node* words);  // adds an entry; entries are numbered from 0
    void start(int chosen);             // sets the first choice without an animation
    void choose(int entry);

    int size() const { return static_cast<int>(entries.size()); }
    int chosen() const { return current; }  // -1 before `start`

private:
    struct Entry {
        WeakPtr<Node> mark, words;
        Vec2 markPlace, wordsPlace;
    };
    std::vector<Entry> entries;
    int current = -1;
    float nudgeDistance;  // of the words
};
