#include <functional>
#include <numeric>

#include "CoreFight/Cards/CardSprite.h"
#include "SceneManager.h"
#include "SessionTest.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/scene/Touch.h"
#include "host/NodeTree.h"

namespace {

constexpr const char* player = R"({"lv":10,"coin":5000,"diamond":900,
    "items":{"gachacoin_item":2,"gachadiamond_item":2},"guidesDone":["gacha"],"dailyTasks":[]})";
constexpr Vec2 coinPack{230, 575}, diamondPack{230, 250}, circle{895, 375}, beside{600, 120};

// Packs under the finger, with the server behind them: after whatever goes wrong the next one opens, and both
// sides own the same.
class DrawScreenTest : public SessionTest {
protected:
    DrawScreenTest() { begin(); }
    ~DrawScreenTest() override { EXPECT_EQ(ownedHere(), ownedThere()); }

    void begin(const std::string& change = "{}") {
        logInAs({player, change});
        SceneManager::getInctanse()->RunScece(Stage::CardDraw);
        play(1);
    }
    static void turnCards(float pause = 0.6f) {
        play(2);
        for (Vec2 back : {Vec2(270, 405), Vec2(1070, 405), Vec2(670, 405)}) {
            EXPECT_FALSE(isShown("btn_ZF"));
            Player::tap(back);
            play(pause);
        }
        play(1 - pause);
        auto* game = CGameData::getInstance();
        for (const std::string& card : game->gachaCards)
            EXPECT_TRUE(isShown(game->getTargetIndexCardBase(card)->name)) << card;
    }
    static void takeCards(float pause = 0.6f) {
        turnCards(pause);
        Player::tap("btn_ZF");
        play(1.3f);
        EXPECT_FALSE(isShown("btn_ZF"));
    }
    static float leftOfUpmostPack() {
        const Node* pack = shown("Image_KB");
        return pack ? pack->convertToWorldSpace({}).x : 0;
    }
    int packs() { return ownedThere()["gachacoin_item"]; }
    int copies() const {
        const auto& cards = game->myMaster->cards;
        return std::accumulate(cards.begin(), cards.end(), 0,
                               [](int sum, const CardSprite* card) { return sum + card->num; });
    }
    void expectNextPackToOpen() {
        const int before = packs();
        ASSERT_GT(before, 0);
        drag(coinPack, circle);
        takeCards();
        EXPECT_EQ(packs(), before - 1);
        Player::tap("btn_skillFH");
        play(1);
        EXPECT_EQ(SceneManager::getInctanse()->m_curStage, Stage::Hub);
    }
};

TEST_F(DrawScreenTest, BothKindsAreBoughtAndOpened) {
    EXPECT_EQ(textOf(shown("Text_JBC")), std::to_string(game->gachaCoin));
    EXPECT_EQ(textOf(shown("Text_ZSC")), std::to_string(game->gachaDiamond));
    tap("btn_JBC");
    play(0.5f);
    EXPECT_TRUE(isShown(textOf("key531")));
    EXPECT_TRUE(isShown("3") && isShown("2")) << "one more of these";
    play(2.5f);
    tap("btn_ZSC");
    play(3);
    EXPECT_EQ(game->myMaster->coin, 5000 - game->gachaCoin);
    EXPECT_EQ(game->myMaster->diamond, 900 - game->gachaDiamond);
    for (auto [pack, pause] : {std::pair(coinPack, 0.6f), std::pair(diamondPack, 0.05f)}) {
        const int before = copies();
        drag(pack, circle);
        takeCards(pause);
        EXPECT_EQ(copies(), before + 3);
    }
    EXPECT_EQ(game->allItems.gachaCoinItem, 2);
    EXPECT_EQ(game->allItems.gachaDiamondItem, 2);

    begin(format(R"({"coin":%d,"diamond":%d,"items":{"gachacoin_item":0}})", game->gachaCoin - 1,
                 game->gachaDiamond - 1));
    for (auto [button, complaint] : {std::pair("btn_JBC", "key501"), std::pair("btn_ZSC", "key502")}) {
        tap(button);
        play(0.5f);
        EXPECT_TRUE(isShown(format(textOf(complaint), game->myMaster->coin)));
        play(3);
    }
    drag(coinPack, circle);
    play(1);
    EXPECT_FALSE(isShown("OK")) << "the server is asked for nothing that it would refuse";
    EXPECT_EQ(packs(), 0);
}

