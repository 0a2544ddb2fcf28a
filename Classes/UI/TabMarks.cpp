// The marks behind the entries of a menu. Only the mark of the chosen entry is visible; the others are
// outside the screen.

#include "UI/TabMarks.h"

#include "engine/scene/Actions.h"

namespace {

constexpr Vec2 hiddenOffset{-150, 0};  // moves a mark from its normal position to the left of the screen
constexpr float slideSeconds = 0.1f;
constexpr float nudgeSeconds = 0.05f;         // in each direction
constexpr float secondsUntilNewMark = 0.09f;  // the old mark is almost outside the screen by then
constexpr int slideTag = 150;

// Stops the previous slide of the node, in case the player chooses another entry quickly.
void replaceAction(Node* node, Action* action) {
    node->stopActionByTag(slideTag);
    action->setTag(slideTag);
    node->runAction(action);
}

}  // namespace

void TabMarks::add(Node* mark, Node* words) {
    entries.push_back(
        {mark, words, mark ? mark->getPosition() : Vec2(), words ? words->getPosition() : Vec2()});
}

void TabMarks::start(int chosen) {
    current = chosen;
    for (int i = 0; i < size(); ++i) {
        const Entry& entry = entries[static_cast<size_t>(i)];
        if (entry.mark) entry.mark->setPosition(entry.markPlace + (i == chosen ? Vec2() : hiddenOffset));
    }
}

void TabMarks::choose(int chosen) {
    auto isEntry = [this](int index) { return index >= 0 && index < size(); };
    if (chosen == current || !isEntry(chosen)) return;
    if (isEntry(current)) {
        const Entry& old = entries[static_cast<size_t>(current)];
        if (old.mark) replaceAction(old.mark, moveTo(slideSeconds, old.markPlace + hiddenOffset));
    }
    current = chosen;
    const Entry& entry = entries[static_cast<size_t>(chosen)];
    if (entry.mark)
        replaceAction(entry.mark, sequence(wait(secondsUntilNewMark), moveTo(slideSeconds, entry.markPlace)));
    if (entry.words) {  // they move aside and back
        const Vec2 aside = entry.wordsPlace + Vec2(nudgeDistance, 0);
        replaceAction(entry.words, sequence(wait(secondsUntilNewMark), moveTo(nudgeSeconds, aside),
                                            moveTo(nudgeSeconds, entry.wordsPlace)));
    }
}
