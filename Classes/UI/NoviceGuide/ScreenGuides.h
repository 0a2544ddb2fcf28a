#pragma once

#include "UI/NoviceGuide/ScreenGuide.h"

// The guides of what opens after the first battles. The player's flag of that name brings each.

struct NewBieHandBook : ScreenGuide {  // "cards"
private:
    std::vector<GuideStep> steps() const override;
};

struct NewBieTaskLayer : ScreenGuide {  // "task"
private:
    std::vector<GuideStep> steps() const override;
};

struct NewBieMainUser : ScreenGuide {  // "charactor"
private:
    std::vector<GuideStep> steps() const override;
};

struct NewBieGachaCard : ScreenGuide {  // "gacha"
    static constexpr int dragsThePack = 2;

private:
    std::vector<GuideStep> steps() const override;
};

// The first city: over the map and its stages to the team.
struct NewBieConquer : ScreenGuide {  // "conquer"
private:
    std::vector<GuideStep> steps() const override;
    int firstStep() const override;
};

// A conquered city becomes the capital.
struct NewBieCity : ScreenGuide {  // "city"
private:
    std::vector<GuideStep> steps() const override;
    int firstStep() const override;
};

struct NewBieCityFight : ScreenGuide {  // "invade"
private:
    std::vector<GuideStep> steps() const override;
    int firstStep() const override;
};

// From a city's hub to its challenge rooms.
struct NewBieChallenge : ScreenGuide {  // "challenge"
    static constexpr int inTheRooms = 3;

private:
    std::vector<GuideStep> steps() const override;
};

struct NewBieOpenCity : ScreenGuide {  // "opencity"
    NewBieOpenCity();

private:
    std::vector<GuideStep> steps() const override;
    int firstStep() const override;

    bool isPossible = false;
};

struct NewBieArena : ScreenGuide {  // "arena_pve"
    NewBieArena();

private:
    std::vector<GuideStep> steps() const override;
    int firstStep() const override;
};

struct NewBieArenaPvp : ScreenGuide {  // "arena_pvp"
    NewBieArenaPvp();

private:
    std::vector<GuideStep> steps() const override;
    int firstStep() const override;
};

struct NewBiePvp : ScreenGuide {  // "pvp"
private:
    std::vector<GuideStep> steps() const override;
};

struct NewBieArenaFlag : ScreenGuide {  // "team_index_special"
private:
    std::vector<GuideStep> steps() const override;
};

struct NewBieNormalFlag : ScreenGuide {  // "team_index_normal"
private:
    std::vector<GuideStep> steps() const override;
};

// Only points at the kinds of fight that have just opened.
struct NewBieFight : FunctionGuide {
    void Init(UIBaseLayer* host) override;
    void NewBieStepState(Ref* sender) override;
};
