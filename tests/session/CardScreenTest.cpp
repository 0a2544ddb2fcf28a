#include <cstdlib>

#include "CoreFight/Cards/CardSprite.h"
#include "SceneManager.h"
#include "SessionTest.h"
#include "Tools/MultiLanguageTools.h"
#include "UI/Collection/Cardmoreinfolayer.h"
#include "UI/Collection/Handbook.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Touch.h"
#include "engine/ui/ImageView.h"
#include "engine/ui/Text.h"
#include "host/Finger.h"
#include "host/NodeTree.h"

namespace {

// Both copies of card 1 are in the team, card 3 has spare copies, card 5 can be summoned, and card 6 has one
// copy.
constexpr const char* player = R"({"lv":20,"coin":5000,"heroSoul":5000,"capital_city":"0",
    "cards":{"1_card":{"num":2,"lv":1},"2_card":{"num":1,"lv":1},"3_card":{"num":5,"lv":3},
             "5_card":{"num":0,"lv":1},"6_card":{"num":1,"lv":2}},
    "cities":{"0":{"status":2}},
    "teams":[{"cards":["1_card","1_card","2_card",""],"flag":"0"}]})";

// The screen of a single card. Game and server must always agree on what the player owns.
class CardScreenTest : public SessionTest {
protected:
    CardScreenTest() { logIn(""); }
    ~CardScreenTest() override { EXPECT_EQ(ownedHere(), ownedThere()); }
    void logIn(const std::string& change) {
        if (change.empty()) {
            logInAs({player});
        } else {
            logInAs({player, change});
        }
        SceneManager::getInctanse()->RunScece(Stage::Handbook);
        play(1);
    }
    Cardmoreinfolayer* open(int number, int mode) {
        auto* screen = Cardmoreinfolayer::create(number, mode, {&listener, &Listener::hear});
        SceneManager::getInctanse()->m_curLayer->addChild(screen, 10);
        play(0.1f);
        return screen;
    }
    const CardData& card(int number) const {
        return *game->myMaster->getMyTargetIndexCardBase(format("%d_card", number));
    }
    static constexpr const char *needsGold = "You have %d gold. This card costs more.",
                                *needsSouls = "You need more hero souls.",
                                *needsCopies =
                                    "You need more spare copies. Packs, some chests and markets have them.",
                                *usesTeamsCopies =
                                    "This uses copies that are in one of your teams. Level up anyway?",
                                *releasesTeamsCopies =
                                    "Some of these copies are in one of your teams. Release them anyway?",
                                *noMessage = "";
    // Taps a button and returns the message that appears.
    std::string messageAfter(const char* button) {
        tap(button);
        play(0.4f);
        for (const char* message :
             {needsGold, needsSouls, needsCopies, usesTeamsCopies, releasesTeamsCopies}) {
            if (isShown(format(message, game->myMaster->coin))) return message;
        }
        return noMessage;
    }

    // The card screen calls it with a sender to be closed, and without one after a change.
    struct Listener : Ref {
        void hear(Ref* sender) { ++(sender ? screens : changes); }
        int screens = 0, changes = 0;
    } listener;
};

