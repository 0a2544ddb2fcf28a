#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/PlayLayer.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "UI/NoviceGuide/ScriptedBattles.h"
#include "engine/base/NotificationCenter.h"
#include "engine/scene/Actions.h"

namespace {

using Step = LessonStep;
constexpr Rect castButton{1134, 0, 200, 200};
const Step::Hand tapCast{{1234, 100}, {0, -10}};

// Starts the enemy's turn. In this turn, the enemy's first card casts its skill.
void letEnemyBegin(PlayLayer& battle) {
    battle.initAllSushiVec();
    for (int slot = 0; slot < 4; ++slot) battle.changeMapEnemyIndex(slot, 0);
    battle.changeGameStage(numberAsObject(BattleStage::EnemyStart));
    CGameData::getInstance()->isMyTurn = false;
    startTick(battle);
    MaskLayer::getInstance()->setCanClick(true);
    battle.waitForThreeNext();
}

const std::vector<Step> script{
    {.number = 1,
     .next = 100,
     .touch = Step::Nothing,
     .deed = [](PlayLayer& battle) { battle.guideThreeLastStart(); }},
    {.number = 100, .next = -100, .isUnmasked = true, .deed = openMission},
    {.number = 2, .next = 3, .words = 39, .touch = Step::Nothing, .enemyCasts = true, .deed = letEnemyBegin},
    {.number = 3,
     .next = 4,
     .words = Step::silence,
     .shade = Step::Light,
     .touch = Step::Nothing,
     .until = Step::OwnTurn,
     .enemyCasts = true,
     .deed =
         [](PlayLayer&) {
             // If the player's turn has already started, `OwnTurn` will not come any more.
             if (CGameData::getInstance()->isMyTurn) MaskLayer::getInstance()->MaskCallbackTarget();
         }},
    {.number = 4, .next = 5, .words = 40, .shade = Step::Dark},
    {.number = 5,
     .next = 6,
     .words = 41,
     .isAbove = true,
     .shade = Step::Dark,
     .holes = {{"BTC.csb", {21, 175}}}},

    // The player makes three runs of four gems.
    {.number = 6,
     .next = 7,
     .words = 42,
     .shade = Step::Dark,
     .touch = Step::Through,
     .area = {660, 200, 80, 160},
     .gems = {{2, 3}, {3, 4}, {2, 5}, {2, 6}, {2, 4}},
     .swap = {{{3, 4}, {2, 4}}},
     .until = Step::Landing},
    {.number = 7,
     .next = 8,
     .words = 43,
     .shade = Step::Dark,
     .touch = Step::Through,
     .area = {750, 525, 80, 160},
     .gems = {{7, 3}, {7, 4}, {6, 5}, {7, 6}, {7, 5}},
     .swap = {{{7, 5}, {6, 5}}},
     .until = Step::Landing},
    {.number = 8,
     .next = 9,
     .words = Step::silence,
     .shade = Step::Light,
     .touch = Step::Nothing,
     .until = Step::BoardRests},  // the falling gems form another run
    {.number = 9,
     .next = 10,
     .shade = Step::Dark,
     .touch = Step::Through,
     .area = {560, 525, 80, 160},
     .gems = {{7, 1}, {7, 2}, {7, 3}, {6, 3}, {7, 4}},
     .swap = {{{7, 3}, {6, 3}}},
     .until = Step::Landing},

    // The charged card changes the colour of gems.
    {.number = 10,
     .next = 111,
     .words = 44,
     .isAbove = true,
     .shade = Step::Dark,
     .touch = Step::Through,
     .area = {26, 170, 300, 180},
     .holes = {{"BTC.csb", {21, 175}}},
     .hand = {{{171, 275}, {0, -10}}},
     .until = Step::CardOpened},
    {.number = 111, .next = 11, .words = 45, .shade = Step::Dark, .holes = {skillText}},
    {.number = 11,
     .next = 12,
     .words = Step::silence,
     .shade = Step::Dark,
     .touch = Step::Through,
     .area = castButton,
     .holes = {{"stone_1.png", {1204, 70}, {2.2f, 2.2f}}},
     .hand = tapCast,
     .until = Step::CastPressed},
    {.number = 12,
     .next = 13,
     .words = Step::silence,
     .shade = Step::Dark,
     .touch = Step::Through,
     .area = {21, 497, 300, 180},
     .holes = {{"BTC.csb", {21, 497}}},
     .hand = {{{171, 575}, {0, -10}}},
     .until = Step::CastOver},
    {.number = 13,
     .next = 14,
     .words = 46,
     .shade = Step::Light,
     .touch = Step::AsBefore,
     .until = Step::EnemySwap,
     .enemySwap = {{{5, 6}, {5, 7}}},
     .deed = [](PlayLayer&) { layDown({0, 4, 4, 0, 4, 4, 6, 2, 3, 1}); }},

    // The enemy makes two moves.
    {.number = 14,
     .next = 15,
     .words = Step::silence,
     .touch = Step::AsBefore,
     .until = Step::EnemySwap,
     .enemySwap = {{{7, 4}, {7, 3}}},
     .deed = [](PlayLayer&) { layDown({2, 3, 4, 5}); }},
    {.number = 15,
     .next = 16,
     .touch = Step::AsBefore,
     .until = Step::OwnTurn,
     .deed = [](PlayLayer&) { layDown({0, 4, 4, 0, 4, 4}); }},

    // A new card is summoned and ends the battle.
    {.number = 16, .next = 117, .words = 48, .shade = Step::Dark},
    {.number = 117, .next = 17, .words = 49, .shade = Step::Dark},
    {.number = 17, .next = 18, .words = 50, .shade = Step::Dark},
    {.number = 18,
     .next = 19,
     .words = Step::silence,
     .shade = Step::Light,
     .touch = Step::Nothing,
     .greeting = "guide_lyswcx_1",
     .deed = [](PlayLayer& battle) { battle.guideThreeSummon(); }},
    {.number = 19,
     .next = 20,
     .words = 51,
     .isAbove = true,
     .shade = Step::Dark,
     .holes = {{"BTC.csb", {21, 21}}},
     .deed = [](PlayLayer& battle) { battle.changeMapByIndex(2, 2); }},
    {.number = 20,
     .next = 21,
     .words = Step::silence,
     .shade = Step::Dark,
     .touch = Step::Through,
     .area = {660, 520, 80, 160},
     .gems = {{6, 4}, {7, 2}, {7, 3}, {7, 4}, {7, 5}, {7, 6}},
     .swap = {{{7, 4}, {6, 4}}},
     .until = Step::Landing,
     .deed = [](PlayLayer&) { layDown({5, 0, 3, 3, 0}); }},
    {.number = 21, .next = 22, .words = 52, .isAbove = true, .shade = Step::Dark},
    {.number = 22, .next = 23, .words = 53, .isAbove = true, .shade = Step::Dark},
    {.number = 23, .next = 24, .words = 54, .isAbove = true, .shade = Step::Dark},
    {.number = 24,
     .next = 25,
     .words = Step::silence,
     .touch = Step::Through,
     .area = {21, 21, 300, 180},
     .holes = {{"BTC.csb", {21, 21}}},
     .hand = {{{170, 110}, {0, -10}}},
     .until = Step::CardOpened},
    {.number = 25, .next = 26, .words = 55, .holes = {skillText}},
    {.number = 26,
     .next = 27,
     .words = Step::silence,
     .shade = Step::Dark,
     .touch = Step::Through,
     .area = castButton,
     .holes = {{"stone_6.png", {1204, 70}, {2.2f, 2.2f}}},
     .hand = tapCast,
     .until = Step::CastPressed,
     .lingers = 1.5f},
    {.number = 27, .next = 28, .words = Step::silence, .shade = Step::Light, .touch = Step::Nothing},

    {.number = 28, .next = 29, .words = 56, .shade = Step::Dark},
    {.number = 29, .next = 30, .words = 57, .shade = Step::Dark},
    {.number = 30, .next = 31, .words = 58, .shade = Step::Dark},
    {.number = 31, .next = -100, .isUnmasked = true, .deed = showVictory},
    {.number = 32,
     .next = 33,
     .isUnmasked = true,
     .deed = [](PlayLayer& battle) { battle.overGuideMainLayer(); }},
};

}  // namespace

const Lesson thirdLesson{.steps = script,
                         .stage = -5,
                         .afterMission = 2,
                         .afterTaught = 32,
                         .isTaught = true,
                         .colours = {0, 0, 1, 0, 1, 4, 0, 0, 0, 4, 0, 6, 6, 0, 6, 2, 3, 0},
                         .recoloured = {{4, 7}, {3, 7}, {0, 7}, {0, 6}, {7, 0}, {6, 0}, {0, 0}}};

// Gives all enemies the same attack and magic.
void NewBieFightThree::prepare(PlayLayer& battle) {
    for (CardSprite* card : battle.enemyMaster->army->cards) {
        card->setCurrentAttack(6);
        card->setCurrentMagic(4);
        card->updateCardDataUI();
    }
}
