// Tests the battle screen apart from the fight itself: announcements, settings, a lost connection,
// reinforcements and the tools for developers.
#include <algorithm>
#include <vector>

#include "BattleScreenFixture.h"
#include "CoreFight/Skills/Skill.h"
#include "CoreFight/Skills/SkillManage.h"
#include "SystemManager.h"
#include "Tools/AudioManager.h"
#include "Tools/Settings.h"
#include "engine/base/NotificationCenter.h"

// --- Announcements

// The same gems can cause an extra turn, a surge of mana and a critical hit at once.
TEST_F(BattleScreenTest, AnnouncementsDoNotOverlap) {
    const char *extraTurn = "pic_ewaihuihe.png", *manaSurge = "pic_baojixuneng.png",
               *criticalHit = "pic_gongjibaoji.png";
    const auto sortedHeights = [this] {
        std::vector<float> heights;
        for (Node* announcement : announcements()) {
            if (announcement) heights.push_back(announcement->getPositionY());
        }
        std::ranges::sort(heights);
        return heights;
    };
    constexpr float letterHeight = 80;
    const Vec2 middleOfBoard(320, 320), topLeft(20, 620), bottomRight(620, 20);
    startBattle();
    for (Vec2 place : {middleOfBoard, topLeft, bottomRight}) {
        waitUntil([&] { return sortedHeights().empty(); });
        for (const char* picture : {extraTurn, manaSurge, criticalHit}) announce(picture, place);
        const std::vector<float> lines = sortedHeights();
        ASSERT_EQ(lines.size(), 3u);
        EXPECT_GT(lines[1] - lines[0], letterHeight);
        EXPECT_GT(lines[2] - lines[1], letterHeight);
    }

    // A cast removes them.
    charge(own(1));
    battle->OpenTargeCP_Skill(own(1));
    EXPECT_TRUE(sortedHeights().empty());
}

// Otherwise, the banner would keep glowing above the board, which is darkened while a skill is cast.
TEST_F(BattleScreenTest, TheTurnBannerMovesUnderTheCardsBeforeTheFirstCast) {
    const auto isBannerUnderCards = [this] {
        return turnBanner()->getLocalZOrder() < cardLayer()->getLocalZOrder();
    };
    constexpr double secondsAboveCards = 0.85;
    startBattle();
    for (auto startTurn : {&PlayLayer::EnemyTurnAtcion, &PlayLayer::MyTurnAtcion}) {
        (battle->*startTurn)();
        EXPECT_FALSE(isBannerUnderCards()) << "The banner must be readable at first.";
        wait(secondsAboveCards);
        EXPECT_TRUE(isBannerUnderCards());
    }
}

// --- Settings and lost connections

TEST_F(BattleScreenTest, SettingsOpenOnlyOnceAndOnlyDuringTheFight) {
    startBattle();
    openSettings();
    const WeakPtr<Node> settings = SystemManager::getInstance()->settingsLayer.get();
    ASSERT_TRUE(settings);
    openSettings();
    EXPECT_EQ(SystemManager::getInstance()->settingsLayer.get(), settings.get());
    settings->removeFromParent();
    wait(0.1);
    battle->isFightActive = false;  // the fight is over
    openSettings();
    EXPECT_FALSE(SystemManager::getInstance()->settingsLayer);
}

TEST_F(BattleScreenTest, SettingsTakeEffectAtOnce) {
    startBattle();
    const char *music = "CheckBox_YY", *vibration = "CheckBox_ZD", *close = "btn_FH";
    auto* audio = AudioManager::getInstance();
    const bool wasVibrating = audio->getAudioVibrateState();
    openSettings();
    tap(music);
    EXPECT_FALSE(audio->getAudioMusicState());
    tap(music);
    EXPECT_TRUE(audio->getAudioMusicState());
    tap(vibration);
    EXPECT_NE(audio->getAudioVibrateState(), wasVibrating);
    tap(vibration);
    EXPECT_EQ(audio->getAudioVibrateState(), wasVibrating);
    tap(close);
    wait(0.5);
    EXPECT_FALSE(SystemManager::getInstance()->settingsLayer);
    EXPECT_TRUE(battle->isFightActive);
}

