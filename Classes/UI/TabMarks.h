#pragma once

#include <vector>

#include "Prelude.h"
#include "engine/scene/Node.h"

// The marks behind the entries of a menu at the left edge: that of the chosen entry stands in its place, the
// others wait 150 points to the left of theirs. A new choice slides both and nudges the entry's words.
class TabMarks {
public:
    explicit TabMarks(float nudge = 30) : nudge(nudge) {}
    void add(Node* mark, Node* words);
    void start(int chosen);  // without motion
    void choose(int entry);  // the same one again changes nothing

    int chosen() const { return current; }

private:
    struct Entry {
        WeakPtr<Node> mark, words;
        Vec2 markPlace, wordsPlace;
    };
    std::vector<Entry> entries;
    int current = -1;
    float nudge;  // how far the words go
};
