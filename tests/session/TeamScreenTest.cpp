// The screen on which players choose their teams: dragging cards, choosing flags and starting a fight.
// `TeamFixture` explains how these tests write a team: "12-3".
//
// When the player chooses another flag, the game only saves the cards of the team. It saves the flag when the
// player opens another team, leaves the screen or starts a fight.
#include "TeamFixture.h"

#include <chrono>
#include <functional>
#include <thread>

#include "CoreFight/PlayLayer.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "engine/base/Format.h"

namespace {

class TeamScreenTest : public TeamFixture {
protected:
    static constexpr const char* fullTeam =
        R"({"teams":[{"cards":["1_card","2_card","3_card","5_card"],"flag":"0"}]})";
};

// --- Dragging cards

// Each of these functions drags the first card to the last slot, while something else happens.

void dragWithTwoFingers() {
    constexpr int secondFinger = 1;
    Player::finger(TouchPhase::Began, teamSlots[0]);
    Player::finger(TouchPhase::Began, teamSlots[1], secondFinger);
    Player::finger(TouchPhase::Moved, teamSlots[3], secondFinger);
    Player::finger(TouchPhase::Moved, teamSlots[3]);
    Player::finger(TouchPhase::Ended, teamSlots[3], secondFinger);
    Player::finger(TouchPhase::Ended, teamSlots[3]);
}

void dragWhileReplyArrives() {
    Player::finger(TouchPhase::Began, teamSlots[0]);
    Player::finger(TouchPhase::Moved, teamSlots[2]);
    Player::tap(leftArrow);  // chooses another flag, which saves the cards
    Player::finger(TouchPhase::Moved, teamSlots[3]);
    Player::finger(TouchPhase::Ended, teamSlots[3]);
}

void dragBeforeReplyArrives(Player& player) {
    constexpr int secondFinger = 1;
    player.spoil("api/card/set_team", late);
    const Vec2 arrow = Player::placeOf(leftArrow);
    Player::finger(TouchPhase::Began, teamSlots[0]);
    Player::finger(TouchPhase::Began, arrow, secondFinger);
    Player::finger(TouchPhase::Ended, arrow, secondFinger);
    Player::finger(TouchPhase::Moved, teamSlots[3]);
    Player::finger(TouchPhase::Ended, teamSlots[3]);
    Player::settle();
}

TEST_F(TeamScreenTest, DraggingNeverLosesOrDuplicatesACard) {
    const auto& slots = teamSlots;
    constexpr Vec2 besideSlots{1000, 700}, outsideWindow{-300, 900};
    const struct {
        const char* what;
        std::function<void()> dragCard;
        const char* expectedTeam;
    } cases[] = {
        {"to an empty slot", [&] { drag(slots[0], slots[3]); }, "-231"},
        {"to another card", [&] { drag(slots[0], slots[1]); }, "213-"},
        {"to no slot", [&] { drag(slots[0], besideSlots); }, "123-"},
        {"out of the window", [&] { drag(slots[0], outsideWindow); }, "123-"},
        {"a phone call cancels the touch", [&] { drag(slots[0], slots[3], TouchPhase::Cancelled); }, "123-"},
        {"only the first of two fingers moves a card", dragWithTwoFingers, "-231"},
        {"a reply ends the drag, because it creates all cards again", dragWhileReplyArrives, "123-"},
        {"a reply arrives after the drag", [&] { dragBeforeReplyArrives(*this); }, "-231"},
    };
    constexpr float secondsUntilCardRests = 0.3f;
    for (const auto& one : cases) {
        SCOPED_TRACE(one.what);
        startAs();
        ASSERT_EQ(shownTeam(), "123-");
        one.dragCard();
        play(secondsUntilCardRests);
        EXPECT_EQ(shownTeam(), one.expectedTeam);
        tap(rightArrow);  // chooses another flag, which saves the cards
        EXPECT_EQ(shownTeam(), one.expectedTeam);
        EXPECT_EQ(usedTeam(), one.expectedTeam);
        EXPECT_EQ(storedTeam(0), one.expectedTeam);
    }
}

// --- Saving

TEST_F(TeamScreenTest, EachTeamKeepsItsOwnFlag) {
    constexpr const char *oldFlag = "2", *newFlag = "0", *flagOfSecondTeam = "3";
    tap(leftArrow);  // to the new flag
    EXPECT_EQ(storedTeam(0), "123-");
    EXPECT_EQ(storedFlag(0), oldFlag) << "The new flag must only be saved when another team is opened.";
    tap("Team 2");
    EXPECT_EQ(storedFlag(0), newFlag);
    EXPECT_EQ(shownTeam(), "-6--");
    EXPECT_EQ(usedTeam(), "-6--");
    tap("Team 1");
    EXPECT_EQ(shownTeam(), "123-");
    EXPECT_EQ(storedTeam(1), "-6--");
    EXPECT_EQ(storedFlag(1), flagOfSecondTeam);
}

TEST_F(TeamScreenTest, ARefusedSaveKeepsTheChangesOnTheScreen) {
    drag(teamSlots[0], teamSlots[3]);
    for (const char* button : {"Team 2", backButton}) {
        SCOPED_TRACE(button);
        spoil("api/card/set_team", refusal);
        tapAndWait(button);
        closeRefusal();
        EXPECT_EQ(stage(), Stage::TeamFormation);
        EXPECT_EQ(shownTeam(), "-231");
    }
    tap("Team 2");
    EXPECT_EQ(shownTeam(), "-6--");
    EXPECT_EQ(storedTeam(0), "-231");
}

TEST_F(TeamScreenTest, TheScreenCanBeClosedWithAnEmptyTeam) {
    for (const char* emptyTeam : {"Team 3", "Team 4"}) {
        tapAndWait(emptyTeam);
        EXPECT_EQ(shownTeam(), "----");
    }
    tap(backButton);
    EXPECT_TRUE(playUntil([] { return stage() != Stage::TeamFormation; }));
    logInAgain();
    EXPECT_EQ(usedTeam(), "123-") << "The next fight needs a team with cards.";
}

// --- Flags and reminders

TEST_F(TeamScreenTest, HoldingAFlagExplainsItWithoutChoosingIt) {
    constexpr Vec2 flag{420, 45};
    constexpr const char* explanation = "junqiXQ.csb";
    finger(TouchPhase::Began, flag);
    awaitShown(explanation);
    EXPECT_TRUE(isShown("junqiXQ1.csb")) << "the frame around the explanation";
    finger(TouchPhase::Ended, flag);
    awaitHidden(explanation);
    EXPECT_EQ(game->myMaster->army->name, "2");
}

// Before a fight, this screen reminds the player of their tasks.
TEST_F(TeamScreenTest, ATaskReminderIsShownOnce) {
    constexpr const char* reminder = "renwuneirong2.csb";
    game->remindTaskList.pushBack(autoreleased(new TaskInfo));
    openTeams();
    EXPECT_TRUE(isShown(reminder));
    awaitHidden(reminder);
    openTeams();
    EXPECT_FALSE(isShown(reminder));
}

// --- Releasing cards in the picker

class TeamPickerTest : public TeamScreenTest {
protected:
    std::string nameOf(const char* card) const { return game->getTargetIndexCardBase(card)->name; }
    int copiesOf(const char* card) const { return game->myMaster->getMyTargetIndexCardBase(card)->num; }

