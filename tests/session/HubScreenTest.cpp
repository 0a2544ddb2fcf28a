#include <cmath>

#include "CoreFight/Cards/CardSprite.h"
#include "NetWork/WaittingLayer.h"
#include "SceneManager.h"
#include "SessionTest.h"
#include "Tools/AudioManager.h"
#include "UI/Hub/HubRing.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/scene/Layer.h"
#include "engine/scene/Touch.h"
#include "engine/ui/Text.h"
#include "host/Finger.h"
#include "host/NodeTree.h"

namespace {

constexpr const char* player = R"({"lv":20,"stamina":30,"diamond":500,"capital_city":"0","nature_remain":0,
    "cities":{"0":{"status":2,"cur_conquer":9}}})";
constexpr Vec2 front{667, 390}, left{330, 395}, right{1004, 395};

// The hub, operated by touches. At first, its ring shows the ladder in front, the conquest on the left, the
// city war behind and the arena on the right.
class HubScreenTest : public SessionTest {
protected:
    HubScreenTest() { startOver(); }
    void startOver(const std::string& patch = "{}") {
        logInAs({guidesSeen(), player, patch});
        game->hubPageIndex = 0;
        open();
    }
    static void open() {
        SceneManager::getInctanse()->RunScece(Stage::Login);
        SceneManager::getInctanse()->RunScece(Stage::Hub);
        play(1.2f);
    }
    static void drag(Vec2 from, float distance, TouchPhase end = TouchPhase::Ended) {
        finger(TouchPhase::Began, from);
        const int steps = static_cast<int>(std::abs(distance) / 20);
        for (int i = 1; i <= steps; ++i)
            finger(TouchPhase::Moved,
                   from + Vec2(distance * static_cast<float>(i) / static_cast<float>(steps), 0));
        finger(end, from + Vec2(distance, 0));
        play(0.4f);
    }
    int inFront() const { return game->hubPageIndex; }
    // True if one picture is large and in front, and the other three are small.
    static bool isSettled() {
        int large = 0, small = 0;
        for (int i = 1; i <= 4; ++i) {
            const Node* image = shown(format("Image_%d", i));
            large += image->getScaleX() == 1 && image->getPosition() == front;
            small += std::abs(image->getScaleX() - 0.43f) < 0.001f;
        }
        return large == 1 && small == 3;
    }
};

TEST_F(HubScreenTest, EachButtonOpensItsScreen) {
    struct Case {
        const char* button;
        int stage, shopTab = 0;
    };
    const Case cases[] = {{heroButton, Stage::Profile},       {cardsButton, Stage::Handbook},
                          {tasksButton, Stage::Tasks},        {packsButton, Stage::CardDraw},
                          {goldButton, Stage::Store, 3},      {diamondsButton, Stage::Store, 1},
                          {shopButton, Stage::Store, 1},      {eventsButton, Stage::Activities},
                          {chestsButton, Stage::LadderChests}};
    for (const Case& one : cases) {
        SCOPED_TRACE(one.button);
        game->storeTab = 0;
        tap(one.button);
        play(0.5f);
        EXPECT_EQ(stage(), one.stage);
        EXPECT_EQ(game->storeTab, one.shopTab);
        open();
    }
    for (auto [place, opened] :
         {std::pair(front, Stage::TeamFormation), std::pair(left, Stage::WorldMap),
          std::pair(Vec2(667, 620), Stage::CityWar), std::pair(right, Stage::ArenaEntrance)}) {
        game->arenaSubMode = ArenaOpponent::Player;  // left over from an earlier visit to the arena
        finger(TouchPhase::Began, place);
        EXPECT_FALSE(heard("common_click.mp3"));
        finger(TouchPhase::Ended, place);
        EXPECT_TRUE(heard("common_click.mp3"));
        play(0.5f);
        EXPECT_EQ(stage(), opened);
        EXPECT_EQ(game->arenaSubMode == 0, opened == Stage::TeamFormation) << "the ladder";
        open();
    }
    for (const char* button :
         {chatButton, settingsButton, lettersButton, playerButton, staminaButton, friendsButton}) {
        SCOPED_TRACE(button);
        const auto before = SceneManager::getInctanse()->m_curLayer->getChildren().size();
        tap(button);
        tap(button);  // the new box covers the button
        EXPECT_EQ(SceneManager::getInctanse()->m_curLayer->getChildren().size(), before + 1);
        EXPECT_EQ(stage(), Stage::Hub);
        open();
    }
}

