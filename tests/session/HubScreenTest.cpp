// The hub: its buttons, and what it shows about the player.
#include "HubFixture.h"
#include "Tools/AudioManager.h"
#include "engine/base/Format.h"
#include "engine/scene/Layer.h"

namespace {

class HubScreenTest : public HubFixture {};

TEST_F(HubScreenTest, TheHubPlaysItsMusic) {
    EXPECT_TRUE(AudioManager::getInstance()->getAudioCurrentPath().ends_with("bgm_main.mp3"));
}

// --- Buttons

TEST_F(HubScreenTest, EachButtonOpensItsScreen) {
    const struct {
        const char* button;
        int screen;
    } cases[] = {{heroButton, Stage::Profile},       {cardsButton, Stage::Handbook},
                 {tasksButton, Stage::Tasks},        {packsButton, Stage::CardDraw},
                 {eventsButton, Stage::Activities},  {shopButton, Stage::Store},
                 {chestsButton, Stage::LadderChests}};
    for (const auto& one : cases) {
        SCOPED_TRACE(one.button);
        tap(one.button);
        awaitStage(one.screen);
        openHub();
    }
}

TEST_F(HubScreenTest, EachCurrencyOpensItsShopTab) {
    tap(goldButton);
    awaitStage(Stage::Store);
    EXPECT_EQ(game->storeTab, ShopTab::Gold);
    openHub();
    tap(diamondsButton);
    awaitStage(Stage::Store);
    EXPECT_EQ(game->storeTab, ShopTab::Diamonds);
}

TEST_F(HubScreenTest, ADoubleTapOpensABoxOnce) {
    const auto boxes = [] { return SceneManager::getInctanse()->m_curLayer->getChildren().size(); };
    for (const char* button :
         {chatButton, settingsButton, lettersButton, playerButton, staminaButton, friendsButton}) {
        SCOPED_TRACE(button);
        const auto before = boxes();
        tap(button);
        tap(button);  // the new box covers the button
        EXPECT_EQ(boxes(), before + 1);
        EXPECT_EQ(stage(), Stage::Hub);
        openHub();
    }
}

// When the shop opens, its goods slide under the finger that has just tapped the hub's button. If this finger
// moves, the player must not buy anything by accident.
TEST_F(HubScreenTest, DraggingTheShopsGoodsMovesThemAndBuysNothing) {
    constexpr float distance = 200, secondsUntilGoodsRest = 1;
    const int diamonds = game->myMaster->diamond;
    const Vec2 button = placeOf(shopButton), target = button - Vec2(distance, 0);
    tapAndWait(button);
    ASSERT_EQ(stage(), Stage::Store);
    const float before = placeOf(buyButton).x;
    openHub();
    tap(button);
    drag(button, target, TouchPhase::Cancelled);  // After a cancelled touch, the goods do not glide further.
    play(secondsUntilGoodsRest);
    EXPECT_NEAR(placeOf(buyButton).x, before - distance, 1);
    drag(button, target);
    play(secondsUntilGoodsRest);
    EXPECT_EQ(game->myMaster->diamond, diamonds) << "The player has bought something.";
}

// --- The player

TEST_F(HubScreenTest, TheStaminaDisplayUpdatesAsStaminaRefills) {
    constexpr int tenMinutes = 600;
    const int full = game->myMaster->maxStamina;
    game->myMaster->stamina = full - 1;
    game->nextRecoverStaminaTime = game->getTimeStamp() + tenMinutes;
    tapAndWait(playerButton);
    EXPECT_EQ(textIn(staminaText), format("%d/%d", full - 1, full));
    EXPECT_FALSE(isShown("Full"));
    letTimePass(tenMinutes);
    EXPECT_EQ(textIn(staminaText), format("%d/%d", full, full));
    EXPECT_TRUE(isShown("Full"));
}

// Players may share screenshots of their profile, and a guest's uid is their password.
TEST_F(HubScreenTest, TheProfileDoesNotShowTheUid) {
    tap(playerButton);
    EXPECT_NE(textIn(idText), "");
    EXPECT_EQ(textIn(idText).find(game->myMaster->uid), std::string::npos);
}

TEST_F(HubScreenTest, NoExperienceIsShownAtTheHighestLevel) {
    constexpr int highestLevel = 40;
    const auto openPlayerOfLevel = [this](int level) {
        startAs(format(R"({"lv":%d,"exp":99999})", level));
        tapAndWait(playerButton);
        EXPECT_EQ(textIn(playerLevelText), std::to_string(level));
    };
    openPlayerOfLevel(highestLevel - 1);
    EXPECT_NE(textIn(experienceText), "");
    openPlayerOfLevel(highestLevel);
    EXPECT_EQ(textIn(experienceText), "");
}

}  // namespace
