#include <algorithm>
#include <deque>
#include <functional>
#include <set>
#include <vector>

#include "SceneManager.h"
#include "SessionTest.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/base/Random.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "host/Entrance.h"
#include "host/Finger.h"

namespace {

// JSON that gives a player plenty of money and unlocks most screens.
constexpr const char* richPlayer =
    R"({"lv":30,"coin":90000,"diamond":9000,"heroSoul":9000,"stamina":60,"invade_jeton":900,"pk_jeton":900,
        "capital_city":"0","nature_remain":9,
        "items":{"gachacoin_item":5,"gachadiamond_item":5,"arenaticket_item":5,"challengerefresh_item":5,
                 "elementrefresh_item":5},
        "cities":{"0":{"status":2,"cur_conquer":9,"jeton":900},"1":{"status":2,"cur_conquer":9,"jeton":900}},
        "cards":{"1_card":{"num":3,"lv":5},"2_card":{"num":2,"lv":4},"3_card":{"num":1,"lv":3},
                 "4_card":{"num":1,"lv":3},"5_card":{"num":4,"lv":2},"6_card":{"num":0,"lv":1}},
        "teams":[{"cards":["1_card","2_card","3_card","4_card"],"flag":"0"}]})";

struct Screen {
    const char* name;
    int stage;
};

// The buttons that are tapped one after the other. Each is an index into `touchable()`.
using Taps = std::vector<size_t>;
constexpr size_t mostTaps = 2;
constexpr float settleSeconds = 2.6f;  // until everything that a tap causes has happened

struct SecondTap {
    float pauseSeconds;          // since the first tap
    bool isThumbDown = false;    // the thumb that holds the phone touches the screen, too
    bool isAlsoInBoxes = false;  // trying all of them in every box would take too long
};
constexpr SecondTap secondTaps[] = {{.pauseSeconds = 0.1f},
                                    {.pauseSeconds = 0.3f, .isAlsoInBoxes = true},
                                    {.pauseSeconds = 0.3f, .isThumbDown = true, .isAlsoInBoxes = true},
                                    {.pauseSeconds = 0.5f}};
constexpr Vec2 corner{4, 4};

// Buttons that may be tapped repeatedly, because each tap adds one more.
const std::set<std::string> repeatable{addPointButton};  // an element point

// Taps every button on a screen and in the boxes that these buttons open. The tests find the buttons
// themselves. Each attempt uses a new player in the same state and with the same random numbers.
class SweepTest : public SessionTest, public testing::WithParamInterface<Screen> {
protected:
    struct Snapshot {
        int stage;
        std::string player;    // as stored by the server
        std::string buttons;   // the names of everything that can be touched
        std::string requests;  // since the last tap, as a list in JSON
        Belongings owned;

        bool hasSentRequest() const { return requests.find("content") != requests.npos; }
    };

    void startOver() {
        SceneManager::getInctanse()->RunScece(Stage::Login);
        wait(0.1f);
        control("reset", "{}");
        control("clock", format(R"({"set":%ld,"stop":true})", long{testNoon}));
        control("random", R"({"seed":1})");
        logInAs({guidesSeen(), richPlayer});
        Random::seed(1);
        EXPECT_EQ(enterStage(GetParam().stage), "");
        wait(1.5f);
    }

    // Returns everything that reacts to a tap on its middle, from back to front.
    static std::vector<const Node*> touchable() {
        std::vector<const Node*> found;
        collect(Director::getInstance()->getRunningScene(), found);
        return found;
    }
    static void collect(const Node* node, std::vector<const Node*>& found) {
        if (!node->isVisible()) return;
        const Vec2 place = middleOf(node);
        const bool isOnScreen = Rect({}, Director::getInstance()->getVisibleSize()).contains(place);
        if (isOnScreen && isTappedAt(node, place)) found.push_back(node);
        for (const Node* child : node->getChildren()) collect(child, found);
    }
    static bool isTappedAt(const Node* node, Vec2 place) {
        return std::ranges::any_of(node->getListeners(), [&](Ref* one) {
            const auto* listener = dynamic_cast<TouchListener*>(one);
            return listener && listener->isTappedAt && listener->isTappedAt(place);
        });
    }
    static bool isFree(Vec2 place) {
        return std::ranges::none_of(touchable(), [&](const Node* one) { return isTappedAt(one, place); });
    }
    static std::string namesOf(const std::vector<const Node*>& nodes) {
        std::string names;
        for (const Node* node : nodes) names += node->getName() + " ";
        return names;
    }

