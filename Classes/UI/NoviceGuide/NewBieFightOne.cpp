// The first lesson: swapping gems, and attacking with skulls.
#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/PlayLayer.h"
#include "Parse/Master.h"
#include "UI/NoviceGuide/ScriptedBattles.h"
#include "engine/base/NotificationCenter.h"

namespace {

using Step = LessonStep;
using enum GemColour::Value;
constexpr const char* skull = "stone_6.png";

// Removes the enemy's card at the end of the lesson, whatever health it has left.
void defeatEnemy(PlayLayer& battle) {
    const Army* enemies = battle.enemyMaster->army;
    endHighlight(enemies, 0, EffectKind::EnhanceHp);
    if (enemies && !enemies->cards.empty()) post("cmd_fightremovedeadcard", enemies->cards.front());
    battle.callAfter(1, [&battle] { battle.getCurrentFgihtStage(); });  // ends the battle
}

void createBoard(PlayLayer& battle) {
    constexpr int boardOfFirstLesson = 0;
    battle.guideOneLastInit();
    battle.initPlayGuide(boardOfFirstLesson);
}

void dropThreeSkulls(PlayLayer& battle) {
    planTopRow(battle, {{1, Purple}, {2, Green}, {3, Attack}, {4, Yellow}, {5, Attack}, {6, Attack}});
    resumeBattle(battle);  // the battle runs until the board is at rest
}

void explainLife(PlayLayer& battle) {
    endHighlight(battle.enemyMaster->army, 0, EffectKind::EnhanceArror);
    highlight(battle.enemyMaster->army, 0, EffectKind::EnhanceHp);
    resumeBattle(battle);
}

// `LessonStep` and `LessonSteps.h` explain how to read and write these steps.
const std::vector<Step> script{
    // The two sides take their places.
    say(0),  // "Lamplighter name! I am Corvane. There is a raider at ..."
    say(1),  // "Only one? Then why do you whisper?"
    say(2),  // "He has brought a drum. Osric! Take your place, please."
    {.words = Step::noWords,
     .shade = Step::Light,
     .until = Step::ActionDone,
     .action = [](PlayLayer& battle) { battle.guideOneCardSelf(); }},
    sayInLight(3),  // "This card is Osric. Whoever stands on the left fights ..."
    sayInLight(4),  // "He looks worried."
    {.until = Step::ActionDone,
     .removesMask = true,
     .action = [](PlayLayer& battle) { battle.guideOneCardEnemy(); }},
    say(5),         // "He always does. And there, on the right, is the raider."
    sayInLight(6),  // "Defeat every card on the right, and the battle is yours."
    missionPage(),

    // The board appears.
    sayInLight(7),  // "Now the board. Every gem ..."
    {.until = Step::ActionDone, .removesMask = true, .action = createBoard},
    say(8),  // "Swap two neighbours. Three or more of a kind in a row ..."

    // The first swap clears two groups of three gems, and three skulls fall from above.
    forceSwap({{4, 3}, {4, 4}}, {.words = 9,  // "Try it. Drag this gem one place to the right."
                                 .gems = {{4, 1}, {4, 2}, {4, 3}, {4, 4}, {4, 5}, {4, 6}},
                                 .until = Step::Swap}),
    {.shade = Step::Light, .touch = Step::NoTouches, .until = Step::Landing, .action = dropThreeSkulls},
    say(10),       // "Two rows with one move! That took me a year to learn."
    say(11),       // "New gems fall from above. Look at the top row."
    {.words = 12,  // "Skulls! They make your first card strike ..."
     .gemShape = skull,
     .gems = {{7, 3}, {7, 5}, {7, 6}}},
    {.words = 13,  // "The number beside the staff is his attack: that is how ..."
     .holes = {ownCard(0)},
     .action = [](PlayLayer& battle) { highlight(battle.ownArmy, 0, EffectKind::EnhanceAttack); }},

    // The second swap clears the skulls, so the hero attacks.
    forceSwap({{7, 3}, {7, 4}},
              {.words = 14,  // "Bring the skulls together. Drag this one to the right."
               .gemShape = skull,
               .gems = {{7, 3}, {7, 4}, {7, 5}, {7, 6}},
               .until = Step::Swap,
               .action =
                   [](PlayLayer& battle) {
                       endHighlight(battle.ownArmy, 0, EffectKind::EnhanceAttack);
                       planTopRow(battle, {{4, Yellow}, {5, Attack}, {6, Purple}});
                   }}),
    {.touch = Step::NoTouches, .gems = {{7, 3}, {7, 4}, {7, 5}, {7, 6}}, .until = Step::Landing},

    // The attack has reduced the enemy's armour and life.
    {.words = 15, .holes = {enemyCard()}},  // "A clean hit! Now look at the raider."
    {.words = 16,                           // "Beside the shield: his armour. It takes the blow first."
     .holes = {enemyCard()},
     .action = [](PlayLayer& battle) { highlight(battle.enemyMaster->army, 0, EffectKind::EnhanceArror); }},
    {.words = 17,  // "Beside the heart: life. At zero a card falls. This one ..."
     .holes = {enemyCard()},
     .action = explainLife},
    {.touch = Step::NoTouches, .until = Step::BattleOver, .action = defeatEnemy},

    say(18),  // "Victory! He has run home. It was nearly lunch."
    say(19),  // "Thank you, Osric. You may breathe out now."
    say(20),  // "He will not. Here is your reward. The next ones come ..."
    victoryScreen(),
    {.removesMask = true, .action = finishLesson},
};

}  // namespace

const Lesson firstLesson{.steps = numbered(script),
                         .stage = -7,  // the stage with the texts of this lesson's pages
                         .isTaught = true,
                         .isStaged = true,      // the cards enter when the script says so
                         .mayEndAtOnce = true,  // skips the last steps if the server wants short tutorials
                         .computer = AiType::Patient};