TEST_F(HubScreenTest, EachScreenUnlocksAtItsLevel) {
    struct Case {
        int function, level, stage;
    };
    constexpr int hero = HubRing::count, tasks = hero + 1;
    constexpr Vec2 places[] = {front, left, {667, 620}, right};
    for (const Case& one : {Case{hero, game->openCharactorLv, Stage::Profile},
                            {tasks, game->openTaskLv, Stage::Tasks},
                            {HubRing::Ladder, game->openPvpLv, Stage::TeamFormation},
                            {HubRing::CityWar, game->openInvadeLv, Stage::CityWar},
                            {HubRing::Arena, game->openArenaLv, Stage::ArenaEntrance}}) {
        SCOPED_TRACE(one.stage);
        for (int missing : {1, 0}) {
            startOver(format(R"({"lv":%d})", one.level - missing));
            if (one.function < HubRing::count) {
                tap(places[(one.function - game->hubPageIndex + HubRing::count) % HubRing::count]);
            } else {
                tap(one.function == hero ? heroButton : tasksButton);
            }
            play(0.5f);
            EXPECT_EQ(stage(), missing ? static_cast<int>(Stage::Hub) : one.stage);
        }
    }
}

TEST_F(HubScreenTest, StaminaRefillsOnScreen) {
    EXPECT_TRUE(AudioManager::getInstance()->getAudioCurrentPath().ends_with("bgm_main.mp3"));
    const int most = game->myMaster->maxStamina;
    game->myMaster->stamina = most - 1;
    game->nextRecoverStaminaTime = game->getTimeStamp() + 600;
    tap(playerButton);
    for (int now : {most - 1, most}) {
        play(1.1f);
        EXPECT_EQ(textOf(shown(staminaText)), format("%d/%d", now, most));
        EXPECT_EQ(isShown("Full"), now == most);
        game->serverTimeOffset += 600;
    }
}

// Players may share screenshots of their profile.
TEST_F(HubScreenTest, TheProfileDoesNotShowTheUid) {
    open();
    tap(playerButton);
    const auto* id = dynamic_cast<const Text*>(shown(idText));
    ASSERT_TRUE(id);
    EXPECT_FALSE(id->getString().empty());
    EXPECT_FALSE(isShown(game->myMaster->uid)) << "The uid is a guest's password.";
}

TEST_F(HubScreenTest, TheRingTurnsWithTheFinger) {
    struct Case {
        const char* what;
        float distance;
        int front;
    };
    const Case cases[] = {{"less than halfway", 170, 0}, {"to the right", 200, 1},
                          {"to the left", -200, 3},      {"past the next place", 600, 2},
                          {"far to the left", -600, 2},  {"all around", 1400, 0}};
    for (const Case& one : cases) {
        SCOPED_TRACE(one.what);
        startOver();
        drag({one.distance > 600 ? -60.f : 667.f, 390}, one.distance);
        EXPECT_EQ(inFront(), one.front);
        EXPECT_TRUE(isSettled());
        EXPECT_EQ(stage(), Stage::Hub);
    }
    startOver();
    drag(front, 300, TouchPhase::Cancelled);
    EXPECT_EQ(inFront(), 0);
    EXPECT_TRUE(isSettled());

    finger(TouchPhase::Began, front);
    finger(TouchPhase::Began, left, 1);
    finger(TouchPhase::Moved, front + Vec2(-200, 0));
    finger(TouchPhase::Moved, left + Vec2(300, 0), 1);
    finger(TouchPhase::Ended, left + Vec2(300, 0), 1);
    finger(TouchPhase::Ended, front + Vec2(-200, 0));
    play(0.4f);
    EXPECT_EQ(inFront(), 3) << "Only the first finger turns the ring.";
    EXPECT_TRUE(isSettled());

    open();
    EXPECT_EQ(inFront(), 3) << "The hub remembers the position.";
    tap(front);
    play(0.5f);
    EXPECT_EQ(stage(), Stage::ArenaEntrance);
}

