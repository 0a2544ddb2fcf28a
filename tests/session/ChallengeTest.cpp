#include <algorithm>

#include "CityFixture.h"
#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardBase.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/PlayLayer.h"
#include "Numbers.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/skeleton/Spine.h"
#include "host/NodeTree.h"

namespace {

constexpr const char *openRoom = R"({"status":1})", *passedRoom = R"({"status":2})";
constexpr const char* passedRoomWithScore = R"({"status":2,"score":1})";
constexpr int allClaims = 3;  // how often the box can be opened before the player has to wait
constexpr Vec2 firstSlot{354, 519}, lastSlot{784, 269};  // of the team screen

class ChallengeTest : public CityFixture {
protected:
    // Opens the challenge screen. `floorStatus` and `claims` describe the first floor, and `firstRoom` is the
    // saved state of its first room.
    void enter(ChallengeStatus::Value floorStatus, int claims, const char* firstRoom) {
        logInAs({guidesSeen(), conqueror,
                 format(R"({"diamond":100,"cities":{"0":{"floors":{"1":{"status":%d,"claims":%d,
                     "refill":%ld,"rooms":{"1":%s,"2":{},"3":{},"4":{},"5":{}}},"2":{},"3":{},"4":{}}}}})",
                        floorStatus, claims, game->getTimeStampStr() + 3600, firstRoom)});
        openCity("0", Stage::CityHub);
        tap(challengeButton);
        play(2);
        ASSERT_EQ(stage(), Stage::Challenge);
    }
    void winRoom() {
        std::string bonus = "Bonus: " + textOf(shown(bonusText));
        if (isShown(secondBonusText)) bonus += "\n" + textOf(shown(secondBonusText));
        tap(fightRoomButton);
        skipStory(Stage::TeamFormation);
        EXPECT_TRUE(isShown(bonus)) << bonus;
        fight(Outcome::Victory);
        skipStory(Stage::Challenge);
        play(3);
    }
    static bool isBoxBurning() {
        const Node* box = shown(floorBox);
        const auto isLight = [box](const Node* one) {
            return dynamic_cast<const Spine*>(one) && one->isVisible() &&
                   one->getPosition() == box->getPosition();
        };
        return std::ranges::any_of(box->getParent()->getChildren(), isLight);
    }
    static void openBox() {
        tap(floorBox);
        play(1);
        for (int i = 0; i < 8 && isShown("HuoDeNew.csb"); ++i) {  // a new hero covers the awards
            tap("OK");
            play(1);
        }
    }
    ChallengeUserData& floor() { return game->getTargetIndexCurentCityData("0")->challenges.at("1"); }
    // One digit for each room: 0 locked, 1 open, 2 passed.
    std::string rooms() {
        std::string statuses;
        for (const auto& [key, room] : floor().rooms) statuses += std::to_string(room.status);
        return statuses;
    }
};

TEST_F(ChallengeTest, TheBoxOpensAfterAllFiveRooms) {
    enter(ChallengeStatus::Open, allClaims, openRoom);
    tap(floorBox);
    play(1);
    EXPECT_TRUE(isShown(translated("宝箱奖励内容"))) << "the content of the box";
    tap("OK");
    play(1);
    for (const char* expectedRooms : {"21000", "22100", "22210", "22221", "22222"}) {
        SCOPED_TRACE(expectedRooms);
        change(R"({"stamina":90})");
        winRoom();
        EXPECT_EQ(rooms(), expectedRooms);
    }

    openBox();
    EXPECT_TRUE(isBoxBurning());
    tap(besideText);
    play(9);
    EXPECT_FALSE(isBoxBurning());
    EXPECT_EQ(rooms(), "10000");
    EXPECT_TRUE(isShown("2/3"));
    EXPECT_TRUE(isShown(fightRoomButton));
    expectBothSidesAgree();
}

TEST_F(ChallengeTest, ThePlayerCanLeaveWhileTheRoomsAreLockedAgain) {
    enter(ChallengeStatus::Passed, allClaims, passedRoom);
    openBox();
    tap(besideText);
    play(2);
    tap(barBackButton);
    play(2);
    EXPECT_EQ(stage(), Stage::CityHub);
}

std::vector<int> lifeOf(const Army* army) {
    std::vector<int> lives;
    for (const CardSprite* card : army->cards) lives.push_back(card->currentHp);
    return lives;
}

