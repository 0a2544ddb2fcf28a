#pragma once

#include <optional>
#include <string>
#include <vector>

#include "Forward.h"
#include "Numbers.h"
#include "Prelude.h"
#include "SceneManager.h"

// The first battles of a new player are lessons, up to eight: each follows a script (`UI/NoviceGuide`). What
// one asks of the battle stands in its `Lesson` and in the `LessonStep` that is shown. The battle looks
// there, says what has happened, and knows no lesson by its number. In all other battles both are empty.

struct GemCell {
    int row, col;
    bool operator==(const GemCell&) const = default;
};

struct GemSwap {
    GemCell from, to;
    bool joins(GemCell a, GemCell b) const { return (from == a && to == b) || (from == b && to == a); }
};

// One step of a lesson: what the mask shows, what a finger may touch, and what happens to the battle.
//
// The step that follows is set before anything else, because a deed may end in the guide's next call.
struct LessonStep {
    // A shape that is cut out of the dark: a picture of the gems, a whole layout, or, without a picture, a
    // field from this corner on.
    struct Hole {
        std::string picture;
        Vec2 place;
        Vec2 scale{1, 1};
        Size size{};
    };
    // A hand that drags again and again.
    struct Hand {
        Vec2 from, by;
    };
    enum Shade { Same, Dark, Light };
    enum Touch {
        AsBefore,
        GoesOn,   // anywhere: the next step
        Nothing,  // only the battle itself leads on
        Through   // in the area, to the battle
    };
    // What in the battle leads on.
    enum Event {
        None,
        Swap,
        Landing,     // of the next new gem
        BoardRests,  // also after a chain
        OwnTurn,
        EnemyTurn,
        EnemySwap,
        CardOpened,
        CastPressed,
        CastOver,
    };
    static constexpr int keep = -1, silence = -2;

    int number = 0, next = 0;
    int words = keep;      // of the language table
    bool isAbove = false;  // they are: who speaks covers no card that he speaks of
    Shade shade = Same;
    Touch touch = GoesOn;
    Rect area{};
    const char* gemFrame = "stone_1.png";
    std::vector<GemCell> gems{};  // holes over these
    std::vector<Hole> holes{};
    bool keepsHoles = false;
    std::optional<GemSwap> swap{};  // the only one that is taken: the hand shows it
    std::optional<Hand> hand{};
    Event until = None;
    float lingers = 0;                   // so long after that
    std::optional<GemSwap> enemySwap{};  // what the enemy does when he is asked
    bool enemyCasts = false;             // his first card does
    const char* greeting = nullptr;      // a light on whoever is called in
    bool isUnmasked = false;             // takes the mask away
    void (*deed)(PlayLayer&) = nullptr;
};

struct Lesson {
    // From here on steps comment on what went wrong, and the same battle begins anew.
    static constexpr int wrong = 100, secondSwap = 200, lateSwap = 300;

    // One certain swap, then skills, at the right moments. What the player does wrong leads to a comment.
    struct Riddle {
        GemSwap swap;
        int tooSoon;              // how much was done when a further swap comes too soon
        const char* wrongCaster;  // nobody, or the one card that must not cast
        std::optional<GemSwap> enemySwap{};
    };

    std::vector<LessonStep> steps{};
    int stage = 0;                            // its texts stand at this one of the first city
    int afterMission = 0, afterTaught = 0;    // the steps behind its two pages
    bool mayBeLost = true, mayBeLeft = true;  // else the guide comments on it
    bool isTaught = false;                    // each touch is told; in the others the player fights freely
    bool isStaged = false;                    // the guide brings the cards in, and lets them fall
    bool mayEndAtOnce = false;                // without its last words, where the server wants guides short
    int computer = AiType::SparesAttackGems;
    int firstColours = GemColour::all;  // so many kinds of gems lie on a board that chance lays out
    std::vector<int> colours{};         // of the new gems, as far as they are planned
    std::vector<GemCell> recoloured{};  // by whatever changes the colour of gems
    std::optional<Riddle> riddle{};
};

const Lesson& lesson();
const LessonStep& lessonStep();

// The guide goes on if it waits for this. False: it does not.
bool tellLesson(LessonStep::Event event, Node* battle);

// The guide goes on after a while, unless the player has tapped on by then.
Action* goOnAfter(float seconds);

// --- Riddles: what the player does wrong is commented on

// True when there is something to say about the swap.
bool riddleSeesSwap(GemCell from, GemCell to);
void riddleSeesCast(const CardSprite* card);
std::optional<GemSwap> riddleEnemySwap();

inline bool isNoviceBattle() {
    return SceneManager::getInctanse()->m_isNewBie;
}