TEST_F(DrawScreenTest, APackOpensWhereItWasDroppedIntoTheCircle) {
    struct Case {
        Vec2 place;
        bool opens;
    };
    const Case cases[] = {{{755, 300}, true},   {{754, 300}, false}, {{1025, 300}, true},
                          {{1026, 300}, false}, {{900, 215}, true},  {{900, 214}, false},
                          {{900, 535}, true},   {{900, 536}, false}, {{-300, 900}, false},
                          {{1289, 700}, false}, {coinPack, false}};
    for (const Case& one : cases) {
        SCOPED_TRACE(testing::Message() << one.place.x << " " << one.place.y);
        begin();
        drag(coinPack, one.place);
        play(1);
        EXPECT_EQ(packs(), one.opens ? 1 : 2);
        if (!one.opens) expectNextPackToOpen();
    }
}

TEST_F(DrawScreenTest, OnlyTheFingerThatHoldsThePackMovesIt) {
    const std::pair<const char*, std::function<void()>> deeds[] = {
        {"a call comes in", [] { drag(coinPack, circle, TouchPhase::Cancelled); }},
        {"another finger taps into the circle",
         [] {
             finger(TouchPhase::Began, coinPack);
             finger(TouchPhase::Began, circle, 1);
             finger(TouchPhase::Ended, circle, 1);
             finger(TouchPhase::Moved, beside);
             finger(TouchPhase::Ended, beside);
         }},
        {"another finger lay on the screen before",
         [] {
             finger(TouchPhase::Began, beside, 1);
             finger(TouchPhase::Began, coinPack);
             finger(TouchPhase::Moved, circle, 1);
             finger(TouchPhase::Ended, circle, 1);
             finger(TouchPhase::Ended, beside);
         }},
        {"another finger wants to leave",
         [] {
             finger(TouchPhase::Began, coinPack);
             finger(TouchPhase::Moved, circle);
             finger(TouchPhase::Began, {1289, 700}, 1);
             finger(TouchPhase::Ended, {1289, 700}, 1);
             finger(TouchPhase::Ended, beside);
         }},
    };
    for (const auto& [what, deed] : deeds) {
        SCOPED_TRACE(what);
        begin();
        const float column = leftOfUpmostPack();
        deed();
        play(1);
        EXPECT_EQ(packs(), 2);
        EXPECT_EQ(leftOfUpmostPack(), column) << "it lies in its place again";
        expectNextPackToOpen();
    }
}

TEST_F(DrawScreenTest, NobodyIsTakenToTheShopWhileHisPackOpens) {
    for (float after : {0.f, 0.1f, 0.5f, 1.f}) {
        begin();
        drag(coinPack, circle);
        play(after);
        tap("btn_QIAN");
        takeCards();
        EXPECT_EQ(stage(), Stage::CardDraw) << after;
    }
    tap("btn_QIAN");
    play(1);
    EXPECT_EQ(stage(), Stage::Store);
    EXPECT_EQ(game->storeTab, 3) << "where there is gold";
}

TEST_F(DrawScreenTest, ATaskThatAPackFinishesTellsOfItsAwardOnceTheCardsAreTaken) {
    begin(R"({"dailyTasks":[{"task":4}]})");  // open a pack
    drag(coinPack, circle);
    turnCards();
    EXPECT_FALSE(isShown(textOf("key751")));
    tap("btn_ZF");
    play(1.3f);
    EXPECT_TRUE(isShown(textOf("key751")));
    tap("btn_ZF");
    play(0.5f);
    expectNextPackToOpen();
}

TEST_F(DrawScreenTest, WhateverComesOfADrawTheNextOneWorks) {
    struct Case {
        const char *fault, *button;
        int left;
        bool hasCards;
    };
    const Case cases[] = {
        {late, "", 2, true},
        {refusal, "OK", 3, false},
        {R"({"do":"merge","patch":{"data":{"get_cards":null}}})", "", 2, false},
        {R"({"do":"lose"})", "btn_QD", 2, true},
    };
    for (const Case& one : cases) {
        SCOPED_TRACE(one.fault);
        begin(R"({"items":{"gachacoin_item":3}})");
        spoil("api/gacha/gacha", one.fault);
        drag(coinPack, circle);
        if (one.fault == late) playOn(3);
        play(0.5f);
        if (*one.button) {
            tap(one.button);
            play(1);
        }
        if (one.hasCards) takeCards();
        play(2);
        EXPECT_EQ(packs(), one.left);
        expectNextPackToOpen();
    }
}

}  // namespace