    static void press(Vec2 place) {
        finger(TouchPhase::Began, place);
        finger(TouchPhase::Ended, place);
    }
    // Starts over, taps all buttons except the last one and returns the position of the last one.
    Vec2 approach(const Taps& taps) {
        startOver();
        Vec2 place;
        for (size_t i = 0; i < taps.size(); ++i) {
            const auto buttons = touchable();
            if (taps[i] >= buttons.size()) {
                ADD_FAILURE() << "A button has disappeared.";
                return {};
            }
            place = middleOf(buttons[taps[i]]);
            if (i + 1 == taps.size()) break;
            press(place);
            wait(settleSeconds);
        }
        control("seen", "{}");  // forgets the requests until now
        return place;
    }
    Snapshot takeSnapshot() {
        return {stage(), recordOf(game->myMaster->uid), namesOf(touchable()), control("seen", "{}"),
                ownedThere()};
    }
    // Returns the stored player without the uid and the public id, which differ for each attempt.
    std::string recordOf(const std::string& uid) {
        const std::string record = control("player", R"({"uid":")" + uid + R"("})");
        return record.substr(record.find(R"("name")"));
    }
    static void wait(float seconds) {
        for (int frames = static_cast<int>(seconds * 15); frames > 0; --frames) {
            settle();
            Director::getInstance()->step(4.f / 60);
        }
    }

    // Calls `check` for every button, with the taps that lead to it and the state after tapping it once.
    using Check = std::function<void(const Taps& taps, const Snapshot& afterOneTap)>;
    void forEachButton(const Check& check) {
        std::deque<Taps> boxes{{}};  // the taps that open each box; none for the screen itself
        // The buttons of each box. The screen itself is not known yet, so it is tested again after a tap that
        // changes nothing.
        std::set<std::string> known;
        int checked = 0;
        for (; !boxes.empty(); boxes.pop_front()) {
            const Taps& opening = boxes.front();
            const std::vector<std::string> names = buttonsOf(opening);
            for (size_t button = 0; button < names.size(); ++button) {
                SCOPED_TRACE(
                    format("%s, after %d other taps", names[button], static_cast<int>(opening.size())));
                Taps taps = opening;
                taps.push_back(button);
                press(approach(taps));
                wait(settleSeconds);
                const Snapshot after = takeSnapshot();
                if (!repeatable.contains(names[button])) check(taps, after);
                ++checked;
                const bool opensBox = after.stage == GetParam().stage && known.insert(after.buttons).second;
                if (opensBox && taps.size() < mostTaps) boxes.push_back(taps);
            }
        }
        EXPECT_GT(checked, 0);
    }
    // Returns the names of the buttons that can be touched after these taps.
    std::vector<std::string> buttonsOf(const Taps& opening) {
        if (opening.empty()) {
            startOver();
        } else {
            press(approach(opening));
        }
        wait(settleSeconds);
        std::vector<std::string> names;
        for (const Node* one : touchable()) names.push_back(one->getName());
        return names;
    }

    // Returns the first difference between two texts with some context, or "" if they are equal.
    static std::string difference(const std::string& one, const std::string& other) {
        if (one == other) return "";
        const auto at = std::ranges::mismatch(one, other).in1 - one.begin();
        const auto from = static_cast<size_t>(std::max<std::ptrdiff_t>(0, at - 60));
        return one.substr(from, 120) + "\n instead of\n" + other.substr(from, 120);
    }
    void expectState(const Snapshot& expected) {
        const Snapshot now = takeSnapshot();
        EXPECT_EQ(now.stage, expected.stage);
        EXPECT_EQ(difference(now.player, expected.player), "");
    }
};