TEST_F(ChallengeTest, ABorrowedTeamIsReturnedAfterTheBattle) {
    auto nextFighters = [this] {  // copied as the next battle copies them
        const RefPtr<Master> side = new Master(game->myMaster);
        side->release();
        return Master::slotIds(side->army);
    };
    for (Outcome outcome : {Outcome::Victory, Outcome::Defeat}) {
        enter(ChallengeStatus::Open, allClaims, openRoom);
        change(R"({"cities":{"1":{"status":2}},"teams":[{"cards":["1_card","","",""],"flag":"1"}]})");
        logIn();
        openCity("0", Stage::Challenge);
        const auto own = nextFighters();
        for (CardBase* card : game->allCardBase) card->lv = 9;  // lent heroes must ignore this level
        tap(fightRoomButton);
        skipStory(Stage::TeamFormation);
        EXPECT_TRUE(isShown("Bonus: Keep all 4 alive until turn 13"));
        EXPECT_NE(nextFighters(), own);
        EXPECT_EQ(game->specialMaster->army->cards.front()->lv, 1);
        const auto lent = Master::slotIds(game->specialMaster->army);
        drag(firstSlot, lastSlot);
        EXPECT_EQ(Master::slotIds(game->specialMaster->army), lent) << "Lent heroes cannot be moved.";
        tap(leftArrow);  // the flag of Larkhaven, which strengthens these heroes
        play(0.5f);
        const auto lives = lifeOf(game->specialMaster->army);
        startFight();
        ASSERT_TRUE(battle());
        EXPECT_EQ(lifeOf(battle()->ownArmy), lives) << "The battle uses the values of the team screen.";
        endFight(outcome);
        skipStory(Stage::Challenge);
        EXPECT_EQ(nextFighters(), own);
        EXPECT_EQ(stored()["cards"]["1_card"]["exp"].number(), 0) << "The player's own hero did not fight.";
    }
}

TEST_F(ChallengeTest, ThePlusButtonsOpenTheShop) {
    for (const auto& [plus, goods] :
         {std::pair(moreSoulsButton, "Jar of souls"), std::pair(buyGoldButton, "Purse")}) {
        enter(ChallengeStatus::Open, allClaims, openRoom);
        tap(plus);
        play(1);
        EXPECT_TRUE(isShown(goods));
    }
}

TEST_F(ChallengeTest, AFloorCanBeUnlockedWithGoldOrDiamonds) {
    for (const char* currency : {"coin", "diamond"}) {
        SCOPED_TRACE(currency);
        const bool isGold = std::string(currency) == "coin";
        const char* button = isGold ? unlockForGoldButton : unlockForDiamondsButton;
        const int price = isGold ? game->unlockChallengeFloorCoin : game->unlockChallengeFloorDiamond;
        enter(ChallengeStatus::Locked, 0, "{}");
        change(format(R"({"%s":%d})", currency, price - 1));
        logIn();
        openCity("0", Stage::Challenge);
        tap(button);
        play(1);
        EXPECT_TRUE(isShown(format(isGold ? "You have %d gold. This floor costs more."
                                          : "You need more diamonds to unlock this floor.",
                                   game->myMaster->coin)));

        change(format(R"({"%s":%d})", currency, price));
        logIn();
        openCity("0", Stage::Challenge);
        tap(button);
        play(8);
        EXPECT_EQ(rooms(), "10000");
        EXPECT_TRUE(isShown(fightRoomButton));
        EXPECT_EQ(ownedThere()[currency], 0);
        EXPECT_EQ(ownedHere()[currency], 0);
    }
}

TEST_F(ChallengeTest, ReopeningARoomCostsDiamonds) {
    enter(ChallengeStatus::Passed, allClaims, passedRoomWithScore);
    EXPECT_EQ(textOf(shown(reopenPriceText)), std::to_string(game->refreshChallengeRoomDiamond));
    tap(reopenRoomButton);
    play(1);
    EXPECT_EQ(rooms(), "10000");
    EXPECT_EQ(ownedThere()["diamond"], 100 - game->refreshChallengeRoomDiamond);
    EXPECT_FALSE(isShown(reopenRoomButton));
    winRoom();
    EXPECT_EQ(rooms(), "21000");
}

TEST_F(ChallengeTest, TheButtonReopensTheRoomOnTheScreen) {
    enter(ChallengeStatus::Passed, allClaims, passedRoomWithScore);
    change(format(R"({"cities":{"0":{"floors":{"1":{"rooms":{"3":%s}}}}}})", passedRoomWithScore));
    logIn();
    openCity("0", Stage::Challenge);
    const Json table = game->challengeConfig.json()["0"]["1"];
    tap(table["rooms"]["3"]["name"].text());
    tap(table["name"].text());  // the floor's name, which shows its first room again
    tap(reopenRoomButton);
    play(1);
    EXPECT_EQ(rooms(), "10200");
    tap(table["rooms"]["3"]["name"].text());
    tap(reopenRoomButton);
    play(1);
    EXPECT_EQ(rooms(), "10100");
}

TEST_F(ChallengeTest, RewardClaimsRefillWhileTheScreenIsOpen) {
    enter(ChallengeStatus::Passed, 1, passedRoom);
    EXPECT_TRUE(isShown("1/3"));
    for (const char* claims : {"2/3", "3/3"}) {
        EXPECT_TRUE(isShown(countdownText));
        floor().freshAwardCntTime = static_cast<int>(game->getTimeStampStr());
        play(1.5f);
        EXPECT_TRUE(isShown(claims));
    }
    EXPECT_FALSE(isShown(countdownText)) << "All claims are back, so there is no countdown.";
}

}  // namespace