// In that case, the button does nothing, but the hub must still react to the next touch.
TEST_F(HubScreenTest, AButtonCanBeReleasedDuringARequest) {
    const Vec2 tasks{803, 80};
    finger(TouchPhase::Began, tasks);
    WaittingLayer::showOverlay();
    finger(TouchPhase::Ended, tasks);
    WaittingLayer::hideOverlay();
    play(1);
    EXPECT_EQ(stage(), Stage::Hub);
    tap(left);
    EXPECT_EQ(stage(), Stage::WorldMap);
}

TEST_F(HubScreenTest, TouchesWorkAgainAfterARequest) {
    WaittingLayer::showOverlay();
    tap(left);
    tap(left);
    WaittingLayer::hideOverlay();
    EXPECT_EQ(stage(), Stage::Hub);
    tap(left);
    EXPECT_EQ(stage(), Stage::WorldMap);
}

// The goods slide to the place where the player has just tapped.
TEST_F(HubScreenTest, DraggingTheShopsGoodsDoesNotBuyThem) {
    const Vec2 place = middleOf(shown(shopButton));
    tap(place);
    ASSERT_EQ(stage(), Stage::Store);
    drag(place, -200, TouchPhase::Cancelled);  // without a fling
    play(1);
    const float moved = middleOf(shown(buyButton)).x;
    open();
    tap(place);
    play(1.5f);
    EXPECT_NEAR(middleOf(shown(buyButton)).x - moved, 200, 1);
    EXPECT_EQ(game->myMaster->diamond, 500);
}

TEST_F(HubScreenTest, RedDotsMarkScreensWithNews) {
    auto dots = [] {
        std::string all;
        for (int i = 0; i < 8; ++i) all += isShown(format("Image_R%d", i)) ? '1' : '-';
        return all;
    };
    const std::pair<std::vector<std::string>, const char*> cases[] = {
        {{}, "--------"},
        {{"mail"}, "-------1"},
        {{"launchgift", "gacha"}, "--1--11-"},
        {{"charactor", "task", "cards", "invade"}, "11-11---"}};
    for (const auto& [flags, expected] : cases) {
        game->myMaster->flags = flags;
        open();
        EXPECT_EQ(dots(), expected);
    }
    game->closedFlagsAtLogin = {"task", "gacha"};
    game->myMaster->closeFlags = {"task"};
    game->myMaster->flags = {"task", "gacha"};
    open();
    EXPECT_EQ(dots(), "--1-----") << "Locked screens have no dot. Packs are never locked.";
}

TEST_F(HubScreenTest, NewlyUnlockedScreensAreAnnouncedOneByOne) {
    game->closedFlagsAtLogin = {"pvp", "task", "gacha"};
    game->myMaster->closeFlags.clear();
    open();
    for (const std::vector<std::string>& waiting : {std::vector<std::string>{"pvp", "gacha"}, {"gacha"}}) {
        for (int i = 0; i < 50 && game->closedFlagsAtLogin != waiting; ++i) play(0.1f);
        EXPECT_EQ(game->closedFlagsAtLogin, waiting);
        tap(front);
        EXPECT_EQ(stage(), Stage::Hub) << "The announcement blocks other touches.";
    }
    play(5);
    tap(front);
    play(0.5f);
    EXPECT_EQ(stage(), Stage::TeamFormation);
}

TEST_F(HubScreenTest, TheHighestLevelShowsNoExperience) {
    for (int level : {39, 40}) {
        startOver(format(R"({"lv":%d,"exp":99999})", level));
        tap(playerButton);
        play(0.5f);
        EXPECT_EQ(textOf(shown(playerLevelText)), std::to_string(level));
        EXPECT_EQ(textOf(shown(experienceText)).empty(), level == 40);
    }
}

