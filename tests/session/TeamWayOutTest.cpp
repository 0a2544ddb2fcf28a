// Every way out of the team screen must save the team. The test finds the ways itself: it taps every button
// on the screen, and every button that appears then, until a tap opens another screen.
#include <set>

#include "TeamFixture.h"
#include "engine/base/Format.h"
#include "engine/ui/Widget.h"
#include "host/Finger.h"
#include "host/Game.h"

namespace {

using CardsAndFlag = std::pair<std::string, std::string>;

struct Path {
    std::string names;
    std::vector<Vec2> places;  // to be tapped one after the other
};

std::vector<RefPtr<Node>> buttonsBelow(Node* node) {
    std::vector<RefPtr<Node>> buttons;
    for (Node* child : node->getChildren()) {
        if (!child->isVisible()) continue;
        const auto* widget = dynamic_cast<Widget*>(child);
        if (widget && widget->isTouchEnabled()) buttons.emplace_back(child);
        for (const RefPtr<Node>& button : buttonsBelow(child)) buttons.push_back(button);
    }
    return buttons;
}
std::vector<RefPtr<Node>> buttonsOnScreen() {
    return buttonsBelow(Director::getInstance()->getRunningScene());
}

class TeamWayOutTest : public TeamFixture {
protected:
    virtual CardsAndFlag usedNow() const { return {usedTeam(), game->myMaster->army->name}; }
    virtual CardsAndFlag storedNow() { return {storedTeam(0), storedFlag(0)}; }
    virtual void openScreen() { openTeams(); }

    // Logs in a new player, who moves a card and chooses another flag. Neither has been saved yet.
    void changeTeam() {
        startAs();
        game->loginAwards.clear();  // they would cover the screen
        prepareConquest();
        openScreen();
        drag(teamSlots[0], teamSlots[1]);
        chooseAnotherFlag();
        ASSERT_EQ(usedNow().first, shownTeam());
        ASSERT_NE(usedNow(), storedNow());
    }
    void chooseAnotherFlag() const {
        const CardsAndFlag before = usedNow();
        tap(rightArrow);
        if (usedNow() == before) tap(leftArrow);  // it was the last flag on the right
    }

    // Taps all places. Returns the paths that continue with a new button, if the team screen is still open.
    std::vector<Path> follow(const Path& path) {
        CardsAndFlag beforeLastTap;
        std::vector<RefPtr<Node>> oldButtons;
        for (const Vec2& place : path.places) {
            beforeLastTap = usedNow();
            oldButtons = buttonsOnScreen();
            tap(place);
            play(0.5f);
        }
        if (stage() != Stage::TeamFormation) {
            nextScreens.insert(stage());
            EXPECT_EQ(storedNow(), beforeLastTap);
            return {};
        }
        std::vector<Path> longer;
        for (const RefPtr<Node>& button : buttonsOnScreen()) {
            if (std::ranges::count(oldButtons, button) > 0) continue;
            longer.push_back({path.names + " " + button->getName(), path.places});
            longer.back().places.push_back(middleOf(button.get()));
        }
        return longer;
    }
    void followAllPaths(size_t mostTaps) {
        // The slots are not buttons, so they have to be listed here. The last path is the screen itself.
        std::vector<Path> paths{{"first slot", {teamSlots[0]}},
                                {"second slot", {teamSlots[1]}},
                                {"last slot", {teamSlots[3]}},
                                {"", {}}};
        while (!paths.empty()) {
            const Path path = paths.back();
            paths.pop_back();
            SCOPED_TRACE(path.names);
            changeTeam();
            const std::vector<Path> longer = follow(path);
            if (path.places.size() < mostTaps) paths.insert(paths.end(), longer.begin(), longer.end());
        }
        EXPECT_TRUE(nextScreens.contains(Stage::Store));
        EXPECT_GE(nextScreens.size(), 3u);
    }
    void expectSavedWhenWindowCloses() {
        changeTeam();
        const CardsAndFlag changed = usedNow();
        Game::leaveScreen();
        EXPECT_EQ(storedNow(), changed);
    }

    std::set<int> nextScreens;
};

TEST_F(TeamWayOutTest, ClosingTheWindowSavesTheTeam) {
    expectSavedWhenWindowCloses();
}

TEST_F(TeamWayOutTest, EveryWayToAnotherScreenSavesTheTeam) {
    followAllPaths(2);
}

// The same for the team of the arena, which the server stores together with the run.
class ArenaTeamWayOutTest : public TeamWayOutTest {
protected:
    CardsAndFlag usedNow() const override {
        return {written(game->arenaSelectedCards), game->arenaTeamIndex};
    }
    CardsAndFlag storedNow() override {
        const JsonDocument record = stored();
        return {written(record["pve"]["order"].places<std::string>()), record["pve"]["flag"].text()};
    }
    void openScreen() override {
        game->arenaSubMode = ArenaOpponent::Computer;
        requests->send_checkArena("pve");
        play(1.5f);
    }
};

TEST_F(ArenaTeamWayOutTest, ClosingTheWindowSavesTheTeam) {
    expectSavedWhenWindowCloses();
}

TEST_F(ArenaTeamWayOutTest, EveryWayToAnotherScreenSavesTheTeam) {
    followAllPaths(3);  // for example: give up the run, confirm, claim the reward
}

}  // namespace
