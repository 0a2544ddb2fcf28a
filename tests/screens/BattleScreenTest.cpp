#include <algorithm>
#include <array>
#include <vector>

#include "CoreFight/AI.h"
#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Cards/Debuff.h"
#include "CoreFight/PlayLayer.h"
#include "CoreFight/Skills/Skill.h"
#include "CoreFight/Skills/SkillManage.h"
#include "Numbers.h"
#include "Parse/Master.h"
#include "SceneManager.h"
#include "ScreenFixture.h"
#include "SystemManager.h"
#include "Tools/AudioManager.h"
#include "Tools/Settings.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "engine/base/NotificationCenter.h"
#include "engine/draw/ColorLayer.h"
#include "engine/scene/Scene.h"
#include "engine/skeleton/Spine.h"
#include "engine/ui/Button.h"

// The test battle has four cards on each side. Only the first card's skill needs a target.
class BattleScreenTest : public ScreenTest {
protected:
    void startBattle() {
        SceneManager::getInctanse()->RunScece(Stage::TestBattle);
        battle = static_cast<PlayLayer*>(SceneManager::getInctanse()->m_curLayer.get());
        for (int i = 0; i < 100 && battle->gameStage != BattleStage::OwnAction; ++i) seconds(0.1);
        ASSERT_EQ(battle->gameStage, BattleStage::OwnAction);
        seconds(1);
    }

    CardSprite* own(size_t slot) { return battle->ownArmy->cards.at(slot); }
    CardSprite* enemy(size_t slot) { return battle->enemyMaster->army->cards.at(slot); }
    void open(CardSprite* card) {
        tap(card->getPosition());
        seconds(0.1);
    }
    static void giveStatus(CardSprite* card, int status) {
        auto* record = new Debuff(status);
        record->initDeBuffStage(card);
        card->addDebuff(record);
    }
    static void charge(CardSprite* card) { card->mp = card->f_maxmp; }
    Button* castButton() { return dynamic_cast<Button*>(shown("btn_XZ_0")); }
    Node* dim() { return battle->dimLayer; }
    bool isBannerUnderCards() {
        return battle->turnBanner->getLocalZOrder() < battle->cardLayer->getLocalZOrder();
    }
    Node* editor() { return battle->skillEditorLayer; }
    bool hasTools() { return battle->testMenu; }
    Vec2 spot(size_t place) { return battle->slotPositions.at(place); }
    void openSettings() { battle->SettingLayerShow(nullptr); }
    void announce(const char* picture, Vec2 place) {
        battle->announce(picture, "battle_mana_surge.mp3", place);
    }
    // Returns the heights of the visible announcements.
    std::vector<float> announcementHeights() {
        std::vector<float> heights;
        for (Node* words : battle->words) {
            if (words) heights.push_back(words->getPositionY());
        }
        return heights;
    }
    void removeCard(CardSprite* card) {
        battle->leaveArmy(card->isOnOwnSide() ? battle->ownArmy : battle->enemyMaster->army, card);
        card->removeFromParent();
    }

    WeakPtr<PlayLayer> battle;
};

// --- The beginning of a battle

TEST_F(BattleScreenTest, EachTypeOfFightHasItsOpponent) {
    struct Fight {
        int type, arenaMode;
        bool againstBot;
        int opponent;
    };
    data->initTestData();
    for (const Fight& fight : {Fight{FightType::ChallengeRoom, 0, false, 3},
                               {FightType::CityWar, 0, false, 3},
                               {FightType::Ladder, 0, false, 2},
                               {FightType::Ladder, 0, true, 3},
                               {FightType::Arena, 1, false, 3},
                               {FightType::Arena, 2, false, 2},
                               {FightType::Replay, 0, false, 3}}) {
        SCOPED_TRACE(fight.type);
        data->fightType = fight.type;
        data->arenaSubMode = fight.arenaMode;
        data->isPvpAiFight = fight.againstBot;
        WeakPtr<PlayLayer> layer = PlayLayer::create();
        scene->addChild(layer);
        EXPECT_EQ(AI::getInstance()->aiType, fight.opponent);
        EXPECT_TRUE(fight.againstBot || data->isMyTurn);
        layer->removeFromParent();
        EXPECT_FALSE(data->isPvpAiFight);
        EXPECT_TRUE(data->isMyTurn);
        seconds(0.1);
        EXPECT_FALSE(layer);
    }
}

