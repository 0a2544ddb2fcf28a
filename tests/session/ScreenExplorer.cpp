// Explores a screen: finds everything that can be touched, and repeats the taps that lead to a button.
//
// The way to a button is a list of taps (`Taps`). Every attempt starts with a new player, who repeats these
// taps. If a tap leads to new buttons, for example in a box, these are explored, too.
#include "ScreenExplorer.h"

#include <algorithm>
#include <deque>
#include <set>

#include "SceneManager.h"
#include "engine/base/Format.h"
#include "engine/base/Random.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "host/Entrance.h"
#include "host/Finger.h"

namespace {

constexpr const char* richPlayer =
    R"({"lv":30,"coin":90000,"diamond":9000,"heroSoul":9000,"stamina":60,"invade_jeton":900,"pk_jeton":900,
        "capital_city":"0","nature_remain":9,
        "items":{"gachacoin_item":5,"gachadiamond_item":5,"arenaticket_item":5,"challengerefresh_item":5,
                 "elementrefresh_item":5},
        "cities":{"0":{"jeton":900},"1":{"jeton":900}},
        "cards":{"1_card":{"num":3,"lv":5},"2_card":{"num":2,"lv":4},"3_card":{"num":1,"lv":3},
                 "4_card":{"num":1,"lv":3},"5_card":{"num":4,"lv":2},"6_card":{"num":0,"lv":1}},
        "teams":[{"cards":["1_card","2_card","3_card","4_card"],"flag":"0"}]})";
constexpr size_t mostTaps = 2;  // A box that opens from another box is not explored.

// Each tap on this button spends another point, so a double tap is not a mistake.
constexpr const char* repeatableButton = addPointButton;

constexpr int fewFramesPerSecond = 15;

// --- What can be touched

bool reactsToTap(const Node* node, Vec2 place) {
    return std::ranges::any_of(node->getListeners(), [&](Ref* one) {
        const auto* listener = dynamic_cast<TouchListener*>(one);
        return listener && listener->isTappedAt && listener->isTappedAt(place);
    });
}

void collectTouchable(const Node* node, std::vector<const Node*>& found) {
    if (!node->isVisible()) return;
    const Vec2 place = middleOf(node);
    const bool isOnScreen = Rect({}, Director::getInstance()->getVisibleSize()).contains(place);
    if (isOnScreen && reactsToTap(node, place)) found.push_back(node);
    for (const Node* child : node->getChildren()) collectTouchable(child, found);
}

// Returns everything that reacts to a tap on its middle, from back to front.
std::vector<const Node*> touchable() {
    std::vector<const Node*> found;
    collectTouchable(Director::getInstance()->getRunningScene(), found);
    return found;
}

Vec2 placeOfTouchable(size_t index) {
    const auto found = touchable();
    if (index < found.size()) return middleOf(found[index]);
    ADD_FAILURE() << "A button has disappeared.";
    return {};
}

}  // namespace

std::string ScreenExplorer::touchableNames() {
    std::string names;
    for (const Node* node : touchable()) names += node->getName() + " ";
    return names;
}

bool ScreenExplorer::isFree(Vec2 place) {
    return std::ranges::none_of(touchable(), [&](const Node* node) { return reactsToTap(node, place); });
}

// --- Exploring

void ScreenExplorer::forEachButton(const std::function<void(const Taps&, const Snapshot&)>& check) {
    const Taps screenItself;
    std::deque<Taps> boxes{screenItself};
    // The lists of buttons found after taps. The screen's own list is missing at first, so its buttons are
    // tested once more after the first tap that does not change them.
    std::set<std::string> known;
    int tapped = 0;
    for (; !boxes.empty(); boxes.pop_front()) {
        const Taps box = boxes.front();
        const std::vector<std::string> names = buttonsAfter(box);
        for (size_t index = 0; index < names.size(); ++index) {
            SCOPED_TRACE(format("%s, after %d other taps", names[index], static_cast<int>(box.size())));
            Taps taps = box;
            taps.push_back(index);
            tapAll(taps);
            const Snapshot after = takeSnapshot();
            if (names[index] != repeatableButton) check(taps, after);
            ++tapped;
            if (after.stage != screen() || taps.size() == mostTaps) continue;
            const bool hasNewButtons = known.insert(after.buttons).second;
            if (hasNewButtons) boxes.push_back(taps);
        }
    }
    EXPECT_GT(tapped, 0) << "The screen has no buttons.";
}

std::vector<std::string> ScreenExplorer::buttonsAfter(const Taps& taps) {
    tapAll(taps);
    std::vector<std::string> names;
    for (const Node* node : touchable()) names.push_back(node->getName());
    return names;
}

// Starts over and taps all of these buttons.
void ScreenExplorer::tapAll(const Taps& taps) {
    if (taps.empty()) {
        startOver();
    } else {
        const Vec2 lastButton = tapAllButLast(taps);
        tapWithoutWaiting(lastButton);
    }
    wait(reactionSeconds);
}

Vec2 ScreenExplorer::tapAllButLast(const Taps& taps) {
    startOver();
    for (size_t i = 0; i + 1 < taps.size(); ++i) {
        tapWithoutWaiting(placeOfTouchable(taps[i]));
        wait(reactionSeconds);
    }
    forgetRequests();
    return placeOfTouchable(taps.back());
}

void ScreenExplorer::startOver() {
    // The old screen and its requests must be gone before the server is reset.
    SceneManager::getInctanse()->RunScece(Stage::Login);
    settle();
    playFrame();
    control("reset");
    control("clock", format(R"({"set":%ld,"stop":true})", long{testNoon}));
    control("random", R"({"seed":1})");
    constexpr int afterLastStage = 9;
    logInAs({guidesSeen(), richPlayer, withCity("0", CityStatus::Conquered, afterLastStage),
             withCity("1", CityStatus::Conquered, afterLastStage)});
    Random::seed(1);
    EXPECT_EQ(enterStage(screen()), "");
    wait(entrySeconds);
}

// --- Comparing

ScreenExplorer::Snapshot ScreenExplorer::takeSnapshot() {
    return {.stage = stage(),
            .player = comparableRecord(),
            .buttons = touchableNames(),
            .hasSentRequest = hasReceivedRequests(),
            .owned = ownedOnServer()};
}

// Returns the stored player from the name onwards. This skips the uid and the public id, which differ for
// each attempt.
std::string ScreenExplorer::comparableRecord() {
    const std::string record = control("player", format(R"({"uid":"%s"})", ownUid()));
    const size_t name = record.find(R"("name")");
    require(name != record.npos, "The record has no name: " + record);
    return record.substr(name);
}

void ScreenExplorer::expectSameStageAndPlayer(const Snapshot& expected) {
    const Snapshot now = takeSnapshot();
    EXPECT_EQ(now.stage, expected.stage);
    EXPECT_EQ(difference(now.player, expected.player), "");
}

std::string ScreenExplorer::difference(const std::string& one, const std::string& other) {
    constexpr size_t context = 60;  // letters before and after the difference
    if (one == other) return "";
    const auto at = static_cast<size_t>(std::ranges::mismatch(one, other).in1 - one.begin());
    const size_t from = at - std::min(at, context);
    return one.substr(from, 2 * context) + "\n instead of\n" + other.substr(from, 2 * context);
}

// --- Waiting

void ScreenExplorer::wait(float seconds) {
    play(seconds, fewFramesPerSecond);
}

void ScreenExplorer::waitWithoutReplies(float seconds) {
    playWithoutReplies(seconds, fewFramesPerSecond);
}