TEST_F(HubScreenTest, LettersCanBeReadAndTheirGiftsClaimed) {
    const long month = game->getTimeStampStr() + 30 * 86400L + 600;
    startOver(format(R"({"coin":10,"mails":[
        {"id":1,"title":"Old news","content":"Nothing inside.","created":1700000000,"expires":%ld},
        {"id":3,"title":"Two guests","created":1700000000,"expires":%ld,
         "award":{"card":[["8_card",1],["16_card",1]]}},
        {"id":2,"title":"A parcel","content":"For you.","created":1700000000,"expires":%ld,
         "award":{"coin":90,"card":[["9_card",1]]}}]})",
                     month, month, month));
    EXPECT_TRUE(isShown(unreadLettersSign));
    spoil("api/mail/info", refusal);
    tap(lettersButton);
    play(0.5f);
    tap("OK");
    play(1);
    EXPECT_FALSE(isShown("No letters today")) << "The list has not arrived yet.";
    tap("Button_FH");
    play(0.5f);
    tap(lettersButton);
    play(0.5f);
    EXPECT_TRUE(isShown("For you."));
    EXPECT_TRUE(textOf(shown(letterTimeText)).starts_with("364d"))
        << "Letters with a gift are kept for a year.";
    spoil("api/mail/get_mail_award", refusal);
    tap(claimButton);
    play(0.5f);
    tap("OK");
    play(1);
    tap(claimButton);
    play(4);
    EXPECT_EQ(ownedHere()["coin"], 100);
    EXPECT_EQ(ownedHere()["9_card"], 1);
    EXPECT_EQ(ownedHere(), ownedThere());
    tap(closeGiftButton);  // closes the new hero, who covers the other gifts
    play(1.5f);
    EXPECT_FALSE(isShown("x1")) << "The hero is not listed a second time.";
    tap(closeGiftButton);
    play(0.5f);
    EXPECT_FALSE(isShown(claimButton));

    tap("Two guests");
    EXPECT_TRUE(isShown(game->getTargetIndexCardBase("16_card")->name)) << "a hero among the gifts";
    tap(claimButton);
    for (const char* guest : {"8_card", "16_card"}) {
        play(4.5f);
        EXPECT_EQ(textOf(shown("lable_NAME")), game->getTargetIndexCardBase(guest)->name);
        EXPECT_EQ(ownedHere()[guest], 1);
        tap(closeGiftButton);
    }
    play(1.5f);

    tap("Old news");
    EXPECT_TRUE(isShown("Nothing inside."));
    tap("Button_FH");
    play(0.5f);
    EXPECT_FALSE(isShown("Old news"));
    EXPECT_FALSE(isShown(unreadLettersSign)) << "All letters have been read.";
    open();
    tap(lettersButton);
    play(0.5f);
    EXPECT_FALSE(isShown(claimButton)) << "The gift has been claimed.";

    startOver(format(R"({"mails":[{"id":1,"title":"News","created":1700000000,"expires":%ld}]})", month));
    EXPECT_TRUE(isShown(unreadLettersSign));
    tap(lettersButton);
    play(0.5f);
    tap("Button_FH");
    play(0.5f);
    EXPECT_FALSE(isShown(unreadLettersSign))
        << "Opening the list shows the first letter, which counts as read.";
}

// Three gifts, and the heroes on offer in the arena.
TEST_F(HubScreenTest, AwardsAtLoginAreShownOneByOne) {
    LoginAward award;
    award.award = {{"coin", 5, ""}};
    for (const char* title : {"First", "Second", "Third"}) {
        award.title = title;
        game->loginAwards.push_back(award);
    }
    game->recommendCardPrice = 40;
    game->arenaSelectedCards = {"1_card", "9_card", "3_card", "6_card"};
    open();
    for (const char* title : {"First", "Second", "Third"}) {
        EXPECT_TRUE(isShown(title));
        tap(closeNoticeButton);
        play(0.7f);  // the next box ignores touches at first
        EXPECT_FALSE(isShown(title));
    }
    EXPECT_TRUE(isShown("40"));
    tap(barBackButton);
    play(0.3f);
    EXPECT_FALSE(isShown("40"));
    tap(front);
    play(0.5f);
    EXPECT_EQ(stage(), Stage::TeamFormation);
}

}  // namespace