TEST_F(CardScreenTest, LevelUpsStopWhenThePlayerCannotPay) {
    open(3, Cardmoreinfolayer::OfHandbook);
    tap(levelUpButton);
    EXPECT_EQ(textOf(shown("fnt_SJH")), "4");
    const int souls = game->myMaster->heroSoul;
    tap("Level up");
    EXPECT_TRUE(heard("common_card_lvup.mp3"));
    const auto isLit = [] { return find<Widget>(shown("shengjihou.csb"), levelUpButton)->isBright(); };
    EXPECT_FALSE(isLit());
    tap("Level up");  // ignored, because the new price is not visible yet
    tap(detailsTab);
    EXPECT_EQ(card(3).lv, 4);
    EXPECT_LT(game->myMaster->heroSoul, souls);
    EXPECT_EQ(listener.changes, 1);
    tap(levelUpButton);
    for (int level : {5, 6}) {
        EXPECT_TRUE(isLit());
        tap("Level up");
        EXPECT_EQ(card(3).lv, level);
        for (int i = 0; i < 20 && !isLit(); ++i) {  // impatient taps
            click("Level up");
            play(0.1f);
        }
    }

    for (const char* poor : {R"({"heroSoul":0})", R"({"cards":{"3_card":{"num":1,"lv":9}}})"}) {
        logIn(poor);
        open(3, Cardmoreinfolayer::OfHandbook);
        tap(levelUpButton);
        const int level = card(3).lv;
        EXPECT_EQ(messageAfter(levelUpButton), game->myMaster->heroSoul == 0 ? needsSouls : needsCopies);
        EXPECT_EQ(card(3).lv, level);
    }

    logIn(format(R"({"cards":{"3_card":{"num":90,"lv":%d}},"heroSoul":90000})", game->maxCardLv - 1));
    open(3, Cardmoreinfolayer::OfHandbook);
    tap(levelUpButton);
    EXPECT_EQ(textOf(shown(copiesText)), "/89") << "One of the 90 copies stays.";
    tap(levelUpButton);
    play(2);
    EXPECT_EQ(card(3).lv, game->maxCardLv);
    EXPECT_TRUE(isShown("This card has reached its full strength."));
    tap(levelUpButton);
    EXPECT_EQ(card(3).lv, game->maxCardLv);
}

// The new values appear a second later. By then, the player may have left the tab for level-ups.
TEST_F(CardScreenTest, TheOtherTabsShowTheNewLevel) {
    Node* screen = open(3, Cardmoreinfolayer::OfHandbook);
    tap(levelUpButton);
    tap("Level up");
    tap(detailsTab);
    EXPECT_EQ(textOf(find(screen, levelText)), "4");
    EXPECT_EQ(textOf(find(screen, "sp_NUM")), std::to_string(card(3).num));
}

TEST_F(CardScreenTest, OpeningANewHeroRemovesTheirNewMark) {
    logIn(R"({"cards":{"1_card":{"is_new":true}}})");
    ASSERT_TRUE(isShown("xin.csb"));
    tap(card(1).name);
    play(0.5f);
    tap(cardBackButton);
    play(0.5f);
    EXPECT_FALSE(isShown("xin.csb"));
}

TEST_F(CardScreenTest, DismissingTheLastCopyClosesTheScreen) {
    open(6, Cardmoreinfolayer::OfHandbook);
    tap(dismissTab);
    EXPECT_TRUE(isShown(translated("Your last copy of this card")));
    tap(dismissOneButton);
    play(1);
    EXPECT_EQ(card(6).num, 1) << "The player has not confirmed it yet.";
    tap(okButton);
    play(1);
    EXPECT_EQ(card(6).num, 0);
    EXPECT_FALSE(isShown(cardBackButton));
    EXPECT_FALSE(isShown(barBackButton));
    play(3);
    EXPECT_FALSE(isShown(dismissTab));
    EXPECT_TRUE(isShown(barBackButton));
}

TEST_F(CardScreenTest, SpendingACopyFromATeamNeedsConfirmation) {
    for (const char* place : {R"({"war":{"watch":{"cards":["6_card","","",""]}}})",
                              R"({"teams":[{"cards":["1_card","","",""]},{"cards":["6_card","","",""]}]})"}) {
        SCOPED_TRACE(place);
        logIn(place);
        open(6, Cardmoreinfolayer::OfHandbook);
        tap(dismissTab);
        tap(dismissOneButton);
        play(0.4f);
        const int price = game->summonCoe[static_cast<size_t>(card(6).quality)];
        EXPECT_TRUE(isShown(format("Release your last copy of %s? Summoning this hero again costs %d gold.",
                                   card(6).name, price) +
                            " " + "This hero is in one of your teams."))
            << "The message also says that it is the last copy.";
        tap(cancelButton);
    }
    logIn("");
    open(1, Cardmoreinfolayer::OfHandbook);
    tap(dismissTab);
    for (const char* button : {dismissOneButton, dismissSparesButton}) {
        EXPECT_EQ(messageAfter(button), releasesTeamsCopies);
        tap(cancelButton);
        play(0.5f);
        EXPECT_EQ(card(1).num, 2);
    }

    logIn(R"({"cards":{"1_card":{"num":2,"lv":4}}})");
    open(1, Cardmoreinfolayer::OfHandbook);
    tap(levelUpButton);
    EXPECT_EQ(messageAfter(levelUpButton), usesTeamsCopies);
    tap(cancelButton);
    play(0.5f);
    EXPECT_EQ(card(1).num, 2);
    EXPECT_EQ(card(1).lv, 4);
}

