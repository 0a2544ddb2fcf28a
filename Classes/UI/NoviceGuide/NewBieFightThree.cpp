// The third lesson: four gems in a row earn an extra turn, some skills have a target, and a summoned card
// ends the battle.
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
using enum GemColour::Value;
constexpr Rect firstCard{21, 497, 300, 180};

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
    {.touch = Step::Nothing,
     .until = Step::DeedDone,
     .deed = [](PlayLayer& battle) { battle.guideThreeLastStart(); }},
    missionPage(),

    // The enemies begin. Their first card casts its skill.
    {.number = Lesson::afterMission,
     .words = 39,
     .touch = Step::Nothing,
     .until = Step::DeedDone,
     .enemyCasts = true,
     .deed = letEnemyBegin},
    {.words = Step::silence,
     .shade = Step::Light,
     .touch = Step::Nothing,
     .until = Step::OwnTurn,
     .enemyCasts = true,
     .deed =
         [](PlayLayer&) {
             // If the player's turn has already started, `OwnTurn` will not come any more.
             if (CGameData::getInstance()->isMyTurn) MaskLayer::getInstance()->MaskCallbackTarget();
         }},
    {.words = 40, .shade = Step::Dark},
    {.words = 41, .isAbove = true, .shade = Step::Dark, .holes = {ownCard(2)}},

    // The player makes three rows of four gems. Each one earns an extra turn.
    {.words = 42,
     .shade = Step::Dark,
     .touch = Step::Through,
     .area = {660, 200, 80, 160},
     .gems = {{2, 3}, {3, 4}, {2, 5}, {2, 6}, {2, 4}},
     .swap = {{{3, 4}, {2, 4}}},
     .until = Step::Landing},
    {.words = 43,
     .shade = Step::Dark,
     .touch = Step::Through,
     .area = {750, 525, 80, 160},
     .gems = {{7, 3}, {7, 4}, {6, 5}, {7, 6}, {7, 5}},
     .swap = {{{7, 5}, {6, 5}}},
     .until = Step::Landing},
    {.words = Step::silence,
     .shade = Step::Light,
     .touch = Step::Nothing,
     .until = Step::BoardRests},  // the falling gems form another row
    {.shade = Step::Dark,
     .touch = Step::Through,
     .area = {560, 525, 80, 160},
     .gems = {{7, 1}, {7, 2}, {7, 3}, {6, 3}, {7, 4}},
     .swap = {{{7, 3}, {6, 3}}},
     .until = Step::Landing},

    // The charged card turns gems yellow. Its skill also has a target: the first card.
    {.words = 44,
     .isAbove = true,
     .shade = Step::Dark,
     .touch = Step::Through,
     .area = {26, 170, 300, 180},
     .holes = {ownCard(2)},
     .hand = tapAt({171, 275}),
     .until = Step::CardOpened},
    {.words = 45, .shade = Step::Dark, .holes = {skillText}},
    pressCast("stone_1.png", 0),
    {.words = Step::silence,
     .shade = Step::Dark,
     .touch = Step::Through,
     .area = firstCard,
     .holes = {{"BTC.csb", firstCard.origin}},
     .hand = tapAt({171, 575}),
     .until = Step::CastOver},

    // The enemies make two moves.
    {.words = 46,
     .shade = Step::Light,
     .touch = Step::AsBefore,
     .until = Step::EnemySwap,
     .enemySwap = {{{5, 6}, {5, 7}}},
     .deed =
         [](PlayLayer&) {
             planColours({Blue, Yellow, Yellow, Blue, Yellow, Yellow, Attack, Green, Brown, Red});
         }},

    {.words = Step::silence,
     .touch = Step::AsBefore,
     .until = Step::EnemySwap,
     .enemySwap = {{{7, 4}, {7, 3}}},
     .deed = [](PlayLayer&) { planColours({Green, Brown, Yellow, Purple}); }},
    {.touch = Step::AsBefore,
     .until = Step::OwnTurn,
     .deed = [](PlayLayer&) { planColours({Blue, Yellow, Yellow, Blue, Yellow, Yellow}); }},

    // A new card is summoned and ends the battle.
    {.words = 48, .shade = Step::Dark},
    {.words = 49, .shade = Step::Dark},
    {.words = 50, .shade = Step::Dark},
    {.words = Step::silence,
     .shade = Step::Light,
     .touch = Step::Nothing,
     .until = Step::DeedDone,
     .greeting = "guide_lyswcx_1",
     .deed = [](PlayLayer& battle) { battle.guideThreeSummon(); }},
    {.words = 51,
     .isAbove = true,
     .shade = Step::Dark,
     .holes = {ownCard(3)},
     .deed = [](PlayLayer& battle) { battle.changeMapByIndex(2, 2); }},
    {.words = Step::silence,
     .shade = Step::Dark,
     .touch = Step::Through,
     .area = {660, 520, 80, 160},
     .gems = {{6, 4}, {7, 2}, {7, 3}, {7, 4}, {7, 5}, {7, 6}},
     .swap = {{{7, 4}, {6, 4}}},
     .until = Step::Landing,
     .deed = [](PlayLayer&) { planColours({Purple, Blue, Brown, Brown, Blue}); }},
    {.words = 52, .isAbove = true, .shade = Step::Dark},
    {.words = 53, .isAbove = true, .shade = Step::Dark},
    {.words = 54, .isAbove = true, .shade = Step::Dark},
    {.words = Step::silence,
     .touch = Step::Through,
     .area = {21, 21, 300, 180},
     .holes = {ownCard(3)},
     .hand = tapAt({170, 110}),
     .until = Step::CardOpened},
    {.words = 55, .holes = {skillText}},
    pressCast("stone_6.png", 1.5f),
    {.words = Step::silence, .shade = Step::Light, .touch = Step::Nothing, .until = Step::BattleOver},

    {.words = 56, .shade = Step::Dark},
    {.words = 57, .shade = Step::Dark},
    {.words = 58, .shade = Step::Dark},
    victoryScreen(),
    {.number = Lesson::afterTaught,
     .isUnmasked = true,
     .deed = [](PlayLayer& battle) { battle.overGuideMainLayer(); }},
};

}  // namespace

const Lesson thirdLesson{.steps = inOrder(script),
                         .stage = -5,
                         .isTaught = true,
                         .colours = {Blue, Blue, Red, Blue, Red, Yellow, Blue, Blue, Blue, Yellow, Blue,
                                     Attack, Attack, Blue, Attack, Green, Brown, Blue},
                         .recoloured = {{4, 7}, {3, 7}, {0, 7}, {0, 6}, {7, 0}, {6, 0}, {0, 0}}};

// Gives all enemies the same attack and magic.
void NewBieFightThree::prepare(PlayLayer& battle) {
    for (CardSprite* card : battle.enemyMaster->army->cards) {
        card->setCurrentAttack(6);
        card->setCurrentMagic(4);
        card->updateCardDataUI();
    }
}