TEST_F(BattleScreenTest, ALostConnectionOpensOnlyOneMessageBox) {
    startBattle();
    const size_t childrenBefore = battle->getChildren().size();
    for (int reports = 0; reports < 2; ++reports) post("CMD_BackToArmLayer");
    EXPECT_EQ(battle->getChildren().size(), childrenBefore + 1);
    wait(0.5);
    const char* message = "The connection to the duel was lost. Please log in again.";
    EXPECT_TRUE(shown(message));
    tap("btn_QX");
    wait(0.5);
    EXPECT_FALSE(shown(message));
}

// --- Reinforcements

TEST_F(BattleScreenTest, ReinforcementsTakeTheFreeSlots) {
    constexpr int levelOfReinforcements = 5;  // see `reinforce`
    constexpr int firstEnemyPlace = 4;        // the places 0 to 3 belong to the player
    startBattle();
    for (CardSprite* gone : {enemy(1), enemy(2)}) removeCard(gone);
    // "nobody" is not in the table of cards, and slot 7 does not exist.
    reinforce(Side::Enemy, {{"41_card", 2}, {"nobody", 0}, {"42_card", 1}, {"43_card", 7}});
    EXPECT_TRUE(data->summonCardIds.empty());
    ASSERT_EQ(battle->enemyMaster->army->cards.size(), 4u);
    for (size_t slot = 0; slot < 4; ++slot) EXPECT_EQ(enemy(slot)->arrayID, static_cast<int>(slot));
    EXPECT_EQ(enemy(1)->id, "42_card");
    EXPECT_EQ(enemy(1)->lv, levelOfReinforcements);
    EXPECT_EQ(enemy(1)->tagID, firstEnemyPlace + 1);
    wait(3);  // until the cards have entered
    openPanel(enemy(2));
    EXPECT_TRUE(shown("Straw Knight"));
}

TEST_F(BattleScreenTest, ReinforcementsLookLikeThePlayersOtherCards) {
    startBattle();
    removeCard(own(3));
    reinforce(Side::Own, {{"41_card", 3}});
    ASSERT_EQ(own(3)->id, "41_card");
    // The stone with a card's cost is on different sides for the player and the enemy.
    const auto stonePosition = [](CardSprite* card) { return card->costNode->getParent()->getPositionX(); };
    EXPECT_NE(stonePosition(own(0)), stonePosition(enemy(0)));
    EXPECT_EQ(stonePosition(own(3)), stonePosition(own(0)));
}

// --- Developer tools

TEST_F(BattleScreenTest, DevelopersCanEditSkillsAndChargeOrKillEnemies) {
    startBattle();
    EXPECT_FALSE(hasTools()) << "Players do not see the tools.";
    EXPECT_FALSE(skillEditor()->isVisible());

    Settings::current().developer = true;
    startBattle();
    Settings::current().developer = false;
    // The positions of the buttons.
    const Vec2 chargeEnemies(1284, 730), openSkillEditor(400, 730), killEnemies(1150, 730);
    tap(chargeEnemies);
    EXPECT_EQ(enemy(0)->mp, enemy(0)->f_maxmp);
    EXPECT_EQ(own(0)->mp, 0);

    // The editor saves an empty form in spite of the error. The skill then has invalid values.
    tap(openSkillEditor);
    ASSERT_TRUE(skillEditor()->isVisible());
    constexpr const char* saveButton = "Button_2";
    tap(saveButton);
    EXPECT_TRUE(shown("Text_Error"));
    constexpr int valueOfEmptyField = 123456789;
    EXPECT_EQ(SkillManage::getInstance()->skillArray[0]->LogicP, std::vector<int>(4, valueOfEmptyField));
    skillEditor()->setVisible(false);

    tap(killEnemies);
    EXPECT_TRUE(battle->enemyMaster->army->cards.empty());
}
