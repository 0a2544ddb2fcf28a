// The scripts of lessons 4 to 8. The guide speaks before and after these battles, and the player fights
// freely. Lessons 5 and 7 are puzzles with a prescribed solution. The numbers of the guide's words
// are rows of the table "Guide_Story".

#include "CoreFight/PlayLayer.h"
#include "Parse/CGameData.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "UI/NoviceGuide/ScriptedBattles.h"

namespace {

using Step = LessonStep;
using enum GemColour::Value;

// --- Steps

// Resumes the battle and lets all touches reach it. If the battle has already ended during the dialogue, the
// guide continues instead, because the battle will not report its end again.
void letPlay(PlayLayer& battle) {
    MaskLayer::getInstance()->SetMaskSwallowTouches(false);
    const bool hasServerReplied = CGameData::getInstance()->isNoviceEndBack;
    const bool hasReportedEnd = !battle.isFightActive && hasServerReplied;
    if (hasReportedEnd) {
        // This step is still starting, so the next one has to wait for the next frame.
        battle.callAfter(0, startNextStep);
    } else {
        resumeBattle(battle);
    }
}

// The player fights freely until the battle reports this event.
Step freePlay(Step::Event until) {
    return watchUntil(until, letPlay);
}

void restart(PlayLayer& battle) {
    battle.GuideOverGameReset();
}

// Adds two steps for a mistake of the player: the guide explains it, then the battle starts over. The guide
// jumps to `number`, the first of these steps.
void addMistake(std::vector<Step>& steps, int number, int words) {
    steps.push_back({.number = number, .words = words});
    steps.push_back({.removesMask = true, .action = restart});
}

struct StoryWords {
    int before, afterVictory;
    std::optional<int> afterDefeat{};  // if set, the battle starts over after a defeat
};

std::vector<Step> story(const StoryWords& words) {
    std::vector<Step> steps{
        say(words.before),
        freePlay(Step::BattleOver),
        say(words.afterVictory),
        {.removesMask = true, .action = finishLesson},
    };
    if (words.afterDefeat) addMistake(steps, Lesson::defeat, *words.afterDefeat);
    return steps;
}

// --- Puzzles
//
// The solution of a puzzle starts with a prescribed swap and the skill of a prescribed card. `Puzzles.cpp`
// checks the moves.

struct PuzzleScript {
    void (*prepareCards)(PlayLayer&);
    Step::Event secondMoveOver;  // the words about the second move appear after this event
    // --- The guide's words
    int opening, afterFirstMove, afterSecondMove, afterVictory;
    int wrongFirstMove, wrongSecondMove, wrongThirdMove;
};

std::vector<Step> puzzle(const PuzzleScript& script) {
    std::vector<Step> steps{
        {.words = script.opening, .action = script.prepareCards},
        freePlay(Step::PuzzleMove),
        say(script.afterFirstMove),
        freePlay(script.secondMoveOver),
        say(script.afterSecondMove),
        freePlay(Step::BattleOver),
        say(script.afterVictory),
        {.removesMask = true, .action = finishLesson},
    };
    addMistake(steps, Lesson::wrongFirstMove, script.wrongFirstMove);
    addMistake(steps, Lesson::wrongSecondMove, script.wrongSecondMove);
    addMistake(steps, Lesson::wrongThirdMove, script.wrongThirdMove);
    return steps;
}

// The gems that change their colour when a skill is cast in a puzzle.
const std::vector<GemCell> recoloured{{4, 0}, {5, 0}, {6, 0}, {6, 2}, {7, 2}, {2, 3},
                                      {1, 4}, {5, 5}, {6, 5}, {7, 5}, {6, 6}, {7, 6}};

constexpr int firstCard = 0, secondCard = 1;

void charge(PlayLayer& battle, int ownSlot) {
    setMissingEnergy(battle, ownSlot, 0);
}

void prepareFifthLesson(PlayLayer& battle) {
    battle.initAllSushiVec();
    charge(battle, secondCard);
    chargeAllEnemies(battle);
}

void prepareSeventhLesson(PlayLayer& battle) {
    battle.initAllSushiVec();
    setMissingEnergy(battle, firstCard, 4);
    charge(battle, secondCard);
    setMissingEnergyOfEnemy(battle, firstCard, 3);
}

}  // namespace

// --- The lessons

const Lesson fourthLesson{
    .steps = numbered(story({.before = 27,           // "A lone fighter can win too. Watch the board and ..."
                             .afterVictory = 28})),  // "Well fought! The next city lies open."
    .firstColours = GemColour::energies};            // no skulls on the first board

const Lesson fifthLesson{
    .steps =
        numbered(puzzle({.prepareCards = prepareFifthLesson,
                         .secondMoveOver = Step::PuzzleMove,
                         .opening = 29,          // "Look closely: one swap makes two rows at once. Find it!"
                         .afterFirstMove = 30,   // "That is the one! Now let your second card use its skill."
                         .afterSecondMove = 35,  // "See how the skill paints the board anew?"
                         .afterVictory = 31,     // "You read the board like a master."
                         .wrongFirstMove = 32,   // "That was not the move. Let us try again."
                         .wrongSecondMove = 33,  // "No second swap! First use the skill."
                         .wrongThirdMove = 34})),  // "Too soon. Let us start over."
    // New gems fall in this order.
    .colours = {Purple, Purple, Green,  Blue, Red,   Purple, Red, Blue,  Yellow, Red, Green,
                Brown,  Purple, Purple, Red,  Green, Brown,  Red, Green, Purple, Red, Purple},
    .recoloured = recoloured,
    .puzzle = Lesson::Puzzle{.swap = {{3, 3}, {3, 4}}, .wrongCaster = nullptr}};  // any card may cast

const Lesson sixthLesson{
    .steps = numbered(story({.before = 36,            // "This enemy waits for your mistakes. Give it none."
                             .afterVictory = 37}))};  // "Not a single mistake. I am proud to fight ..."

const Lesson seventhLesson{
    .steps = numbered(puzzle({.prepareCards = prepareSeventhLesson,
                              .secondMoveOver = Step::OwnTurn,  // after the enemy's answering move
                              .opening = 38,  // "Save the full card for later. First make a row of four."
                              .afterFirstMove = 41,     // "Four in a row: the turn is still yours."
                              .afterSecondMove = 47,    // "Now is the time for the second card."
                              .afterVictory = 39,       // "Patience wins battles. Remember that."
                              .wrongFirstMove = 40,     // "Not yet! The swap comes first."
                              .wrongSecondMove = 42,    // "Wait for the right card."
                              .wrongThirdMove = 43})),  // "That moment has passed. Once more!"
    .mayBeLeft = false,
    .colours = {Red, Red, Green, Purple},
    .recoloured = recoloured,
    // The card "2_card" must not cast before the enemy's move.
    .puzzle =
        Lesson::Puzzle{.swap = {{4, 4}, {3, 4}}, .wrongCaster = "2_card", .enemySwap = {{{0, 0}, {1, 0}}}}};

const Lesson eighthLesson{
    .steps = numbered(story({.before = 44,          // "This is the last test. Use all that you have learned."
                             .afterVictory = 45,    // "You are ready, Lamplighter."
                             .afterDefeat = 46})),  // "We were beaten, but not broken. Once more!"
    .mayBeLost = false,
    .computer = AiType::LovesAttackGems};
