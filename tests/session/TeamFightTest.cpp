// Starting a fight on the team screen. `TeamFixture` explains how these tests write a team: "12-3".
#include <chrono>
#include <limits>
#include <thread>

#include "CoreFight/PlayLayer.h"
#include "TeamFixture.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "engine/base/Format.h"

namespace {

class TeamFightTest : public TeamFixture {
protected:
    static constexpr const char* fullTeam =
        R"({"teams":[{"cards":["1_card","2_card","3_card","5_card"],"flag":"0"}]})";

    // Opens the team screen at the step of the battle guide that asks for a tap on the start button.
    void openTeamWithGuideAtStartButton() {
        constexpr int stepAfterStartButton = 11;
        game->guideFlags = {{"conquer", 1}};
        game->isFunctionGuide = true;
        prepareConquest();
        openTeams();
        MaskLayer::getInstance()->DetachMaskLayer();
        MaskLayer::getInstance()->guideStep = stepAfterStartButton;
    }
};

// The game reports the end of the guide before it starts the fight. Both replies are late here, so they
// arrive between the taps.
TEST_F(TeamFightTest, RepeatedTapsStartOnlyOneFight) {
    constexpr const char* halfASecondLate = R"({"do":"late","seconds":0.5})";
    constexpr int stamina = 50, never = std::numeric_limits<int>::max();
    startAs(fullTeam);
    changeAndLogIn(format(R"({"stamina":%d,"next_recover_stamina_time":%d})", stamina, never));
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
TEST_F(TeamFightTest, ChoosingAFlagLateDoesNotBlockTheFight) {
    constexpr int secondFinger = 1;
    startAs(fullTeam);
    prepareConquest();
    openTeams();
    spoil("api/dungeon/start", late);
    const Vec2 flag{330, 45}, start = placeOf(startButton);
    finger(TouchPhase::Began, flag);
    finger(TouchPhase::Began, start, secondFinger);
    finger(TouchPhase::Ended, start, secondFinger);
    finger(TouchPhase::Ended, flag);
    awaitStage(Stage::BattleLoading);
}

class FightingTeamTest : public TeamFightTest {
protected:
    FightingTeamTest() { startAs(fighter); }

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
        const int pointsOfPlayer = game->myMaster->nature.front();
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
            << "The flag gives the same armour as on the team screen.";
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
