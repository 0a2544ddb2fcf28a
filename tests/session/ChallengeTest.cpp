// Unlocking the floors of a city's challenge, and reopening their rooms.
#include "ChallengeFixture.h"

namespace {

class ChallengeTest : public ChallengeFixture {};

TEST_F(ChallengeTest, ThePlusButtonsOpenTheShop) {
    const struct {
        const char *plusButton, *goods;
    } cases[] = {{.plusButton = moreSoulsButton, .goods = "Jar of souls"},
                 {.plusButton = buyGoldButton, .goods = "Purse"}};
    for (const auto& one : cases) {
        // Entering again for each button logs in a new player, so the shop left open by the first
        // case cannot help the second.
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
        // The patch comes last in the list of records, so it replaces the 5000 gold of `conqueror`
        // or the 100 diamonds of the floor's record.
        enter(locked, format(R"({"%s":%d})", way.currency, way.price - 1));
        tapAndWait(way.button);
        EXPECT_TRUE(isShown(way.refusalWithOneTooFew));

        // A new player with exactly the price must end with nothing left. The refused attempt
        // before cannot influence this one.
        enter(locked, format(R"({"%s":%d})", way.currency, way.price));
        tap(way.button);
        awaitShown(fightRoomButton);
        // Unlocking opens only the first room. The other four stay locked.
        EXPECT_EQ(rooms(), "10000");
        EXPECT_EQ(ownedInGame()[way.currency], 0);
        expectServerAgrees();
    }
}

TEST_F(ChallengeTest, ReopeningARoomCostsDiamonds) {
    enter({.status = ChallengeStatus::Passed, .firstRoom = roomWithoutBonus});
    // The balance is read before the tap, because reopening changes it.
    const int price = game->refreshChallengeRoomDiamond, diamonds = ownedOnServer()["diamond"];
    EXPECT_EQ(textIn(reopenPriceText), std::to_string(price));
    tapAndWait(reopenRoomButton);
    EXPECT_EQ(rooms(), "10000");
    EXPECT_EQ(ownedOnServer()["diamond"], diamonds - price);
    EXPECT_FALSE(isShown(reopenRoomButton));
    winRoom();
    // The victory turns the first digit from 1 to 2 and opens the next room, which turns the
    // second digit from 0 to 1.
    EXPECT_EQ(rooms(), "21000");
}

TEST_F(ChallengeTest, TheReopenButtonReopensTheDisplayedRoom) {
    // The patch makes the third room passed as well, without its bonus, so two rooms can be
    // reopened and the button has to pick the right one.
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