    // Each tap on an empty slot opens the picker, in which the player chooses a card.
    void openReleaseTab(Vec2 emptySlot, const char* card) const {
        tapAndWait(emptySlot);
        tapAndWait(nameOf(card));
        tapAndWait(releaseTab);
    }
    template <typename NameOrPlace>
    static void addToTeam(Vec2 emptySlot, const NameOrPlace& card) {
        tapAndWait(emptySlot);
        tapAndWait(card);
        tapAndWait(addToTeamButton);
    }
    static void removeFromTeam(Vec2 slot) {
        tapAndWait(slot);
        tapAndWait(removeFromTeamButton);
    }
};

// The screen shows two copies of card 1, but only one of them has been saved. The player releases the other.
TEST_F(TeamPickerTest, ReleasedCopiesLeaveTheTeam) {
    startAs(R"({"cards":{"1_card":{"num":2,"lv":4},"6_card":{"num":3}},
        "teams":[{"cards":["1_card","2_card","",""],"flag":"0"}]})");
    addToTeam(teamSlots[2], firstCard);
    ASSERT_EQ(shownTeam(), "121-");
    openReleaseTab(teamSlots[3], "6_card");
    tapAndWait(releaseSparesOfAllCardsButton);
    tapAndWait(okButton);
    EXPECT_EQ(copiesOf("1_card"), 1);
    EXPECT_EQ(usedTeam(), "12--");
}

// The reply to the release contains the stored team, which must not replace the team on the screen.
TEST_F(TeamPickerTest, ReleasingACardInThePickerDoesNotChangeTheTeam) {
    startAs(R"({"teams":[{"cards":["1_card","2_card","",""],"flag":"0"}]})");
    removeFromTeam(teamSlots[0]);
    addToTeam(teamSlots[0], nameOf("3_card"));
    ASSERT_EQ(shownTeam(), "32--");
    openReleaseTab(teamSlots[2], "1_card");
    tapAndWait(releaseOneButton);
    tapAndWait(okButton);
    letMessageFade();
    EXPECT_EQ(copiesOf("1_card"), 0);
    EXPECT_EQ(usedTeam(), "32--");
}

// --- Starting a fight

class GuidedTeamTest : public TeamScreenTest {
protected:
    // Opens the team in the middle of the guide for battles, which now asks for a tap on the start button.
    void openTeamWithGuideAtStartButton() {
        constexpr int lastStep = 11;  // follows the step that points at the start button
        game->guideFlags = {{"conquer", 1}};
        game->isFunctionGuide = true;
        prepareConquest();
        openTeams();
        MaskLayer::getInstance()->DetachMaskLayer();
        MaskLayer::getInstance()->guideStep = lastStep;
    }
};