TEST_P(SweepTest, ASecondTapHasNoFurtherEffect) {
    forEachButton([this](const Taps& taps, const Snapshot& afterOneTap) {
        for (const auto& [pauseSeconds, isThumbDown, isAlsoInBoxes] : secondTaps) {
            const bool isInBox = taps.size() > 1;
            if (isInBox && !isAlsoInBoxes) continue;
            SCOPED_TRACE(format("%.1f s later%s", pauseSeconds, isThumbDown ? ", with a thumb down" : ""));
            const Vec2 place = approach(taps);
            if (isThumbDown && !isFree(corner)) continue;  // the thumb would press a button
            if (isThumbDown) finger(TouchPhase::Began, corner, 1);
            press(place);
            wait(pauseSeconds);
            press(place);
            wait(settleSeconds - pauseSeconds);
            expectState(afterOneTap);
            EXPECT_EQ(difference(namesOf(touchable()), afterOneTap.buttons), "");
            if (isThumbDown) finger(TouchPhase::Cancelled, corner, 1);
        }
    });
}

// If a request is refused, lost or late, the game says so. In the end, the player owns the same as without
// the fault.
TEST_P(SweepTest, AFailedRequestCostsNothing) {
    forEachButton([this](const Taps& taps, const Snapshot& afterOneTap) {
        if (!afterOneTap.hasSentRequest()) return;
        const auto pressWithFault = [&](const char* fault) {
            const Vec2 place = approach(taps);
            spoil("*", fault);
            press(place);
            return place;
        };
        {
            SCOPED_TRACE("refused");
            approach(taps);
            const Snapshot before = takeSnapshot();
            const Vec2 place = pressWithFault(refusal);
            wait(settleSeconds);
            EXPECT_TRUE(isShown("Not now."));
            if (isShown("OK")) tap("OK");
            wait(settleSeconds);
            expectState(before);
            if (namesOf(touchable()) == before.buttons) {  // unless the box with the button has closed
                press(place);
                wait(settleSeconds);
                expectState(afterOneTap);
            }
        }
        {
            SCOPED_TRACE("lost once");
            pressWithFault(loseReply);
            wait(settleSeconds);
            EXPECT_TRUE(isShown(connectionLost));
            if (isShown(okButton)) tap(okButton);
            wait(settleSeconds);
            expectState(afterOneTap);
        }
        {
            SCOPED_TRACE("lost, and the player gives up");
            pressWithFault(loseReply);
            wait(settleSeconds);
            if (isShown(cancelButton)) tap(cancelButton);
            wait(settleSeconds);
            EXPECT_EQ(stage(), Stage::Login);
            logInAgain();
            EXPECT_EQ(ownedThere(), afterOneTap.owned);
            EXPECT_EQ(ownedHere(), ownedThere());
        }
        {
            SCOPED_TRACE("late");
            pressWithFault(late);
            for (int frame = 0; frame < 15 * 15; ++frame) Director::getInstance()->step(4.f / 60);
            wait(settleSeconds);
            expectState(afterOneTap);
        }
    });
}

INSTANTIATE_TEST_SUITE_P(Screens, SweepTest,
                         testing::Values(Screen{"Hub", Stage::Hub}, Screen{"Cards", Stage::Handbook},
                                         Screen{"Packs", Stage::CardDraw}, Screen{"Shop", Stage::Store},
                                         Screen{"Tasks", Stage::Tasks}, Screen{"War", Stage::CityWar},
                                         Screen{"Map", Stage::WorldMap}, Screen{"Hero", Stage::Profile},
                                         Screen{"Team", Stage::TeamFormation}, Screen{"City", Stage::CityHub},
                                         Screen{"Challenge", Stage::Challenge},
                                         Screen{"Stages", Stage::ConquestMap}, Screen{"Past", Stage::Replays},
                                         Screen{"Arena", Stage::ArenaEntrance},
                                         Screen{"Draft", Stage::ArenaDraft},
                                         Screen{"Events", Stage::Activities},
                                         Screen{"Chests", Stage::LadderChests}),
                         [](const auto& info) { return std::string(info.param.name); });

}  // namespace