TEST_F(BattleScreenTest, TutorialBattlesHaveTheirOwnTeam) {
    data->initTestData();
    auto* scenes = SceneManager::getInctanse();
    Master* scripted = MaskLayer::getInstance()->tutorialMaster = owned(new Master);
    scripted->setArmy(owned(new Army));
    scripted->createArmy({"3_card"}, scripted->army, true);
    scenes->m_isNewBie = true;
    for (int lesson = 0; lesson < 8; ++lesson) {
        SCOPED_TRACE(lesson);
        scenes->m_newBieStep = lesson;
        PlayLayer* layer = PlayLayer::create();
        scene->addChild(layer);
        EXPECT_EQ(layer->ownArmy->cards.size(), lesson == 0 ? 4u : 1u);
        EXPECT_EQ(layer->ownArmy->cards[0]->getParent() != nullptr, lesson != 0);
        EXPECT_FALSE(shown("btn_SZ"));
        layer->removeFromParent();
        seconds(0.1);
    }
    scenes->m_isNewBie = false;
    scenes->m_newBieStep = 0;
    MaskLayer::getInstance()->dropScriptedTeam();
}

TEST_F(BattleScreenTest, AnOpponentsFavourUnlocksBonuses) {
    data->fightType = FightType::Ladder;
    for (auto [favour, attack, armour] : {std::array{0, 4, 2}, {1, 6, 2}, {2, 6, 5}}) {
        data->initTestData();
        CardSprite* card = data->enemyMaster->army->cards.front();
        card->favor = favour;
        PlayLayer* layer = PlayLayer::create();
        scene->addChild(layer);
        EXPECT_EQ(card->getCurrentAttack(true), attack) << favour;
        EXPECT_EQ(card->getCurrentArror(true), armour) << favour;
        layer->removeFromParent();
        seconds(0.1);
    }
}

TEST_F(BattleScreenTest, CardsStartInTheirSlots) {
    startBattle();
    for (size_t slot = 0; slot < 4; ++slot) {
        const int place = static_cast<int>(slot);
        EXPECT_EQ(own(slot)->tagID, place);
        EXPECT_EQ(own(slot)->originPosition, spot(slot));
        EXPECT_EQ(own(slot)->attackPosition, spot(slot) + Vec2(150, 0));
        EXPECT_EQ(enemy(slot)->tagID, place + 4);
        EXPECT_EQ(enemy(slot)->attackPosition, spot(slot + 4) - Vec2(150, 0));
    }
}

// The same gems can cause a surge, a combo and an extra turn at once.
TEST_F(BattleScreenTest, AnnouncementsDoNotOverlap) {
    startBattle();
    constexpr float letterHeight = 80;
    for (Vec2 place : {Vec2(320, 320), Vec2(20, 620), Vec2(620, 20)}) {
        while (!announcementHeights().empty()) seconds(0.1);
        for (const char* picture : {"pic_ewaihuihe.png", "pic_baojixuneng.png", "pic_gongjibaoji.png"})
            announce(picture, place);
        std::vector<float> lines = announcementHeights();
        std::sort(lines.begin(), lines.end());
        ASSERT_EQ(lines.size(), 3u);
        EXPECT_TRUE(lines[1] - lines[0] > letterHeight && lines[2] - lines[1] > letterHeight);
    }
    charge(own(1));
    battle->OpenTargeCP_Skill(own(1));
    EXPECT_TRUE(announcementHeights().empty()) << "A cast removes them.";
}

// --- The panel with a card's details

TEST_F(BattleScreenTest, OnlyThePlayersChargedCardsCanCast) {
    startBattle();
    open(enemy(1));
    EXPECT_TRUE(shown("xiangqing.csb") || shown("Panel_3"));
    EXPECT_FALSE(castButton());
    tap("btn_skillFH");
    EXPECT_FALSE(shown("Panel_3"));

    open(own(1));
    ASSERT_TRUE(castButton());
    EXPECT_FALSE(castButton()->isEnabled());
    charge(own(1));
    seconds(0.1);
    EXPECT_TRUE(castButton()->isEnabled());
    PlayLayer::ISLockSkill = true;
    seconds(0.1);
    EXPECT_FALSE(castButton()) << "Gems are being swapped.";
    PlayLayer::ISLockSkill = false;
    data->isMyTurn = false;
    seconds(0.1);
    EXPECT_FALSE(castButton());
    data->isMyTurn = true;
    seconds(0.1);

    tap("btn_XZ_0");
    EXPECT_FALSE(shown("Panel_3"));
    EXPECT_EQ(own(1)->mp, 0);
    EXPECT_TRUE(dim()->isVisible());
    const int darkness = dim()->getOpacity();
    for (CardSprite* brightCard : {own(1), enemy(0), enemy(3)})
        EXPECT_GT(brightCard->getLocalZOrder(), dim()->getLocalZOrder());
    EXPECT_LT(own(0)->getLocalZOrder(), dim()->getLocalZOrder());
    open(enemy(2));
    tap("btn_skillFH");
    EXPECT_EQ(SkillManage::getInstance()->haveCardSprite, own(1)) << "Opening another card does not cast.";
    seconds(4);
    EXPECT_FALSE(dim()->isVisible());
    EXPECT_LE(dim()->getLocalZOrder(), own(0)->getLocalZOrder());
    battle->openbackground(nullptr);
    EXPECT_EQ(dim()->getOpacity(), darkness) << "The next cast darkens the board again.";
}