// The game reports the end of the guide before it starts the fight. Both replies are late here, so they
// arrive between the taps.
TEST_F(GuidedTeamTest, ImpatientTapsStartAFightOnlyOnce) {
    constexpr const char* halfASecondLate = R"({"do":"late","seconds":0.5})";
    constexpr int stamina = 50;
    startAs(fullTeam);
    changeAndLogIn(format(R"({"stamina":%d,"next_recover_stamina_time":2147483647})", stamina));
    openTeamWithGuideAtStartButton();
    spoil("api/charactor/turn_guide_flags", halfASecondLate);
    spoil("api/dungeon/start", halfASecondLate);
    const Vec2 start = placeOf(startButton);
    constexpr int taps = 30;
    constexpr std::chrono::milliseconds pause{20};
    for (int i = 0; i < taps; ++i) {
        tapWithoutWaiting(start);
        std::this_thread::sleep_for(pause);  // The server delays its replies in real time.
    }
    awaitStage(Stage::BattleLoading);
    EXPECT_EQ(ownedOnServer()["stamina"], stamina - game->getCurrentConquerStamina("1", 1));
}

// The player puts one finger on a flag, starts the fight with another one, and then releases the flag.
TEST_F(TeamScreenTest, ChoosingAFlagTooLateDoesNotBlockTheFight) {
    startAs(fullTeam);
    prepareConquest();
    openTeams();
    spoil("api/dungeon/start", late);
    constexpr int secondFinger = 1;
    const Vec2 flag{330, 45}, start = placeOf(startButton);
    finger(TouchPhase::Began, flag);
    finger(TouchPhase::Began, start, secondFinger);
    finger(TouchPhase::Ended, start, secondFinger);
    finger(TouchPhase::Ended, flag);
    awaitStage(Stage::BattleLoading);
}

class FightingTeamTest : public TeamScreenTest {
protected:
    FightingTeamTest() { startAs(fighter); }

    static void startFight() {
        tap(startButton);
        if (isShown(okButton)) tap(okButton);  // starts although slots are empty
        awaitBattle();
    }
    // Logs in a new player, whose next battle has this type.
    void prepareFight(int type) {
        startAs(fighter);
        if (type == FightType::CityWar) {
            requests->send_CityWarInfo();
            settle();
            requests->send_SearchOppentInfo();  // finds a player whom this one can raid
            settle();
        }
        prepareConquest();
        game->fightType = type;
        if (type != FightType::Conquest) game->currentCityId = "0";
        game->challengeFloor = "1";
        game->challengeRoom = "2";  // In the first room, the player fights with a lent team.
    }
    static std::string fightingTeam() { return written(Master::slotIds(battle()->ownArmy)); }
    static void expectEnemyWithoutPlayersElements() {
        const int pointsOfPlayer = CGameData::getInstance()->myMaster->nature.front();
        EXPECT_NE(battle()->enemyMaster->nature.front(), pointsOfPlayer);
    }

    // Gives a player element points and opens the second room of a challenge.
    static constexpr const char* fighter = R"({"nature":[7,7,7,7,7,7],
        "cities":{"0":{"floors":{"1":{"status":1,"rooms":{"1":{"status":1},"2":{"status":1}}}}}}})";
};

TEST_F(FightingTeamTest, EveryTypeOfFightUsesTheShownTeamAndFlag) {
    const struct {
        const char* what;
        int type;
    } fights[] = {{"a stage", FightType::Conquest},
                  {"a replay", FightType::Replay},
                  {"a room", FightType::ChallengeRoom},
                  {"the city war", FightType::CityWar}};
    for (const auto& fight : fights) {
        SCOPED_TRACE(fight.what);
        prepareFight(fight.type);
        openTeams();
        tap("Team 2");
        tap(leftArrow);  // from flag 3 to flag 2
        drag(teamSlots[1], teamSlots[0]);
        const int armour = game->myMaster->army->getArror();
        startFight();
        EXPECT_EQ(fightingTeam(), "6---");
        EXPECT_EQ(battle()->ownArmy->getArror(), armour)
            << "The flag gives the same armour as on this screen.";
        expectEnemyWithoutPlayersElements();
        EXPECT_EQ(storedTeam(1), "6---");
        EXPECT_EQ(storedFlag(1), "2");
        EXPECT_EQ(storedTeam(0), "123-") << "The first team stays the same.";
    }
}

TEST_F(FightingTeamTest, TheArenaHasItsOwnTeamAndFlag) {
    change(R"({"pve":{"flag":"0"},"teams":[{"cards":["1_card","","",""],"flag":"3"}]})");
    requests->send_checkArena("pve");
    awaitShown(giveUpRunButton);
    tap(rightArrow);  // the next flag of a conquered city
    drag(teamSlots[1], teamSlots[0]);
    startFight();
    EXPECT_EQ(fightingTeam(), "2135");
    expectEnemyWithoutPlayersElements();
    EXPECT_EQ(game->arenaTeamIndex, "2");
    EXPECT_EQ(stored()["pve"]["flag"].text(), "2");
}

}  // namespace
