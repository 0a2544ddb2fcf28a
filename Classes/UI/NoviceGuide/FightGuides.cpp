// The guides to the arena, the ladder and the flags of the teams. Each guide is a table of steps: see
// `GuideStep`.

#include <utility>

#include "Parse/CGameData.h"
#include "SceneManager.h"
#include "UI/NoviceGuide/ScreenGuides.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"

namespace {

constexpr Rect arenaGate{480, 160, 370, 450};
constexpr Vec2 handAtGate{660, 370};

// The steps with which the guides to the arena start on its two screens.
constexpr int atEntrance = 1, behindEntrance = 3;

int firstArenaStep() {
    return SceneManager::getInctanse()->m_curStage == Stage::ArenaEntrance ? atEntrance : behindEntrance;
}

// Explains the flags at the bottom of the team screen while everything else is dark.
std::vector<GuideStep> explainFlags(std::string words, float firstFlagX) {
    constexpr float distance = 90, flagY = 45;
    std::vector<GuideStep::Hole> flags;
    for (const CurentCityData* city : CGameData::getInstance()->getTargetHasConquered()) {
        flags.push_back({.file = format("tuteng_%s_qi.png", city->cityId),
                         .place = Vec2(firstFlagX + distance * static_cast<float>(flags.size()), flagY),
                         .scale = 0.5f});
    }
    return {{.number = 1,
             .words = std::move(words),
             .holes = std::move(flags),
             .isDark = true,
             .wordsPlace = {0, 110}},
            {.number = 2, .end = GuideStep::IsOver}};
}

}  // namespace

NewBieArena::NewBieArena() {
    hasTwoScreens = true;
}
int NewBieArena::firstStep() const {
    return firstArenaStep();
}
std::vector<GuideStep> NewBieArena::steps() const {
    return {
        {.number = atEntrance, .touch = GuideStep::OnlyArea, .area = arenaGate, .hand = handAtGate},
        {.number = 2, .end = GuideStep::ContinuesElsewhere},
        // "Choose one of three cards ..."
        {.number = behindEntrance, .words = words("putongJJ", 1), .isDark = true},
        {.number = 4, .end = GuideStep::IsOver},
    };
}

NewBieArenaPvp::NewBieArenaPvp() {
    hasTwoScreens = true;
}
int NewBieArenaPvp::firstStep() const {
    return firstArenaStep();
}
std::vector<GuideStep> NewBieArenaPvp::steps() const {
    return {
        {.number = atEntrance,
         .words = words("jingyingJJ", 0),  // "In the Elite Arena you meet other Lamplighters. Step ..."
         .touch = GuideStep::OnlyArea,
         .area = arenaGate,
         .hand = handAtGate},
        {.number = 2, .end = GuideStep::ContinuesElsewhere},
        // "A ticket or gold opens a run. Two defeats ..."
        {.number = behindEntrance, .words = words("jingyingJJ", 1)},
        {.number = 4, .end = GuideStep::IsOver},
    };
}

std::vector<GuideStep> NewBiePvp::steps() const {
    return {
        {.number = 1, .words = words("tianti", 0)},  // "The ladder: duels with other players. Look over ..."
        {.number = 2,
         .touch = GuideStep::Anything,
         .hand = Vec2(1135, 205)},  // the button that starts the duel
        {.number = 3, .end = GuideStep::IsOver},
    };
}

std::vector<GuideStep> NewBieArenaFlag::steps() const {
    constexpr float firstFlagX = 110;
    // "Your first flag! In the arena, too, it strengthens the cards of its city."
    return explainFlags(translated("第一次获得军旗竞技介绍中。。。。。。。"), firstFlagX);
}

std::vector<GuideStep> NewBieNormalFlag::steps() const {
    constexpr float firstFlagX = 240;
    // "Your first flag! While it flies below, the cards of its city are stronger."
    return explainFlags(translated("第一次获得军旗普通介绍中。。。。。。。"), firstFlagX);
}
