// The building blocks of the lessons' scripts: places on the screen, steps that several lessons need, and
// actions that change the battle.

#include "UI/NoviceGuide/LessonSteps.h"

#include "CoreFight/Cards/Army.h"
#include "CoreFight/Effects/CardEffectcyManger.h"
#include "CoreFight/PlayLayer.h"
#include "NetWork/NetworkManager.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "Parse/RanSeedArray.h"
#include "UI/NoviceGuide/ConditionFightLayer.h"
#include "engine/base/NotificationCenter.h"
#include "engine/scene/Actions.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"

std::vector<LessonStep> numbered(std::vector<LessonStep> steps) {
    int next = 1;
    for (LessonStep& step : steps) {
        if (step.number == LessonStep::byOrder) step.number = next;
        next = step.number + 1;
        if (step.next == LessonStep::byOrder) step.next = next;
    }
    return steps;
}

// --- Places on the screen

namespace {

// The places of the player's cards, from top to bottom.
struct CardSlot {
    Vec2 hole;  // its lower left corner
    Rect touchArea;
    Vec2 hand;
};
constexpr CardSlot ownSlots[] = {
    {.hole = {21, 492}, .touchArea = {21, 497, 300, 180}, .hand = {171, 575}},
    {.hole = {21, 335}, .touchArea = {21, 335, 300, 180}, .hand = {171, 425}},
    {.hole = {21, 175}, .touchArea = {26, 170, 300, 180}, .hand = {171, 275}},
    {.hole = {21, 21}, .touchArea = {21, 21, 300, 180}, .hand = {170, 110}},
};

}  // namespace

LessonStep::Hole ownCard(int slot) {
    return {"BTC.csb", ownSlots[slot].hole};
}

LessonStep::Hole enemyCard() {
    return {"BTC2.csb", {1036, 489}};
}

LessonStep::Hand tapAt(Vec2 place) {
    return {.from = place, .by = {0, -10}};
}

// --- Steps

LessonStep say(int words) {
    return {.words = words, .shade = LessonStep::Dark};
}

LessonStep forceSwap(GemSwap swap, LessonStep step) {
    step.shade = LessonStep::Dark;
    step.touch = LessonStep::OnlyArea;
    step.swap = swap;
    return step;
}

LessonStep watchUntil(LessonStep::Event event, void (*action)(PlayLayer&)) {
    return {.words = LessonStep::noWords,
            .shade = LessonStep::Light,
            .touch = LessonStep::NoTouches,
            .until = event,
            .action = action};
}

LessonStep openOwnCard(int slot, LessonStep step) {
    step.shade = LessonStep::Dark;
    step.touch = LessonStep::OnlyArea;
    step.area = ownSlots[slot].touchArea;
    step.holes = {ownCard(slot)};
    step.hand = tapAt(ownSlots[slot].hand);
    step.until = LessonStep::CardOpened;
    return step;
}

LessonStep pressCast(const char* stone, float secondsToWatch) {
    return {.words = LessonStep::noWords,
            .shade = LessonStep::Dark,
            .touch = LessonStep::OnlyArea,
            .area = {1134, 0, 200, 200},
            .holes = {{stone, {1204, 70}, {2.2f, 2.2f}}},
            .hand = tapAt({1234, 100}),
            .until = LessonStep::CastPressed,
            .lingers = secondsToWatch};
}

LessonStep missionPage() {
    const auto openPage = [](PlayLayer&) {
        constexpr int pageZ = 10001;
        Director::getInstance()->getRunningScene()->addChild(ConditionFightLayer::create(), pageZ);
    };
    return {.next = LessonStep::setByPage, .removesMask = true, .action = openPage};
}

// --- The victory screen

namespace {

// Two flags follow the result of a lesson:
//
//                                  isNoviceEnd   isNoviceEndBack
//     the result is not sent yet   true          false    (after `victoryScreen`)
//     the result has been sent     false         false
//     the server has replied       false         true
//     the victory screen is open   true          true
bool isResultSent() {
    return !CGameData::getInstance()->isNoviceEnd;
}

// Checks in every frame whether the server has replied, and then opens the victory screen. It also opens if
// no request is waiting, because then no reply will come.
void showVictoryWhenAnswered(Node* battle) {
    auto* game = CGameData::getInstance();
    const bool canReplyArrive = !game->isNoviceEndBack && NetworkManager::getInstance()->waiting() > 0;
    if (canReplyArrive) {
        battle->runAction(sequence(wait(0), callWithNode(showVictoryWhenAnswered)));
        return;
    }
    game->isNoviceEnd = true;
    post("cmd_fightWinLayer");
}

}  // namespace

LessonStep victoryScreen() {
    const auto waitForServer = [](PlayLayer& battle) {
        // Until this lesson's result is sent, the flag still describes the previous lesson.
        if (!isResultSent()) CGameData::getInstance()->isNoviceEndBack = false;
        showVictoryWhenAnswered(&battle);
    };
    return {.next = LessonStep::setByPage, .removesMask = true, .action = waitForServer};
}

// --- Actions

void planColours(const std::vector<int>& colours) {
    RanSeedArray* source = CGameData::getInstance()->ranSeedArray;
    source->reset();
    for (int colour : colours) source->addseed(colour);
}

void planTopRow(PlayLayer& battle, std::initializer_list<PlannedGem> gems) {
    constexpr int topRow = 7;
    battle.presetColours.clear();
    for (const auto& [column, colour] : gems) battle.presetColours.push_back({column, topRow, colour});
}

void finishLesson(PlayLayer& battle) {
    battle.GuideOverGameNext();
}

void resumeBattle(PlayLayer& battle) {
    battle.IsOpenUpdateLogic(true);
}

void pauseBattle(PlayLayer& battle) {
    battle.IsOpenUpdateLogic(false);
}

void setMissingEnergy(PlayLayer& battle, int ownSlot, int missing) {
    battle.changeMapByIndex(ownSlot, missing);
}

void setMissingEnergyOfEnemy(PlayLayer& battle, int slot, int missing) {
    battle.changeMapEnemyIndex(slot, missing);
}

void chargeAllEnemies(PlayLayer& battle) {
    constexpr int slotCount = 4;
    for (int slot = 0; slot < slotCount; ++slot) setMissingEnergyOfEnemy(battle, slot, 0);
}

void highlight(const Army* army, size_t slot, EffectcyType effect) {
    if (!army || slot >= army->cards.size()) return;
    CardEffectcyManger::getInstance()->CreateSpecialEfficiency(effect, army->cards[slot], nullptr, nullptr);
}

void endHighlight(const Army* army, size_t slot, EffectcyType effect) {
    if (!army || slot >= army->cards.size()) return;
    CardEffectcyManger::getInstance()->RemoveSpecialEfficiency(effect, army->cards[slot]);
}
