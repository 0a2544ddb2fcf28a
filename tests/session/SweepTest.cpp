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

// Weeks of play: he owns, may open and can pay whatever a button asks for.
constexpr const char* grown =
    R"({"lv":30,"coin":90000,"diamond":9000,"heroSoul":9000,"stamina":60,"invade_jeton":900,"pk_jeton":900,
        "capital_city":"0","nature_remain":9,
        "items":{"gachacoin_item":5,"gachadiamond_item":5,"arenaticket_item":5,"challengerefresh_item":5,
                 "elementrefresh_item":5},
        "cities":{"0":{"status":2,"cur_conquer":9,"jeton":900},"1":{"status":2,"cur_conquer":9,"jeton":900}},
        "cards":{"1_card":{"num":3,"lv":5},"2_card":{"num":2,"lv":4},"3_card":{"num":1,"lv":3},
                 "4_card":{"num":1,"lv":3},"5_card":{"num":4,"lv":2},"6_card":{"num":0,"lv":1}},
        "teams":[{"cards":["1_card","2_card","3_card","4_card"],"flag":"0"}]})";

// A screen, and what has to be so before it can be opened.
struct Place {
    const char* name;
    int stage;
};

// Which buttons lead from the screen to what is tried, each by its place among all that can be touched.
using Way = std::vector<size_t>;
constexpr size_t longestWay = 2;
constexpr float tapSeconds = 2.6f;  // until all that a tap does has happened

// How soon he taps again, and whether the thumb that holds the phone lies on the glass.
struct Haste {
    float pause;
    bool isThumbDown;
};
constexpr Haste hastes[] = {{0.1f, false}, {0.3f, false}, {0.3f, true}, {0.5f, false}};
constexpr Vec2 corner{4, 4};

// Each of these means one more of the same.
const std::set<std::string> repeats{"btn_YSL"};  // a point for an element

// Every button that can be found on a screen, and those of the boxes that they open: the tests know none by
// name. Each try has a player of its own, in the same state and with the same luck.
class SweepTest : public SessionTest, public testing::WithParamInterface<Place> {
protected:
    struct Outcome {
        int stage;
        std::string player;   // his whole record at the server
        std::string buttons;  // what he could touch now
        std::string asked;    // the requests since the last tap
        Belongings owned;
    };

    void begin() {
        SceneManager::getInctanse()->RunScece(Stage::Login);
        wait(0.1f);
        control("reset", "{}");
        control("clock", format(R"({"set":%ld,"stop":true})", long{testNoon}));
        control("random", R"({"seed":1})");
        logInAs({guidesSeen(), grown});
        Random::seed(1);
        EXPECT_EQ(enterStage(GetParam().stage), "");
        wait(1.5f);
    }

    // What can be touched, from the bottom up, each with the middle of its box.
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
    // Goes the way up to its last button, and tells where that is.
    Vec2 approach(const Way& way) {
        begin();
        Vec2 place;
        for (size_t i = 0; i < way.size(); ++i) {
            const auto buttons = touchable();
            if (way[i] >= buttons.size()) return {};
            place = middleOf(buttons[way[i]]);
            if (i + 1 == way.size()) break;
            press(place);
            wait(tapSeconds);
        }
        control("seen", "{}");
        return place;
    }
    Outcome outcome() {
        return {stage(), recordOf(game->myMaster->uid), namesOf(touchable()), control("seen", "{}"),
                ownedThere()};
    }
    // All that the server keeps of him, but for his names.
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

    using Try = std::function<void(const Way& way, const Outcome& once)>;
    void withEachButton(const Try& attempt) {
        std::deque<Way> waiting{{}};
        std::set<std::string> known;
        int tried = 0;
        while (!waiting.empty()) {
            Way way = waiting.front();
            waiting.pop_front();
            way.push_back(0);
            if (way.size() == 1) begin();
            if (way.size() > 1) press(approach({way.begin(), way.end() - 1}));
            wait(tapSeconds);
            std::vector<std::string> names;
            for (const Node* one : touchable()) names.push_back(one->getName());
            for (; way.back() < names.size(); ++way.back()) {
                const std::string& name = names[way.back()];
                SCOPED_TRACE(format("%s, after %d others", name, static_cast<int>(way.size() - 1)));
                press(approach(way));
                wait(tapSeconds);
                const Outcome once = outcome();
                if (!repeats.contains(name)) attempt(way, once);
                ++tried;
                const bool opensBox = once.stage == GetParam().stage && known.insert(once.buttons).second;
                if (opensBox && way.size() < longestWay) waiting.push_back(way);
            }
        }
        EXPECT_GT(tried, 0);
    }

