#pragma once

#include <optional>
#include <string>
#include <vector>

#include "UI/NoviceGuide/FunctionGuide.h"

// One step of a guide: what is said and pointed at, and what may be touched.
struct GuideStep {
    // A shape that is cut out of the dark: a picture, a widget of a layout in the place that it has there,
    // or, without either, a disc.
    struct Hole {
        std::string picture{};
        std::string widget{};
        std::optional<Vec2> place{};
        float scale = 1, radius = 0;
    };
    struct Drag {
        Vec2 from, by;
    };
    enum Touch {
        GoesOn,   // anywhere: the next step; in the area the screen leads on
        Area,     // only there, and the screen leads on
        Anything  // the player is free until the screen leads on
    };
    enum End {
        Stays,
        Leaves,    // this screen: the next one goes on
        IsTheLast  // and is reported
    };
    static constexpr int usual = 10000;

    int number = 0;
    std::string words{};
    Touch touch = GoesOn;
    Rect area{};
    std::vector<Hole> holes{};
    std::optional<Vec2> hand{};
    std::optional<Drag> drag{};
    float lasts = 0;  // seconds, unless the player goes on before; 0: he has to
    bool isDark = false;
    int z = usual;           // among what lies on the screen
    bool isOverAll = false;  // also over what lies on the scene
    Vec2 wordsPlace{};
    End end = Stays;
    const char* message = nullptr;  // that is posted
};

// Leads through a screen, or a few in turn, by a table of steps. Every screen has a guider of its own, which
// begins with the step that is meant for it.
class ScreenGuide : public FunctionGuide {
public:
    void Init(UIBaseLayer* host) override;
    void NewBieStepState(Ref* sender) override;

protected:
    virtual std::vector<GuideStep> steps() const = 0;
    virtual int firstStep() const { return 1; }
    static std::string words(const char* part, int line);

    // An earlier guide that has ended keeps the back button from ending this one, too, unless this is set.
    bool isEndedByLeaving = true;
    float firstStepAfter = 0.3f;

private:
    void show(const GuideStep& step);
    void finish();
};
