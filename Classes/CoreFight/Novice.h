#pragma once

#include <optional>
#include <string>
#include <vector>

#include "Forward.h"
#include "Numbers.h"
#include "Prelude.h"
#include "SceneManager.h"

// The interface between the battle and its tutorial. A new player fights up to eight scripted battles, the
// lessons. Their scripts are in `UI/NoviceGuide/`.
//
// A `Lesson` contains the settings of the whole battle, a `LessonStep` those of the current step. The battle
// reads both and reports events with `tellLesson`. In all other battles, both are empty, so the battle needs
// no special cases for single lessons.

struct GemCell {
    int row, col;
    bool operator==(const GemCell&) const = default;
};

struct GemSwap {
    GemCell from, to;
    bool joins(GemCell a, GemCell b) const { return (from == a && to == b) || (from == b && to == a); }
};

// One step of a lesson. It says what the mask shows, what the player may touch, and what happens in the
// battle. The next step starts after a tap, or after the event `until`.
//
// Without `words`, the text of the step before stays. Everything else only depends on the step itself, so you
// can insert steps without changing the look of the later ones.
struct LessonStep {
    // A bright hole in the dark mask, in the shape of a picture or a layout. If there is neither, the hole is
    // a rectangle, and `place` is its corner.
    struct Hole {
        std::string picture;
        Vec2 place;
        Vec2 scale{1, 1};
        Size size{};
    };
    // A hand that shows a drag, again and again.
    struct Hand {
        Vec2 from, by;
    };
    enum Shade { Dark, Light };
    enum Touch {
        TapContinues,  // a tap anywhere starts the next step
        NoTouches,     // touches do nothing; the next step starts after an event of the battle
        OnlyArea       // touches inside `area` reach the battle, all others do nothing
    };
    // The events that can start the next step.
    enum Event {
        None,
        ActionDone,  // the function `action` takes some time, and then starts the next step itself
        PuzzleMove,  // the player has made the right move of a puzzle
        BattleOver,  // the server has answered the report of the result
        Swap,
        Landing,     // the next new gem has landed
        BoardRests,  // all runs are cleared and no gem moves
        OwnTurn,
        EnemyTurn,
        EnemySwap,
        CardOpened,
        CastPressed,
        CastOver,
    };
    static constexpr int sameWords = -1, noWords = -2;
    static constexpr int byOrder = -1;
    static constexpr int setByPage = -100;  // while a page is open, it decides how the lesson continues

    // The numbers of this step and the next one, which are values of `MaskLayer::guideStep`. The function
    // `numbered` in `LessonSteps.h` sets them.
    int number = byOrder, next = byOrder;
    int pageLeadsTo = 0;    // if this step opens a page: the number of the step after the page
    int words = sameWords;  // the number of the text in the language table
    bool isAbove = false;   // shows the text at the top, so that it does not cover the cards that it explains
    Shade shade = Dark;
    Touch touch = TapContinues;
    Rect area{};                           // with a `swap`, the area is always its two gems
    const char* gemShape = "stone_1.png";  // the picture with the shape of `gems`
    std::vector<GemCell> gems{};           // these gems are bright
    std::vector<Hole> holes{};
    std::optional<GemSwap> swap{};  // the only swap that the player can make; the hand shows it
    std::optional<Hand> hand{};
    Event until = None;
    float lingers = 0;                   // seconds between the event `until` and the next step
    std::optional<GemSwap> enemySwap{};  // the enemy's next move
    bool enemyCasts = false;             // the enemy's first card casts its skill
    const char* greeting = nullptr;      // the light animation that is played on new cards
    bool removesMask = false;
    // Changes the battle; runs last, because it can start the next step.
    void (*action)(PlayLayer&) = nullptr;
};

struct Lesson {
    // The numbers of the steps after the pages "mission" and "taught".
    static constexpr int afterMission = 20, afterTaught = 90;
    // Steps with these numbers comment on a mistake, and then the battle starts over. `mistakes` is the
    // lowest of these numbers.
    static constexpr int mistakes = 100;
    static constexpr int defeat = 100, wrongFirstMove = 100, wrongSecondMove = 200, wrongThirdMove = 300;

    // A battle that can only be won with a certain swap, followed by the skill of a certain card. After a
    // wrong move, the battle starts over.
    struct Puzzle {
        GemSwap swap;
        const char* wrongCaster;             // the id of the card that must not cast, or null
        std::optional<GemSwap> enemySwap{};  // the enemy's answer; without it, the skill ends the battle
    };

    std::vector<LessonStep> steps{};
    int stage = 0;                            // the stage of the first city with the texts of the pages
    bool mayBeLost = true, mayBeLeft = true;  // if false: the lesson comments on it and restarts
    bool isTaught = false;      // the lesson dictates every touch; otherwise the player fights freely
    bool isStaged = false;      // the lesson decides when cards enter and leave
    bool mayEndAtOnce = false;  // can skip its last steps if the server wants short tutorials
    int computer = AiType::SparesAttackGems;
    int firstColours = GemColour::all;  // the number of colours on a random board
    std::vector<int> colours{};         // the colours of the first new gems; later ones are random
    std::vector<GemCell> recoloured{};  // skills that recolour random gems choose these
    std::optional<Puzzle> puzzle{};
};

const Lesson& lesson();
const LessonStep& lessonStep();

// Reports an event of the battle. True if the lesson was waiting for it and continues.
bool tellLesson(LessonStep::Event event, Node* battle);

// Continues the lesson after a while, unless the player has tapped in the meantime.
Action* goOnAfter(float seconds);

// --- Puzzles

// True if the lesson comments on this swap.
bool puzzleSeesSwap(GemCell from, GemCell to);
void puzzleSeesCast(const CardSprite* card);
std::optional<GemSwap> takePuzzleEnemySwap();

inline bool isNoviceBattle() {
    return SceneManager::getInctanse()->m_isNewBie;
}