TEST_F(CardScreenTest, ALevelUpThatBecameTooExpensiveCanBeRepeated) {
    logIn(R"({"cards":{"1_card":{"num":2,"lv":4}}})");
    open(1, Cardmoreinfolayer::OfHandbook);
    tap(levelUpButton);
    ASSERT_EQ(messageAfter(levelUpButton), usesTeamsCopies);
    const int souls = game->myMaster->heroSoul;
    game->myMaster->heroSoul = 0;  // as if they had been spent on another device
    play(0.5f);                    // a quicker second tap would be ignored
    tap(okButton);
    play(1);
    EXPECT_EQ(card(1).lv, 4);
    game->myMaster->heroSoul = souls;
    EXPECT_EQ(messageAfter(levelUpButton), usesTeamsCopies) << "The button still works.";
}

TEST_F(CardScreenTest, SummoningAHeroCostsExactlyItsPrice) {
    const int price = game->summonCoe[static_cast<size_t>(card(5).quality)];
    for (int missing : {1, 0}) {
        logIn(format(R"({"coin":%d})", price - missing));
        open(5, Cardmoreinfolayer::ToSummon);
        tap(getCardButton);
        play(0.2f);
        EXPECT_EQ(messageAfter(okButton), missing ? needsGold : noMessage);
        EXPECT_EQ(card(5).num, 1 - missing);
        EXPECT_EQ(listener.changes, 1 - missing) << "The screen below must show the new hero.";
    }
    play(3.5f);
    EXPECT_EQ(textOf(shown("lable_NAME")), card(5).name);
    EXPECT_EQ(dynamic_cast<ImageView&>(*shown("Image_YH")).getPicture(), card(5).picture + "_card_big.jpg");
    tap(closeGiftButton);
    play(1.2f);
    EXPECT_FALSE(isShown(getCardButton)) << "The screen has closed.";
    EXPECT_EQ(game->myMaster->coin, 0);

    logIn("");
    game->summonCoe.clear();
    open(5, Cardmoreinfolayer::ToSummon);
    EXPECT_FALSE(isShown(getCardButton)) << "Without a price, the hero cannot be summoned.";
}

TEST_F(CardScreenTest, ReleasingSpareCopiesGivesAsManySoulsAsShown) {
    for (const auto& [button, label] :
         {std::pair(dismissSparesButton, spareSoulsText), {dismissAllSparesButton, allSpareSoulsText}}) {
        SCOPED_TRACE(button);
        logIn(R"({"cards":{"5_card":{"num":4}}})");
        open(3, Cardmoreinfolayer::OfHandbook);
        tap(dismissTab);
        const int souls = game->myMaster->heroSoul, promised = std::atoi(textOf(shown(label)).c_str());
        ASSERT_GT(card(3).num, 1);
        const bool isForAllCards = button == std::string(dismissAllSparesButton);  // needs a confirmation
        for (const char* answer : {cancelButton, okButton}) {
            if (!isShown(button)) break;
            tap(button);
            play(0.7f);
            if (isForAllCards) tap(answer);
            play(1);
        }
        EXPECT_EQ(game->myMaster->heroSoul, souls + promised);
        EXPECT_EQ(card(3).num, 1);
        EXPECT_EQ(card(5).num, isForAllCards ? 1 : 4);
        EXPECT_FALSE(isShown(button)) << "No spare copies are left.";
    }
}

