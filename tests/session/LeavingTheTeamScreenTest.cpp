// Every way out of the team screen must save the team. The test finds the ways itself: it taps every button
// on the screen, and every button that appears then, until a tap opens another screen.
#include <set>

#include "TeamFixture.h"
#include "engine/ui/Widget.h"
#include "host/Finger.h"
#include "host/Game.h"

namespace {

struct CardsAndFlag {
    std::string cards, flag;
    bool operator==(const CardsAndFlag&) const = default;
};
std::ostream& operator<<(std::ostream& out, const CardsAndFlag& team) {
    return out << team.cards << " with flag " << team.flag;
}

// Places to tap one after the other.
struct Taps {
    std::string names;
    std::vector<Vec2> places;

    Taps followedBy(const Node* button) const {
        Taps longer = *this;
        longer.names += " " + button->getName();
        longer.places.push_back(middleOf(button));
        return longer;
    }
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

class LeavingTheTeamScreenTest : public TeamFixture {
protected:
    virtual CardsAndFlag teamInGame() const { return {usedTeam(), game->myMaster->army->name}; }
    virtual CardsAndFlag teamOnServer() { return {storedTeam(0), storedFlag(0)}; }
    virtual void openScreen() { openTeams(); }

    // Logs in a new player, who moves a card and chooses another flag. Neither has been saved yet.
    void changeTeam() {
        startAs();
        game->loginAwards.clear();  // they would cover the screen
        prepareConquest();          // the start button leads to this fight
        openScreen();
        drag(teamSlots[0], teamSlots[1]);
        chooseAnotherFlag();
        ASSERT_EQ(teamInGame().cards, shownTeam());
        ASSERT_NE(teamInGame(), teamOnServer());
    }
    void chooseAnotherFlag() const {
        const CardsAndFlag before = teamInGame();
        tap(rightArrow);
        if (teamInGame() == before) tap(leftArrow);  // it was the last flag on the right
    }

    // Tries these taps. If the team screen is still open, returns the same taps followed by each button that
    // the last tap has revealed. If another screen has opened, the team must have been saved.
    std::vector<Taps> tryTaps(const Taps& taps) {
        constexpr float secondsToOpenBox = 0.5f;
        CardsAndFlag teamBeforeLastTap;
        std::vector<RefPtr<Node>> buttonsBeforeLastTap;
        for (const Vec2& place : taps.places) {
            teamBeforeLastTap = teamInGame();  // leaving the screen may reset the team in the game
            buttonsBeforeLastTap = buttonsOnScreen();
            tap(place);
            play(secondsToOpenBox);
        }
        if (stage() != Stage::TeamFormation) {
            nextScreens.insert(stage());
            EXPECT_EQ(teamOnServer(), teamBeforeLastTap);
            return {};
        }
        std::vector<Taps> longer;
        for (const RefPtr<Node>& button : buttonsOnScreen()) {
            const bool isNew = std::ranges::count(buttonsBeforeLastTap, button) == 0;
            if (isNew) longer.push_back(taps.followedBy(button.get()));
        }
        return longer;
    }
    void tryAllButtons(size_t mostTaps) {
        const Taps none;  // finds the buttons of the screen itself
        // The slots are not buttons, so the search would not find them.
        std::vector<Taps> untried{none,
                                  {"first slot", {teamSlots[0]}},
                                  {"second slot", {teamSlots[1]}},
                                  {"last slot", {teamSlots[3]}}};
        while (!untried.empty()) {
            const Taps taps = untried.back();
            untried.pop_back();
            SCOPED_TRACE(taps.names);
            changeTeam();
            const std::vector<Taps> longer = tryTaps(taps);
            if (taps.places.size() < mostTaps) untried.insert(untried.end(), longer.begin(), longer.end());
        }
        EXPECT_TRUE(nextScreens.contains(Stage::Store)) << "The search must find the way to the shop.";
        EXPECT_GE(nextScreens.size(), 3u) << "The search must find several ways out.";
    }
    void expectSavedWhenWindowCloses() {
        changeTeam();
        const CardsAndFlag changed = teamInGame();
        Game::leaveScreen();
        EXPECT_EQ(teamOnServer(), changed);
    }

    std::set<int> nextScreens;
};

TEST_F(LeavingTheTeamScreenTest, ClosingTheWindowSavesTheTeam) {
    expectSavedWhenWindowCloses();
}

TEST_F(LeavingTheTeamScreenTest, OpeningAnotherScreenSavesTheTeam) {
    tryAllButtons(2);
}

// The same for the team of the arena, which the server stores together with the run.
class LeavingTheArenaTeamScreenTest : public LeavingTheTeamScreenTest {
protected:
    CardsAndFlag teamInGame() const override {
        return {written(game->arenaSelectedCards), game->arenaTeamIndex};
    }
    CardsAndFlag teamOnServer() override {
        const JsonDocument record = stored();
        return {written(record["pve"]["order"].places<std::string>()), record["pve"]["flag"].text()};
    }
    void openScreen() override {
        game->arenaSubMode = ArenaOpponent::Computer;
        requests->send_checkArena("pve");
        awaitShown(giveUpRunButton);
    }
};

TEST_F(LeavingTheArenaTeamScreenTest, ClosingTheWindowSavesTheTeam) {
    expectSavedWhenWindowCloses();
}

TEST_F(LeavingTheArenaTeamScreenTest, OpeningAnotherScreenSavesTheTeam) {
    tryAllButtons(3);  // for example: give up the run, confirm, claim the reward
}

}  // namespace
