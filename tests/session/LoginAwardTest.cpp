// The awards and the sale that the hub shows after a login.
#include "HubFixture.h"

namespace {

class LoginAwardTest : public HubFixture {
protected:
    // Puts the award straight into the game's list, so call it before openHub().
    void addAward(const char* title) const {
        LoginAward& award = game->loginAwards.emplace_back();
        award.title = title;
        award.award = {{.name = "coin", .count = 5, .kind = "coin"}};
    }
};

TEST_F(LoginAwardTest, AwardsAreShownOneByOne) {
    for (const char* title : {"First", "Second", "Third"}) addAward(title);
    openHub();
    for (const char* title : {"First", "Second", "Third"}) {
        EXPECT_TRUE(isShown(title));
        // Closing one award uncovers the next, so each pass must find its own title and no longer
        // see it afterwards.
        tapAndWait(closeNoticeButton);
        EXPECT_FALSE(isShown(title));
    }
    // This tap reaches the hub only if no award covers it any more.
    tapAndWait(ring::front);
    EXPECT_EQ(stage(), Stage::TeamFormation);
}

TEST_F(LoginAwardTest, TheHeroSaleOfTheArenaComesAfterTheAwards) {
    constexpr int price = 40;
    const std::string shownPrice = std::to_string(price);
    addAward("First");
    game->recommendCardPrice = price;
    game->arenaSelectedCards = {"1_card", "9_card", "3_card", "6_card"};
    openHub();
    // The digits of the price, "40", reveal the sale. They must stay hidden while the award is
    // open.
    EXPECT_FALSE(isShown(shownPrice));
    tapAndWait(closeNoticeButton);
    EXPECT_TRUE(isShown(shownPrice));
    tapAndWait(barBackButton);
    EXPECT_FALSE(isShown(shownPrice));
}

}  // namespace
