// The guides to the arena, the ladder and the flags of the teams. Each guide is a table of steps: see
// `GuideStep`.

#include <utility>

#include "Parse/CGameData.h"
#include "SceneManager.h"
#include "UI/NoviceGuide/ScreenGuides.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"

namespace {

// The first step of an arena guide on each of its two screens.
constexpr int atEntrance = 1, behindEntrance = 3;

// Explains the flags at the bottom of the team screen while everything else is dark.
std::vector<GuideStep> explainFlags(std::string words, float firstFlagX) {
    constexpr float distance = 90, flagY = 45;
    std::vector<GuideStep::Hole> flags;
    for (const CurentCityData* city : CGameData::getInstance()->getTargetHasConquered()) {
        flags.push_back({.file = format("tuteng_%s_qi.png", city->cityId),
                         .place = Vec2(firstFlagX + distance * static_cast<float>(flags.size()), flagY),
                         .scale = 0.5f});
    }
    return {{.words = std::move(words), .holes = std::move(flags), .isDark = true, .wordsPlace = {0, 110}},
            {.end = GuideStep::IsOver}};
}

}  // namespace

// --- The arenas

ArenaGuide::ArenaGuide() {
    hasTwoScreens = true;
}

int ArenaGuide::firstStep() const {
    return SceneManager::getInctanse()->m_curStage == Stage::ArenaEntrance ? atEntrance : behindEntrance;
}

std::vector<GuideStep> ArenaGuide::stepsWith(std::string wordsAtGate, GuideStep inside) {
    constexpr Rect gate{480, 160, 370, 450};
    inside.number = behindEntrance;
    return {
        tapArea(gate, {.number = atEntrance, .words = std::move(wordsAtGate), .hand = Vec2(660, 370)}),
        {.end = GuideStep::ContinuesElsewhere},
        inside,
        {.end = GuideStep::IsOver},
    };
}

std::vector<GuideStep> NewBieArena::steps() const {
    const std::string noWords;
    return stepsWith(noWords, {.words = words("putongJJ", 1), .isDark = true});  // "Choose one of three ..."
}

std::vector<GuideStep> NewBieArenaPvp::steps() const {
    return stepsWith(words("jingyingJJ", 0),              // "In the Elite Arena you meet other ..."
                     {.words = words("jingyingJJ", 1)});  // "A ticket or gold opens a run. Two defeats ..."
}

// --- The ladder and the flags

std::vector<GuideStep> NewBiePvp::steps() const {
    return {
        {.words = words("tianti", 0)},  // "The ladder: duels with other players. Look over ..."
        {.touch = GuideStep::Anything, .hand = Vec2(1135, 205)},  // the button that starts the duel
        {.end = GuideStep::IsOver},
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
