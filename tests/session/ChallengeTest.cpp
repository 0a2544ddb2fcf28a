// The challenge of a city: each floor has five rooms, one battle in each, and a reward box for all five.
#include <algorithm>

#include "CityFixture.h"
#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardBase.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/PlayLayer.h"
#include "Tools/MultiLanguageTools.h"
#include "engine/skeleton/Spine.h"

namespace {

constexpr const char *lockedRoom = "{}", *openRoom = R"({"status":1})", *passedRoom = R"({"status":2})";
// The player has won, but missed the room's bonus. The room can be reopened for another attempt.
constexpr const char* roomWithoutBonus = R"({"status":2,"score":1})";

struct Floor {
    ChallengeStatus::Value status = ChallengeStatus::Open;
    const char* firstRoom = openRoom;
    int claims = 3;  // how many more times the box can be opened before the player has to wait
};

class ChallengeTest : public CityFixture {
protected:
    // Logs in a new player and opens the first floor. `patch` changes the player's record first.
    void enter(const Floor& first, const std::string& patch = "{}") {
        const long nextClaim = game->getTimeStampStr() + 3600;
        const std::string firstFloor =
            format(R"({"status":%d,"claims":%d,"refill":%ld,"rooms":{"1":%s,"2":{},"3":{},"4":{},"5":{}}})",
                   first.status, first.claims, nextClaim, first.firstRoom);
        const std::string floors = R"({"1":)" + firstFloor + R"(,"2":{},"3":{},"4":{}})";
        logInAs(
            {guidesSeen(), conqueror, R"({"diamond":100,"cities":{"0":{"floors":)" + floors + "}}}", patch});
        openCity("0", Stage::CityHub);
        tap(challengeButton);
        awaitStage(Stage::Challenge);
        letPanelsSlideIn();
    }
    void winRoom() {
        std::string bonus = "Bonus: " + textIn(bonusText);
        if (isShown(secondBonusText)) bonus += "\n" + textIn(secondBonusText);
        tap(fightRoomButton);
        skipStory(Stage::TeamFormation);
        EXPECT_TRUE(isShown(bonus)) << "The team screen repeats the conditions: " << bonus;
        fight(Outcome::Victory);
        skipStory(Stage::Challenge);
        letPanelsSlideIn();
    }
    ChallengeUserData& floor() { return game->getTargetIndexCurentCityData("0")->challenges.at("1"); }
    // One digit for each room of the floor: 0 locked, 1 open, 2 passed.
    std::string rooms() {
        std::string statuses;
        for (const auto& [number, room] : floor().rooms) statuses += std::to_string(room.status);
        return statuses;
    }
};

// --- The reward box

class ChallengeBoxTest : public ChallengeTest {
protected:
    static void openBox() {
        constexpr const char* newHero = "HuoDeNew.csb";
        constexpr int mostHeroes = 8;
        tapAndWait(floorBox);
        for (int i = 0; i < mostHeroes && isShown(newHero); ++i) tapAndWait("OK");  // they hide the awards
    }
    // The flames are an animation beside the box in the node tree, at the same place.
    static bool isBoxBurning() {
        const Node* box = shown(floorBox);
        return std::ranges::any_of(box->getParent()->getChildren(), [box](const Node* one) {
            return dynamic_cast<const Spine*>(one) && one->isVisible() &&
                   one->getPosition() == box->getPosition();
        });
    }
};

TEST_F(ChallengeBoxTest, TappingAClosedBoxShowsItsContents) {
    enter({});
    tapAndWait(floorBox);
    EXPECT_TRUE(isShown("For all five rooms"));
}

TEST_F(ChallengeBoxTest, TheBoxOpensAfterAllFiveRooms) {
    enter({});
    for (const char* expectedRooms : {"21000", "22100", "22210", "22221", "22222"}) {
        SCOPED_TRACE(expectedRooms);
        change(R"({"stamina":90})");
        winRoom();
        EXPECT_EQ(rooms(), expectedRooms);
    }
    openBox();
    EXPECT_TRUE(isBoxBurning());
    tap(besideText);  // closes the awards
    ASSERT_TRUE(playUntil([] { return !isBoxBurning(); }));
    awaitShown("2/3");  // the claims that are left
    awaitShown(fightRoomButton);
    EXPECT_EQ(rooms(), "10000") << "The floor starts over.";
    expectServerAgrees();
}

TEST_F(ChallengeBoxTest, ThePlayerCanLeaveWhileTheRoomsAreBeingLocked) {
    constexpr float secondsUntilSomeRoomsAreLocked = 2;
    enter({.status = ChallengeStatus::Passed, .firstRoom = passedRoom});
    openBox();
    tap(besideText);
    play(secondsUntilSomeRoomsAreLocked);
    tap(barBackButton);
    awaitStage(Stage::CityHub);
}

TEST_F(ChallengeBoxTest, NewRewardsBecomeAvailableWhileTheScreenIsOpen) {
    enter({.status = ChallengeStatus::Passed, .firstRoom = passedRoom, .claims = 1});
    EXPECT_TRUE(isShown("1/3"));
    for (const char* claims : {"2/3", "3/3"}) {
        EXPECT_TRUE(isShown(countdownText));
        const auto now = static_cast<int>(game->getTimeStampStr());
        floor().freshAwardCntTime = now;  // the next claim is due
        awaitShown(claims);
    }
    EXPECT_FALSE(isShown(countdownText)) << "All claims are back, so there is no countdown.";
}

// --- The team that the first room lends to the player

class LentTeamTest : public ChallengeTest {
protected:
    void openTeam() {
        // The team has the flag of the second city, so the player can also choose the flag of the first one.
        enter({},
              format(R"({"cities":{"1":{"status":%d}},"teams":[{"cards":["1_card","","",""],"flag":"1"}]})",
                     CityStatus::Conquered));
        ownTeam = nextFighters();
        tap(fightRoomButton);
        skipStory(Stage::TeamFormation);
        letPanelsSlideIn();
    }
    // Returns the cards of the next battle. Each battle uses a copy of the player, which contains the lent
    // team if there is one.
    std::vector<std::string> nextFighters() const {
        const RefPtr<Master> copy = owned(new Master(game->myMaster));
        return Master::slotIds(copy->army);
    }
    const Army* lentTeam() const { return game->specialMaster->army; }
    static std::vector<int> lifeOf(const Army* army) {
        std::vector<int> lives;
        for (const CardSprite* card : army->cards) lives.push_back(card->currentHp);
        return lives;
    }

