#include "UI/TabMarks.h"

#include "engine/scene/Actions.h"

namespace {

constexpr Vec2 outside{-150, 0};  // how far a hidden mark is from its place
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
    for (int i = 0; i < static_cast<int>(entries.size()); ++i) {
        const Entry& entry = entries[static_cast<size_t>(i)];
        if (entry.mark) entry.mark->setPosition(entry.markPlace + (i == chosen ? Vec2() : outside));
    }
}

void TabMarks::choose(int chosen) {
    if (chosen == current || chosen < 0 || chosen >= static_cast<int>(entries.size())) return;
    if (current >= 0) {
        const Entry& old = entries[static_cast<size_t>(current)];
        if (old.mark) replaceAction(old.mark, moveTo(0.1f, old.markPlace + outside));
    }
    current = chosen;
    const Entry& entry = entries[static_cast<size_t>(chosen)];
    if (entry.mark) replaceAction(entry.mark, sequence(wait(0.09f), moveTo(0.1f, entry.markPlace)));
    if (entry.words) {
        replaceAction(entry.words,
                      sequence(wait(0.09f), moveTo(0.05f, entry.wordsPlace + Vec2(nudgeDistance, 0)),
                               moveTo(0.05f, entry.wordsPlace)));
    }
}