// Otherwise, the banner would glow above the board, which a cast darkens.
TEST_F(BattleScreenTest, TheTurnBannerMovesUnderTheCardsBeforeTheFirstCast) {
    startBattle();
    for (auto turn : {&PlayLayer::EnemyTurnAtcion, &PlayLayer::MyTurnAtcion}) {
        (battle->*turn)();
        EXPECT_FALSE(isBannerUnderCards()) << "The banner must be readable at first.";
        seconds(0.85);
        EXPECT_TRUE(isBannerUnderCards());
    }
}

TEST_F(BattleScreenTest, StunnedAndFrozenCardsCannotCast) {
    startBattle();
    charge(own(1));
    giveStatus(own(1), Status::Dizzy);
    open(own(1));
    tap("btn_XZ_0");
    seconds(0.5);
    EXPECT_TRUE(shown("Stunned! This card cannot cast now."));
    EXPECT_TRUE(shown("Panel_3"));
    seconds(2);
    tap("btn_skillFH");

    charge(own(2));
    giveStatus(own(2), Status::Frozen);
    open(own(2));
    EXPECT_FALSE(castButton()->isEnabled());
    tap("btn_XZ_0");
    EXPECT_EQ(own(2)->mp, own(2)->f_maxmp);
    tap("btn_skillFH");
    open(own(3));
    EXPECT_TRUE(shown("Panel_3")) << "Other cards can still be opened.";
}

TEST_F(BattleScreenTest, ASkillWithATargetWaitsForATap) {
    startBattle();
    charge(own(0));
    open(own(0));
    tap("btn_XZ_0");
    ASSERT_TRUE(SkillManage::getInstance()->ISOpenTwoclick_CardSprite());
    tap(own(3)->getPosition());
    EXPECT_TRUE(SkillManage::getInstance()->ISOpenTwoclick_CardSprite()) << "An ally is not a valid target.";
    const int before = enemy(2)->getCurrentHp(true) + enemy(2)->getCurrentArror(true);
    tap(enemy(2)->getPosition());
    seconds(4);
    EXPECT_LT(enemy(2)->getCurrentHp(true) + enemy(2)->getCurrentArror(true), before);
}

TEST_F(BattleScreenTest, ThePanelShowsACardsSkillsAndItsOtherForm) {
    startBattle();
    data->favourWins = {10, 40, 120};
    own(1)->favor = 1;
    own(1)->change_id = "3_card";
    charge(own(1));
    open(own(1));
    EXPECT_TRUE(shown("Main skill"));
    EXPECT_TRUE(shown("btn_XZ_0"));
    EXPECT_FALSE(shown("Text_JN_0"));
    tap("btn_JN1");
    EXPECT_TRUE(shown("Favour skill"));
    EXPECT_FALSE(shown("Text_JN_0"));
    tap("btn_JN2");
    EXPECT_TRUE(shown("Opens after 40 won battles"));

    tap("btn_BS");
    EXPECT_TRUE(shown("Osric Lampkeeper"));
    seconds(0.1);
    EXPECT_FALSE(shown("btn_XZ_0")) << "The panel shows the other form, which cannot cast now.";
    tap("btn_JN1");
    tap("btn_BS");
    EXPECT_TRUE(shown("Sela Greenbow"));
    tap("btn_skillFH");
    own(1)->change_id = "nobody";
    open(own(1));
    EXPECT_FALSE(shown("btn_BS"));
    tap("btn_skillFH");
    open(enemy(1));
    tap("btn_JN2");
    EXPECT_FALSE(shown("Opens after 40 won battles")) << "An enemy cannot unlock skills.";
}

// The panel shows the current values without switching to another skill.
TEST_F(BattleScreenTest, AnOpenPanelFollowsItsCard) {
    startBattle();
    open(own(1));
    tap("btn_JN1");
    own(1)->setCurrentHp(77, false, false);
    seconds(0.1);
    EXPECT_TRUE(shown("77"));
    EXPECT_TRUE(shown("Favour skill"));
    own(1)->setCardBase(data->getTargetIndexCardBase("3_card"));
    seconds(0.1);
    EXPECT_TRUE(shown("Osric Lampkeeper")) << "the name of the hero's new form";
    own(1)->isLive = false;
    seconds(0.1);
    EXPECT_FALSE(shown("btn_skillFH"));
}