TEST_F(CardScreenTest, ARetriedRequestIsChargedOnlyOnce) {
    struct Action {
        const char* path;
        int card, mode;
        std::vector<const char*> taps;  // the last one sends the request
        int levels, copies;             // the change after one request
    };
    const Action actions[] = {
        {"api/card/upgrade", 3, Cardmoreinfolayer::OfHandbook, {levelUpButton, levelUpButton}, 1, 0},
        {"api/card/dismiss", 3, Cardmoreinfolayer::OfHandbook, {dismissTab, dismissOneButton}, 0, -1},
        {"api/card/summon", 5, Cardmoreinfolayer::ToSummon, {getCardButton, okButton}, 0, 1}};
    const std::pair<const char*, bool> faults[] = {{refusal, false}, {late, true}, {loseReply, true}};
    for (const Action& action : actions) {
        for (const auto& [fault, isGranted] : faults) {
            SCOPED_TRACE(std::string(action.path) + fault);
            logIn(R"({"coin":90000,"cards":{"3_card":{"num":9,"lv":3}}})");
            open(action.card, action.mode);
            const int level = card(action.card).lv, copies = card(action.card).num;
            spoil(action.path, fault);
            for (const char* button : action.taps) {
                play(0.1f);
                click(button);
            }
            if (fault == late) playWithoutReplies(3);
            play(0.7f);
            if (!isGranted) tap("OK");
            if (isShown(connectionLost)) tap("OK");
            play(1);
            if (!isGranted) {
                EXPECT_EQ(card(action.card).num, copies);
                tap(action.taps.back());
                play(0.5f);
            }
            EXPECT_EQ(card(action.card).lv, level + action.levels);
            EXPECT_EQ(card(action.card).num, copies + action.copies);
            EXPECT_EQ(ownedHere(), ownedThere());
        }
    }
}

TEST_F(CardScreenTest, EveryModeShowsItsTabsAndButtons) {
    struct Case {
        int mode, tabs;
        const char* button;
        bool showsGold;
    };
    const Case cases[] = {{0, 4, "", true},
                          {1, 0, getCardButton, true},
                          {2, 4, addToTeamButton, true},
                          {3, 2, getCardButton, true},
                          {4, 0, "", false},
                          {6, 0, getCardButton, false},
                          {7, 0, "", false},
                          {8, 0, "", true}};
    for (const Case& one : cases) {
        SCOPED_TRACE(one.mode);
        game->buyingItem.name = "icon_chengshidaibi1_big.png";
        const WeakPtr<Cardmoreinfolayer> screen = open(one.mode == 1 ? 5 : 3, one.mode);
        int tabs = 0;
        for (const char* tab : {detailsTab, levelUpButton, dismissTab, advanceTab}) tabs += isShown(tab);
        EXPECT_EQ(tabs, one.tabs);
        for (const char* button : {getCardButton, addToTeamButton})
            EXPECT_EQ(isShown(button), one.button == std::string(button));
        EXPECT_EQ(isShown(buyGoldButton), one.showsGold);
        for (int taps = 0; taps < 2; ++taps) {  // the screen below has its back button in the same place
            Input::touch(0, TouchPhase::Began, {1289, 700});
            Input::touch(0, TouchPhase::Ended, {1289, 700});
            play(0.1f);
        }
        play(0.5f);
        EXPECT_FALSE(screen);
        EXPECT_EQ(SceneManager::getInctanse()->m_curStage, Stage::Handbook);
    }
}