    std::vector<std::string> ownTeam;
};

TEST_F(LentTeamTest, ALentTeamIsReturnedAfterTheBattle) {
    for (Outcome outcome : {Outcome::Victory, Outcome::Defeat}) {
        SCOPED_TRACE(outcome == Outcome::Victory ? "after a victory" : "after a defeat");
        openTeam();
        EXPECT_NE(nextFighters(), ownTeam);
        startFight();
        finishFight(outcome);
        skipStory(Stage::Challenge);
        EXPECT_EQ(nextFighters(), ownTeam);
        EXPECT_EQ(stored()["cards"]["1_card"]["exp"].number(), 0) << "The player's own hero did not fight.";
    }
}

TEST_F(LentTeamTest, TheTeamScreenShowsTheBonusOfTheRoom) {
    openTeam();
    EXPECT_TRUE(isShown("Bonus: Keep all 4 alive until turn 13"));
}

TEST_F(LentTeamTest, LentHeroesCannotBeMoved) {
    openTeam();
    const auto before = Master::slotIds(lentTeam());
    drag(teamSlots[0], teamSlots[3]);
    EXPECT_EQ(Master::slotIds(lentTeam()), before);
}

TEST_F(LentTeamTest, LentHeroesHaveTheirOwnLevels) {
    for (CardBase* card : game->allCardBase) card->lv = 9;
    openTeam();
    EXPECT_EQ(lentTeam()->cards.front()->lv, 1);
}

TEST_F(LentTeamTest, TheChosenFlagStrengthensLentHeroes) {
    openTeam();
    const auto before = lifeOf(lentTeam());
    tapAndWait(leftArrow);  // from the second city's flag to the first one's, which strengthens these heroes
    const auto strengthened = lifeOf(lentTeam());
    EXPECT_NE(strengthened, before);
    startFight();
    EXPECT_EQ(lifeOf(battle()->ownArmy), strengthened);
}

// --- Unlocking and reopening

TEST_F(ChallengeTest, ThePlusButtonsOpenTheShop) {
    const struct {
        const char *plusButton, *goods;
    } cases[] = {{.plusButton = moreSoulsButton, .goods = "Jar of souls"},
                 {.plusButton = buyGoldButton, .goods = "Purse"}};
    for (const auto& one : cases) {
        enter({});
        tapAndWait(one.plusButton);
        EXPECT_TRUE(isShown(one.goods));
    }
}

TEST_F(ChallengeTest, AFloorCanBeUnlockedWithGoldOrDiamonds) {
    const struct {
        const char *currency, *button;
        int price;
        std::string refusalWithOneTooFew;
    } ways[] = {
        {.currency = "coin",
         .button = unlockForGoldButton,
         .price = game->unlockChallengeFloorCoin,
         .refusalWithOneTooFew =
             format("You have %d gold. This floor costs more.", game->unlockChallengeFloorCoin - 1)},
        {.currency = "diamond",
         .button = unlockForDiamondsButton,
         .price = game->unlockChallengeFloorDiamond,
         .refusalWithOneTooFew = "You need more diamonds to unlock this floor."},
    };
    const Floor locked{.status = ChallengeStatus::Locked, .firstRoom = lockedRoom, .claims = 0};
    for (const auto& way : ways) {
        SCOPED_TRACE(way.currency);
        enter(locked, format(R"({"%s":%d})", way.currency, way.price - 1));
        tapAndWait(way.button);
        EXPECT_TRUE(isShown(way.refusalWithOneTooFew));

        enter(locked, format(R"({"%s":%d})", way.currency, way.price));
        tap(way.button);
        awaitShown(fightRoomButton);
        EXPECT_EQ(rooms(), "10000");
        EXPECT_EQ(ownedInGame()[way.currency], 0);
        expectServerAgrees();
    }
}

TEST_F(ChallengeTest, ReopeningARoomCostsDiamonds) {
    enter({.status = ChallengeStatus::Passed, .firstRoom = roomWithoutBonus});
    const int price = game->refreshChallengeRoomDiamond;
    EXPECT_EQ(textIn(reopenPriceText), std::to_string(price));
    tapAndWait(reopenRoomButton);
    EXPECT_EQ(rooms(), "10000");
    EXPECT_EQ(ownedOnServer()["diamond"], 100 - price);
    EXPECT_FALSE(isShown(reopenRoomButton));
    winRoom();
    EXPECT_EQ(rooms(), "21000");
}

TEST_F(ChallengeTest, TheReopenButtonReopensTheDisplayedRoom) {
    enter({.status = ChallengeStatus::Passed, .firstRoom = roomWithoutBonus},
          format(R"({"cities":{"0":{"floors":{"1":{"rooms":{"3":%s}}}}}})", roomWithoutBonus));
    const Json table = game->challengeConfig.json()["0"]["1"];
    const std::string floorName = table["name"].text(), thirdRoom = table["rooms"]["3"]["name"].text();
    ASSERT_EQ(rooms(), "20200");
    tap(thirdRoom);
    tap(floorName);  // shows the first room again
    tapAndWait(reopenRoomButton);
    EXPECT_EQ(rooms(), "10200");
    tap(thirdRoom);
    tapAndWait(reopenRoomButton);
    EXPECT_EQ(rooms(), "10100");
}

}  // namespace