// --- Settings and lost connections

TEST_F(BattleScreenTest, SettingsOpenOnceAndOnlyDuringTheFight) {
    startBattle();
    openSettings();
    const WeakPtr<Node> settings = SystemManager::getInstance()->settingsLayer.get();
    ASSERT_TRUE(settings);
    openSettings();
    EXPECT_EQ(SystemManager::getInstance()->settingsLayer.get(), settings.get());
    settings->removeFromParent();
    seconds(0.1);
    battle->isFightActive = false;
    openSettings();
    EXPECT_FALSE(SystemManager::getInstance()->settingsLayer);
}

TEST_F(BattleScreenTest, SettingsTakeEffectAtOnce) {
    startBattle();
    auto* audio = AudioManager::getInstance();
    const bool wasVibrating = audio->getAudioVibrateState();
    openSettings();
    tap("CheckBox_YY");
    EXPECT_FALSE(audio->getAudioMusicState());
    tap("CheckBox_YY");
    EXPECT_TRUE(audio->getAudioMusicState());
    tap("CheckBox_ZD");
    EXPECT_NE(audio->getAudioVibrateState(), wasVibrating);
    tap("btn_FH");
    seconds(0.5);
    EXPECT_FALSE(SystemManager::getInstance()->settingsLayer);
    EXPECT_TRUE(battle->isFightActive);
}

TEST_F(BattleScreenTest, ALostConnectionIsReportedOnce) {
    startBattle();
    const size_t before = battle->getChildren().size();
    post("CMD_BackToArmLayer");
    post("CMD_BackToArmLayer");
    EXPECT_EQ(battle->getChildren().size(), before + 1);
    seconds(0.5);
    const char* message = "The connection to the duel was lost. Please log in again.";
    EXPECT_TRUE(shown(message));
    tap("btn_QX");
    seconds(0.5);
    EXPECT_FALSE(shown(message));
}

// --- Reinforcements

TEST_F(BattleScreenTest, ReinforcementsTakeTheFreeSlots) {
    startBattle();
    for (CardSprite* gone : {enemy(1), enemy(2)}) removeCard(gone);
    data->summonCardIds = {"41_card", "nobody", "42_card", "43_card"};
    data->summonCardLevels = {5, 5, 5, 5};
    data->summonCardSlots = {2, 0, 1, 7};
    data->summonFromGuide = false;
    post("cmd_createCardIn");
    EXPECT_TRUE(data->summonCardIds.empty());
    ASSERT_EQ(battle->enemyMaster->army->cards.size(), 4u);
    for (size_t slot = 0; slot < 4; ++slot) EXPECT_EQ(enemy(slot)->arrayID, static_cast<int>(slot));
    EXPECT_EQ(enemy(1)->id, "42_card");
    EXPECT_EQ(enemy(1)->lv, 5);
    EXPECT_EQ(enemy(1)->tagID, 5);
    seconds(3);
    open(enemy(2));
    EXPECT_TRUE(shown("Straw Knight"));
}

TEST_F(BattleScreenTest, ThePlayersReinforcementsLookLikeTheirOtherCards) {
    startBattle();
    removeCard(own(3));
    data->summonCardIds = {"41_card"};
    data->summonCardLevels = {5};
    data->summonCardSlots = {3};
    data->summonFromGuide = true;
    post("cmd_createCardIn");
    ASSERT_EQ(own(3)->id, "41_card");
    const auto stone = [](CardSprite* card) { return card->costNode->getParent()->getPositionX(); };
    EXPECT_NE(stone(own(0)), stone(enemy(0)));
    EXPECT_EQ(stone(own(3)), stone(own(0)));
}

// --- Developer tools

TEST_F(BattleScreenTest, PlayersDoNotSeeTheDeveloperTools) {
    startBattle();
    EXPECT_FALSE(hasTools());
    EXPECT_FALSE(editor()->isVisible());

    Settings::current().developer = true;
    startBattle();
    Settings::current().developer = false;
    tap(Vec2(1284, 730));
    EXPECT_EQ(enemy(0)->mp, enemy(0)->f_maxmp);
    EXPECT_EQ(own(0)->mp, 0);

    tap(Vec2(400, 730));
    ASSERT_TRUE(editor()->isVisible());
    tap("Button_2");
    EXPECT_TRUE(shown("Text_Error")) << "The form is empty.";
    EXPECT_EQ(SkillManage::getInstance()->skillArray[0]->LogicP, std::vector<int>(4, 123456789));
    editor()->setVisible(false);

    tap(Vec2(1150, 730));
    EXPECT_TRUE(battle->enemyMaster->army->cards.empty());
}
