#pragma once

#include <optional>
#include <string>
#include <vector>

#include "UI/NoviceGuide/FunctionGuide.h"

// One step of a guide: what the guide says, what it points at, and what the player can touch.
struct GuideStep {
    // A hole in the dark layer that covers the screen. Its shape is a picture, a widget of the layout `file`,
    // or a disc. Without `place`, a widget keeps its position in the layout.
    struct Hole {
        std::string file{};
        std::string widget{};
        std::optional<Vec2> place{};
        float scale = 1, radius = 0;
    };
    struct Drag {
        Vec2 from, by;
    };
    // The touches that a step allows, and their effects. Touches that reach the screen do not start the next
    // step themselves; the screen calls `continueGuide` when the player has done what the guide asked for.
    enum Touch {
        TapContinues,  // touches in `area` reach the screen; a tap anywhere else starts the next step
        OnlyArea,      // touches in `area` reach the screen; all others are ignored
        Anything       // all touches reach the screen
    };
    enum End {
        Stays,
        ContinuesElsewhere,  // on the next screen
        IsOver               // the guide is finished, and the server is told; the step has no content
    };
    static constexpr int defaultZ = 10000;
    static constexpr int byOrder = 0;

    // The value of `MaskLayer::guideStep` that starts this step. The steps of a guide are counted from 1.
    // Set the number only if other code refers to it.
    int number = byOrder;
    std::string words{};
    Touch touch = TapContinues;
    Rect area{};
    std::vector<Hole> holes{};
    std::optional<Vec2> hand{};
    std::optional<Drag> drag{};
    float lasts = 0;  // seconds until the next step starts by itself; 0 if it does not
    bool isDark = false;
    int z = defaultZ;
    bool isOverAll = false;  // covers the whole scene, not only the screen
    Vec2 wordsPlace{};
    End end = Stays;
    const char* message = nullptr;  // is posted when the step starts
};

// Lets the player tap only in this area. A hand points at its middle, unless the step sets `hand`.
GuideStep tapArea(Rect area, GuideStep step);

// A guide that consists of a table of steps. If it leads the player through several screens, each screen
// creates its own guide object, which starts with the first step for this screen.
class ScreenGuide : public FunctionGuide {
public:
    void Init(UIBaseLayer* host) override;
    void NewBieStepState(Ref* sender) override;

protected:
    virtual std::vector<GuideStep> steps() const = 0;
    virtual int firstStep() const { return 1; }
    static std::string words(const char* part, int line);

    bool hasTwoScreens = false;  // the guide continues on a second screen
    float secondsUntilFirstStep = 0.3f;

private:
    void show(const GuideStep& step);
    void say(const GuideStep& step);
    void cutHoles(const GuideStep& step);
    void showHand(const GuideStep& step);
    void finish();
};