    // Where two texts part, with what stands around it.
    static std::string difference(const std::string& one, const std::string& other) {
        if (one == other) return "";
        const auto at = std::ranges::mismatch(one, other).in1 - one.begin();
        const auto from = static_cast<size_t>(std::max<std::ptrdiff_t>(0, at - 60));
        return one.substr(from, 120) + "\n against\n" + other.substr(from, 120);
    }
    void expectSame(const Outcome& once) {
        const Outcome now = outcome();
        EXPECT_EQ(now.stage, once.stage);
        EXPECT_EQ(difference(now.player, once.player), "");
    }
};

TEST_P(SweepTest, ASecondTapDoesNothingMore) {
    withEachButton([this](const Way& way, const Outcome& once) {
        for (const auto& [pause, isThumbDown] : hastes) {
            if (way.size() > 1 && pause != 0.3f) continue;
            SCOPED_TRACE(format("%.1f s later%s", pause, isThumbDown ? ", a thumb on the glass" : ""));
            const Vec2 place = approach(way);
            if (isThumbDown && !isFree(corner)) continue;  // it would hold a button
            if (isThumbDown) finger(TouchPhase::Began, corner, 1);
            press(place);
            wait(pause);
            press(place);
            wait(tapSeconds - pause);
            expectSame(once);
            EXPECT_EQ(difference(namesOf(touchable()), once.buttons), "");
            if (isThumbDown) finger(TouchPhase::Cancelled, corner, 1);
        }
    });
}

// Refused, lost or late: he reads of it, goes on, and owns what he would own without the trouble.
TEST_P(SweepTest, ARequestThatFailsCostsNothing) {
    withEachButton([this](const Way& way, const Outcome& once) {
        if (once.asked.size() < 20) return;  // it asks the server for nothing
        const auto fails = [&](const char* fault) {
            const Vec2 place = approach(way);
            spoil("*", fault);
            press(place);
            return place;
        };
        {
            SCOPED_TRACE("refused");
            approach(way);
            const Outcome before = outcome();
            const Vec2 place = fails(refusal);
            wait(tapSeconds);
            EXPECT_TRUE(isShown("Not now."));
            if (isShown("OK")) tap("OK");
            wait(tapSeconds);
            expectSame(before);
            if (namesOf(touchable()) == before.buttons) {  // else a box has gone that asked for it
                press(place);
                wait(tapSeconds);
                expectSame(once);
            }
        }
        {
            SCOPED_TRACE("lost once");
            fails(R"({"do":"lose"})");
            wait(tapSeconds);
            EXPECT_TRUE(isShown(textOf("key824")));
            if (isShown("btn_QD")) tap("btn_QD");
            wait(tapSeconds);
            expectSame(once);
        }
        {
            SCOPED_TRACE("lost for good");
            fails(R"({"do":"lose"})");
            wait(tapSeconds);
            if (isShown("btn_QX")) tap("btn_QX");
            wait(tapSeconds);
            EXPECT_EQ(stage(), Stage::Login);
            logInAgain();
            EXPECT_EQ(ownedThere(), once.owned);
            EXPECT_EQ(ownedHere(), ownedThere());
        }
        {
            SCOPED_TRACE("late");
            fails(late);
            for (int frame = 0; frame < 15 * 15; ++frame) Director::getInstance()->step(4.f / 60);
            wait(tapSeconds);
            expectSame(once);
        }
    });
}

INSTANTIATE_TEST_SUITE_P(
    Screens, SweepTest,
    testing::Values(Place{"Hub", Stage::Hub}, Place{"Cards", Stage::Handbook},
                    Place{"Packs", Stage::CardDraw}, Place{"Shop", Stage::Store},
                    Place{"Tasks", Stage::Tasks}, Place{"War", Stage::CityWar}, Place{"Map", Stage::WorldMap},
                    Place{"Hero", Stage::Profile}, Place{"Team", Stage::TeamFormation},
                    Place{"City", Stage::CityHub}, Place{"Challenge", Stage::Challenge},
                    Place{"Stages", Stage::ConquestMap}, Place{"Past", Stage::Replays},
                    Place{"Arena", Stage::ArenaEntrance}, Place{"Draft", Stage::ArenaDraft},
                    Place{"Events", Stage::Activities}, Place{"Chests", Stage::LadderChests}),
    [](const auto& info) { return std::string(info.param.name); });

}  // namespace
