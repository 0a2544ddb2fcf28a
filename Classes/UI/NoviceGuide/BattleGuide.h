#pragma once

#include <optional>
#include <string>
#include <vector>

#include "Numbers.h"
#include "UI/NoviceGuide/FunctionGuide.h"

// One step of a scripted battle: what the mask shows, what a finger may touch, and what happens to the
// battle.
//
// The step that follows is set before anything else, because a deed may end in the guide's next call.
struct LessonStep {
    struct Cell {
        int row, col;
    };
    // A shape that is cut out of the dark: a picture of the gems, a whole layout, or a picture file.
    struct Hole {
        std::string picture;
        Vec2 place;
        Vec2 scale{1, 1};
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
    static constexpr int keep = -1, silence = -2;

    int number = 0, next = 0;
    int words = keep;  // of the language table
    Shade shade = Same;
    Touch touch = GoesOn;
    Rect area{};
    const char* gemFrame = "stone_1.png";
    std::vector<Cell> gems{};  // holes over these
    std::vector<Hole> holes{};
    bool keepsHoles = false;
    std::optional<std::vector<Cell>> swap{};  // the hand drags the first onto the second
    std::optional<Hand> hand{};
    bool hearsLanding = false;  // of the next new gem
    bool isUnmasked = false;    // takes the mask away
    void (*deed)(PlayLayer&) = nullptr;
};

// Leads through a scripted battle by a table of steps. Battles one to three say their words in the guide's
// own box; those after them let two speakers tell a story.
class BattleGuide : public FunctionGuide {
public:
    void Init(UIBaseLayer* host) override;
    void NewBieStepState(Ref* sender) override;

protected:
    virtual const std::vector<LessonStep>& steps() const = 0;
    virtual void prepare(PlayLayer&) {}
    virtual void say(int words);

    int firstStep = 1;
    float firstStepAfter = 1;
    bool isQuiet = false;  // the tick waits until the guide lets it run

private:
    PlayLayer* battle() const;
    void show(const LessonStep& step);
    void cutHoles(const LessonStep& step);
};

// --- What several battles do

// The victory is shown once the server has answered; then the page with the lesson leads on.
void showVictory(PlayLayer& battle);
void openMission(PlayLayer& battle);
void finishLesson(PlayLayer& battle);
void startTick(PlayLayer& battle);
void stopTick(PlayLayer& battle);
void showEffect(const Army* army, size_t slot, EffectcyType kind, bool isOn);