TEST_F(CardScreenTest, EverySkillShowsItsTextAndUnlockCondition) {
    logIn(R"({"cards":{"3_card":{"num":5,"lv":3,"favor":1}}})");
    open(3, Cardmoreinfolayer::OfHandbook);
    tap(levelUpButton);
    tap(detailsTab);
    for (const auto& [skill, victories] :
         {std::pair(skillButtons[0], ""), std::pair(skillButtons[1], ""), std::pair(skillButtons[2], "40"),
          std::pair(skillButtons[3], "120")}) {
        SCOPED_TRACE(skill);
        if (skill != std::string(skillButtons[0])) tap(skill);  // the first skill is already shown
        EXPECT_FALSE(shown("lable_JNMS")->getChildren().empty());
        EXPECT_EQ(isShown(skillConditionText), *victories != 0);
        EXPECT_EQ(isShown(format("Opens after %s won battles", victories)), *victories != 0);
    }
    tap(otherFormButton);
    tap(skillButtons[3]);
    EXPECT_FALSE(isShown("Opens after 120 won battles")) << "The hero's other form cannot unlock skills.";
}

TEST_F(CardScreenTest, TheMarketShowsTheLevelAfterThePurchase) {
    for (const auto& [number, level] : {std::pair(3, 3), std::pair(8, 1)}) {
        Node* screen = open(number, Cardmoreinfolayer::OfShop);
        EXPECT_EQ(textOf(find(screen, levelText)), std::to_string(level));
        screen->removeFromParent();
    }
}

TEST_F(CardScreenTest, ThePlusButtonsOpenTheRightShopTab) {
    for (const auto& [plus, goods] :
         {std::pair(buySoulsButton, "Jar of souls"), std::pair(buyGoldButton, "Purse")}) {
        open(3, Cardmoreinfolayer::OfHandbook);
        tap(plus);
        play(1);
        ASSERT_TRUE(isShown(goods));
        EXPECT_LT(middleOf(shown(goods)).x, 1334) << "The goods are visible without scrolling.";
        SceneManager::getInctanse()->RunScece(Stage::Handbook);
        play(1);
    }
}

TEST_F(CardScreenTest, ABorrowedHeroShowsItsOwnLevelAndSkills) {
    const RefPtr<CardSprite> lent = CardSprite::create("3_card", true);
    lent->lv = 9;
    lent->favor = 3;
    open(3, Cardmoreinfolayer::OfEvent)->showLent(lent.get());
    tap(skillButtons[3]);
    EXPECT_FALSE(isShown(skillConditionText)) << "The lent hero's favour unlocks this skill.";
    for (int form = 0; form < 2; ++form) tap(otherFormButton);
    EXPECT_TRUE(isShown("9")) << "the level";
}

TEST_F(CardScreenTest, AnUnknownCardCanBeClosed) {
    for (int mode : {0, 1, 2, 3, 4, 6, 8}) {
        const WeakPtr<Cardmoreinfolayer> screen = open(4711, mode);
        for (const char* button : {levelUpButton, dismissTab, advanceTab, detailsTab}) {
            if (isShown(button)) tap(button);
        }
        tap(cardBackButton);
        play(0.5f);
        EXPECT_FALSE(screen) << mode;
    }
}

TEST_F(CardScreenTest, TheTeamPickerOffersOnlyUnusedCopies) {
    SceneManager::getInctanse()->m_armyMode = ArmyMode::Normal;
    SceneManager::getInctanse()->RunScece(Stage::TeamFormation);
    play(1.5f);
    tap(Vec2(784, 269));
    play(1);
    // The team under the picker shows the same names, so only the picker is searched.
    Node* picker = SceneManager::getInctanse()->m_curLayer->getChildren().back();
    ASSERT_TRUE(dynamic_cast<Handbook*>(picker));
    EXPECT_FALSE(findShown(picker, "Rowan Gatewarden")) << "Both copies are in the team.";
    tap("Osric Lampkeeper");
    play(0.5f);
    tap(addToTeamButton);
    play(0.5f);
    EXPECT_EQ(Master::slotIds(game->myMaster->army).back(), "3_card");
    EXPECT_FALSE(isShown(addToTeamButton));
    tap(Vec2(784, 269));
    play(0.5f);
    tap(getCardButton);
    play(0.5f);
    EXPECT_EQ(Master::slotIds(game->myMaster->army).back(), "");
}

}  // namespace
