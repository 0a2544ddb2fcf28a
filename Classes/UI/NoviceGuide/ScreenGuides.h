#pragma once

#include "UI/NoviceGuide/ScreenGuide.h"

// The guides that explain single screens after the scripted battles. The comment after each guide is the
// flag with which the server starts it.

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

// Leads the player to the first city on the map, to its stages and to the team screen.
struct NewBieConquer : ScreenGuide {  // "conquer"
private:
    std::vector<GuideStep> steps() const override;
    int firstStep() const override;
};

// Shows the player a conquered city. In the end, they make it their capital.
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

// Leads the player from a city to its challenge rooms.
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

// The base class of the guides to the two arenas. They start at the entrance and continue on the next screen.
class ArenaGuide : public ScreenGuide {
protected:
    ArenaGuide();
    static std::vector<GuideStep> stepsWith(std::string wordsAtGate, GuideStep inside);

private:
    int firstStep() const override;
};

struct NewBieArena : ArenaGuide {  // "arena_pve"
private:
    std::vector<GuideStep> steps() const override;
};

struct NewBieArenaPvp : ArenaGuide {  // "arena_pvp"
private:
    std::vector<GuideStep> steps() const override;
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

// Points at the arena and the ladder when they have just been unlocked.
struct NewBieFight : FunctionGuide {
    void Init(UIBaseLayer* host) override;
    void NewBieStepState(Ref* sender) override;

private:
    void showHands();
    void finish();
};
