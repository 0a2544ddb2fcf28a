// The third lesson: four gems in a row earn an extra turn, some skills have a target, and a summoned card
// ends the battle.
#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/PlayLayer.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "UI/NoviceGuide/ScriptedBattles.h"
#include "engine/base/NotificationCenter.h"

namespace {

using Step = LessonStep;
using enum GemColour::Value;
constexpr float secondsToWatch = 1.5f;  // the time for a skill's effect before the lesson continues
const Rect firstOwnCard = areaOfOwnCard(0);

// Starts the enemy's turn. In this turn, the enemy's first card casts its skill.
void letEnemyBegin(PlayLayer& battle) {
    battle.initAllSushiVec();  // the positions of the gems
    chargeAllEnemies(battle);
    battle.changeGameStage(numberAsObject(BattleStage::EnemyStart));
    CGameData::getInstance()->isMyTurn = false;
    resumeBattle(battle);
    battle.waitForThreeNext();  // continues the lesson after two seconds
}

// Continues the lesson if the player's turn has started during the previous step, because the event `OwnTurn`
// will not be reported again.
void continueIfOwnTurnHasStarted(PlayLayer&) {
    if (CGameData::getInstance()->isMyTurn) startNextStep();
}

std::vector<Step> joined(const std::vector<std::vector<Step>>& parts) {
    std::vector<Step> all;
    for (const auto& part : parts) all.insert(all.end(), part.begin(), part.end());
    return all;
}

// `LessonStep` and `LessonSteps.h` explain how to read and write these steps.
//
// The first new gems have the colours of `Lesson::colours` below. Each call of `planColours` replaces the
// colours that are left.

// The enemies begin. Their first card casts its skill.
const std::vector<Step> enemiesBegin{
    {.touch = Step::NoTouches,
     .until = Step::ActionDone,
     .action = [](PlayLayer& battle) { battle.guideThreeLastStart(); }},  // creates the board
    missionPage(),
    {.words = 39,  // "Careful. All four glow, and they begin."
     .touch = Step::NoTouches,
     .until = Step::ActionDone,
     .enemyCasts = true,
     .action = letEnemyBegin},
    {.words = Step::noWords,
     .shade = Step::Light,
     .touch = Step::NoTouches,
     .until = Step::OwnTurn,
     .enemyCasts = true,
     .action = continueIfOwnTurnHasStarted},
    say(40),       // "They jeered, and our armour shrank. Words do that. Our ..."
    {.words = 41,  // "Nerine can turn this. Her stone is blue, so we need ..."
     .isAbove = true,
     .holes = {ownCard(2)}},
};

// The player makes three rows of four gems. Each one earns an extra turn. Gems are written as {row, column},
// counted from 0 in the lower left corner.
const std::vector<Step> rowsOfFour{
    forceSwap({{3, 4}, {2, 4}}, {.words = 42,  // "Four in a row earn another turn. Drag this gem down!"
                                 .gems = {{2, 3}, {3, 4}, {2, 5}, {2, 6}, {2, 4}},
                                 .until = Step::Landing}),
    forceSwap({{7, 5}, {6, 5}}, {.words = 43,  // "And four again. The same trick: down."
                                 .gems = {{7, 3}, {7, 4}, {6, 5}, {7, 6}, {7, 5}},
                                 .until = Step::Landing}),
    watchUntil(Step::BoardRests),  // the falling gems form another row
    forceSwap(
        {{7, 3}, {6, 3}},
        {.words = Step::noWords, .gems = {{7, 1}, {7, 2}, {7, 3}, {6, 3}, {7, 4}}, .until = Step::Landing}),
};

// The charged card turns gems yellow. Its skill also has a target: the first card.
const std::vector<Step> skillWithTarget{
    tapOwnCard(2, {.words = 44, .isAbove = true, .until = Step::CardOpened}),  // "She glows. Tap her card."
    {.words = 45, .holes = {skillText}},             // "This skill asks for an ally. Press ..."
    pressCast("stone_1.png", /*secondsToWatch=*/0),  // the player still has to choose the target
    tapOwnCard(
        0, {.words = Step::noWords, .holes = {{"BTC.csb", firstOwnCard.origin}}, .until = Step::CastOver}),
};

// Touches on the first card still reach the battle, as in the step before, but the battle ignores them.
const std::vector<Step> enemiesMoveTwice{
    {.words = 46,  // "Yellow everywhere! And now they move."
     .shade = Step::Light,
     .touch = Step::OnlyArea,
     .area = firstOwnCard,
     .until = Step::EnemySwap,
     .enemySwap = {{{5, 6}, {5, 7}}},
     .action =
         [](PlayLayer&) {
             planColours({Blue, Yellow, Yellow, Blue, Yellow, Yellow, Attack, Green, Brown, Red});
         }},

    {.words = Step::noWords,
     .shade = Step::Light,
     .touch = Step::OnlyArea,
     .area = firstOwnCard,
     .until = Step::EnemySwap,
     .enemySwap = {{{7, 4}, {7, 3}}},
     .action = [](PlayLayer&) { planColours({Green, Brown, Yellow, Purple}); }},
    {.words = Step::noWords,
     .shade = Step::Light,
     .touch = Step::OnlyArea,
     .area = firstOwnCard,
     .until = Step::OwnTurn,
     .action = [](PlayLayer&) { planColours({Blue, Yellow, Yellow, Blue, Yellow, Yellow}); }},
};

// A new card is summoned and ends the battle.
const std::vector<Step> summonedCardWins{
    say(48),  // "They keep coming! I have run out of friends to call."
    say(49),  // "I have not. There is one who lit the very first lamp."
    say(50),  // "I wrote to her this morning. She never answers letters."
    {.words = Step::noWords,
     .shade = Step::Light,
     .touch = Step::NoTouches,
     .until = Step::ActionDone,
     .greeting = "guide_lyswcx_1",
     .action = [](PlayLayer& battle) { battle.guideThreeSummon(); }},
    {.words = 51,  // "No. I come in person."
     .isAbove = true,
     .holes = {ownCard(3)},
     .action =
         [](PlayLayer& battle) {
             constexpr int slotOfCaster = 2, missing = 2;  // the card has already cast its skill
             setMissingEnergy(battle, slotOfCaster, missing);
         }},
    forceSwap({{7, 4}, {6, 4}},
              {.words = Step::noWords,
               .gems = {{6, 4}, {7, 2}, {7, 3}, {7, 4}, {7, 5}, {7, 6}},
               .until = Step::Landing,
               .action = [](PlayLayer&) { planColours({Purple, Blue, Brown, Brown, Blue}); }}),
    {.words = 52, .isAbove = true},  // "Five in a row: a surge! Each of these gems ..."
    {.words = 53, .isAbove = true},  // "Yellow. My colour. Thank you, child."
    {.words = 54, .isAbove = true},  // "Now let us have some light."
    tapOwnCard(3, {.words = Step::noWords, .until = Step::CardOpened}),
    {.words = 55, .holes = {skillText}},  // "Read it, then press Cast. She has waited an age. She ..."
    pressCast("stone_6.png", secondsToWatch),
    watchUntil(Step::BattleOver),
};

const std::vector<Step> afterBattle{
    say(56),  // "The battle is won. Mind your eyes for an hour."
    say(57),  // "Will she come again?"
    say(58),  // "Once is a gift. ..."
    victoryScreen(),
    {.removesMask = true, .action = [](PlayLayer& battle) { battle.overGuideMainLayer(); }},  // opens the hub
};

}  // namespace

const Lesson thirdLesson{.steps = numbered(joined({enemiesBegin, rowsOfFour, skillWithTarget,
                                                   enemiesMoveTwice, summonedCardWins, afterBattle})),
                         .stage = -5,  // the stage with the texts of this lesson's pages
                         .isTaught = true,
                         // New gems fall in this order.
                         .colours = {Blue, Blue, Red, Blue, Red, Yellow, Blue, Blue, Blue, Yellow, Blue,
                                     Attack, Attack, Blue, Attack, Green, Brown, Blue},
                         // The skills recolour these gems, in this order, instead of random ones.
                         .recoloured = {{4, 7}, {3, 7}, {0, 7}, {0, 6}, {7, 0}, {6, 0}, {0, 0}}};

// Gives all enemies the same attack and magic.
void NewBieFightThree::prepare(PlayLayer& battle) {
    for (CardSprite* card : battle.enemyMaster->army->cards) {
        card->setCurrentAttack(6);
        card->setCurrentMagic(4);
        card->updateCardDataUI();
    }
}
