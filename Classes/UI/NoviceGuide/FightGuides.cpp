// The guides to the arena, the ladder and the flags of the teams.
#include <utility>

#include "Parse/CGameData.h"
#include "SceneManager.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "UI/NoviceGuide/ScreenGuides.h"
#include "UI/ScreenTools.h"
#include "UI/UIBaseLayer.h"
#include "engine/base/Format.h"
#include "engine/skeleton/Spine.h"

namespace {

constexpr Rect arenaGate{480, 160, 370, 450};
constexpr Vec2 gateCentre{660, 370};

// The first two steps are for the entrance of the arena, the others for the screen behind it.
int firstArenaStep() {
    return SceneManager::getInctanse()->m_curStage == Stage::ArenaEntrance ? 1 : 3;
}

// Explains the flags at the bottom of the team screen while everything else is dark.
std::vector<GuideStep> explainFlags(std::string words, float firstFlagX) {
    constexpr float distance = 90, flagY = 45;
    std::vector<GuideStep::Hole> flags;
    for (const CurentCityData* city : CGameData::getInstance()->getTargetHasConquered()) {
        flags.push_back({.picture = format("tuteng_%s_qi.png", city->cityId),
                         .place = Vec2(firstFlagX + distance * static_cast<float>(flags.size()), flagY),
                         .scale = 0.5f});
    }
    return {{.number = 1,
             .words = std::move(words),
             .holes = std::move(flags),
             .isDark = true,
             .wordsPlace = {0, 110}},
            {.number = 2, .end = GuideStep::IsTheLast}};
}

// Shows a hand that taps on a place over and over. The ring around the place gets the next tag.
void pointAt(Node* screen, Vec2 place, int tag) {
    constexpr Vec2 middle{0.5f, 0.5f};
    const WeakPtr<Spine> hand = CREATE_COMMON_SPINE("guide_click", screen, false, middle);
    const WeakPtr<Spine> ring = CREATE_COMMON_SPINE("guide_wave", screen, false, middle);
    if (!hand || !ring) return;
    hand->setPosition(place);
    hand->setLocalZOrder(10);
    hand->setTag(tag);
    ring->setPosition(place + Vec2(2, -2));
    ring->setLocalZOrder(5);
    ring->setTag(tag + 1);
    hand->setEndListener([ring](int) {
        if (ring) ring->setAnimation(0, "animation", false);
    });
    ring->setEndListener([hand](int) {
        if (hand) hand->setAnimation(0, "animation", false);
    });
    hand->setAnimation(0, "animation", false);
}

}  // namespace

NewBieArena::NewBieArena() {
    isEndedByLeaving = false;  // the guide leads through two screens
}
int NewBieArena::firstStep() const {
    return firstArenaStep();
}
std::vector<GuideStep> NewBieArena::steps() const {
    return {
        {.number = 1, .touch = GuideStep::Area, .area = arenaGate, .hand = gateCentre},
        {.number = 2, .end = GuideStep::ContinuesElsewhere},
        {.number = 3, .words = words("putongJJ", 1), .isDark = true},  // "Choose one of three cards ..."
        {.number = 4, .end = GuideStep::IsTheLast},
    };
}

NewBieArenaPvp::NewBieArenaPvp() {
    isEndedByLeaving = false;
}
int NewBieArenaPvp::firstStep() const {
    return firstArenaStep();
}
std::vector<GuideStep> NewBieArenaPvp::steps() const {
    return {
        {.number = 1,
         .words = words("jingyingJJ", 0),  // "In the Elite Arena you meet other Lamplighters. Step ..."
         .touch = GuideStep::Area,
         .area = arenaGate,
         .hand = gateCentre},
        {.number = 2, .end = GuideStep::ContinuesElsewhere},
        {.number = 3, .words = words("jingyingJJ", 1)},  // "A ticket or gold opens a run. Two defeats ..."
        {.number = 4, .end = GuideStep::IsTheLast},
    };
}

std::vector<GuideStep> NewBiePvp::steps() const {
    return {
        {.number = 1, .words = words("tianti", 0)},  // "The ladder: duels with other players. Look over ..."
        {.number = 2, .touch = GuideStep::Anything, .hand = Vec2(1135, 205)},
        {.number = 3, .end = GuideStep::IsTheLast},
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

void NewBieFight::Init(UIBaseLayer* host) {
    FunctionGuide::Init(host);
    MaskLayer::getInstance()->highlights.clear();
    MaskLayer::getInstance()->setCanClick(true);
    MaskLayer::getInstance()->guideStep = 1;
    goOnSoon();
}

void NewBieFight::NewBieStepState(Ref*) {
    constexpr int pointing = 1, over = 2;
    auto* mask = MaskLayer::getInstance();
    if (mask->guideStep == over) {
        CGameData::getInstance()->guideEndBlocked = true;
        mask->DetachMaskLayer();
    }
    if (mask->guideStep != pointing || !hostLayer) return;
    CGameData::getInstance()->guideEndBlocked = false;
    mask->AttachMaskLayer(hostLayer);
    mask->MaskColorVisble(false);
    mask->guideStep = over;
    mask->SetMaskSwallowTouches(false);
    mask->SetTouchArea({}, {}, true);
    constexpr Vec2 arena{380, 145}, ladder{960, 145};
    constexpr int arenaHandTag = 1001, ladderHandTag = 1003;
    if (isGuideUnfinished("arena_pve")) pointAt(hostLayer, arena, arenaHandTag);
    if (isGuideUnfinished("pvp")) pointAt(hostLayer, ladder, ladderHandTag);
}
