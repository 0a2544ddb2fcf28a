// The building blocks of the lessons' scripts: places on the screen, steps that several lessons need, and
// actions that change the battle.

#include "UI/NoviceGuide/LessonSteps.h"

#include <cassert>

#include "CoreFight/Cards/Army.h"
#include "CoreFight/Effects/CardEffectcyManger.h"
#include "CoreFight/PlayLayer.h"
#include "NetWork/NetworkManager.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "Parse/RanSeedArray.h"
#include "UI/NoviceGuide/ConditionFightLayer.h"
#include "engine/base/NotificationCenter.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"

// Counts on from the last number. Four steps of which only the third sets its own number, 20,
// become 1, 2, 20 and 21. Step 2 still leads to 3 and not to 20, so a tap never runs on into the
// explanation of a mistake.
std::vector<LessonStep> numbered(std::vector<LessonStep> steps) {
    int next = 1;
    for (LessonStep& step : steps) {
        const bool opensPage = step.pageLeadsTo != 0;
        if (step.number == LessonStep::byOrder) step.number = next;
        assert(step.number >= next);  // so that no two steps have the same number
        // The step after a page takes the number at which that page continues the lesson. The step
        // that opens the page gets no successor of its own, because the page sets the number when
        // it closes.
        next = opensPage ? step.pageLeadsTo : step.number + 1;
        step.next = opensPage ? LessonStep::setByPage : next;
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
// The index is the slot number, from 0 at the top to 3 at the bottom. Callers have to stay in this
// range, because the table is read without a check.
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

Rect areaOfOwnCard(int slot) {
    return ownSlots[slot].touchArea;
}

LessonStep::Hole enemyCard() {
    return {"BTC2.csb", {1036, 489}};
}

// `by` is relative to `from`: a hand at {171, 575} moves down to {171, 565}.
LessonStep::Hand tapAt(Vec2 place) {
    return {.from = place, .by = {0, -10}};
}

// --- Steps

LessonStep say(int words) {
    return {.words = words};
}

LessonStep sayInLight(int words) {
    return {.words = words, .shade = LessonStep::Light};
}

// Overwrites `touch` and `swap` in the given step and leaves all other fields as the caller set
// them.
LessonStep forceSwap(GemSwap swap, LessonStep step) {
    step.touch = LessonStep::OnlyArea;
    step.swap = swap;
    return step;
}

// The step accepts no touches, so `event` has to be one that occurs without the player's help.
LessonStep watchUntil(LessonStep::Event event, void (*action)(PlayLayer&)) {
    return {.words = LessonStep::noWords,
            .shade = LessonStep::Light,
            .touch = LessonStep::NoTouches,
            .until = event,
            .action = action};
}

LessonStep tapOwnCard(int slot, LessonStep step) {
    step.touch = LessonStep::OnlyArea;
    step.area = areaOfOwnCard(slot);
    // A caller that passes its own holes replaces this default, and has to include the card itself
    // if it should stay bright.
    if (step.holes.empty()) step.holes = {ownCard(slot)};
    step.hand = tapAt(ownSlots[slot].hand);
    return step;
}

// The touch area spans x from 1134 to 1334 and y from 0 to 200, so the hand points to its centre,
// {1234, 100}.
LessonStep pressCast(const char* stone, float secondsToWatch) {
    return {.words = LessonStep::noWords,
            .touch = LessonStep::OnlyArea,
            .area = {1134, 0, 200, 200},
            .holes = {{stone, {1204, 70}, {2.2f, 2.2f}}},
            .hand = tapAt({1234, 100}),
            .until = LessonStep::CastPressed,
            .lingers = secondsToWatch};
}

// `ConditionFightLayer` continues at the same constant, `Lesson::afterMission`. `numbered` gives
// it to the following step, so the two have to agree.
LessonStep missionPage() {
    const auto openPage = [](PlayLayer&) {
        constexpr int pageZ = 10001;
        Director::getInstance()->getRunningScene()->addChild(ConditionFightLayer::create(), pageZ);
    };
    return {.pageLeadsTo = Lesson::afterMission, .removesMask = true, .action = openPage};
}

namespace {

// Opens the victory screen as soon as the server has confirmed the result, or at once if no request is
// waiting for a reply.
void showVictoryWhenAnswered(PlayLayer& battle) {
    auto* game = CGameData::getInstance();
    // If no request is waiting, no reply can come, so the screen opens even though
    // `isNoviceEndBack` is still false.
    const bool isReplyExpected = !game->isNoviceEndBack && NetworkManager::getInstance()->waiting() > 0;
    // Checks again through the battle's timer. A loop would block the game while it waits.
    if (isReplyExpected) return battle.callAfter(0, [&battle] { showVictoryWhenAnswered(battle); });
    // Set before the message is posted, so that its receivers already find the flag set.
    game->isNoviceEnd = true;
    post("cmd_fightWinLayer");
}

}  // namespace

LessonStep victoryScreen() {
    const auto open = [](PlayLayer& battle) {
        auto* game = CGameData::getInstance();
        // `send_fightEnd` reports the result and clears both flags. Before that, `isNoviceEndBack` still
        // refers to the previous battle.
        const bool isReportSent = !game->isNoviceEnd;
        // A flag left over from the previous battle would make `showVictoryWhenAnswered` skip the
        // wait for this battle's reply.
        if (!isReportSent) game->isNoviceEndBack = false;
        showVictoryWhenAnswered(battle);
    };
    // `NewBieTeachLayer` continues at the same constant, which becomes the number of the following
    // step.
    return {.pageLeadsTo = Lesson::afterTaught, .removesMask = true, .action = open};
}

// --- Actions

void planColours(const std::vector<int>& colours) {
    RanSeedArray* source = CGameData::getInstance()->ranSeedArray;
    source->reset();
    for (int colour : colours) source->addseed(colour);
}

// Each call replaces the gems planned before. Unlike the swaps in the scripts, a planned gem names
// its column first: {3, 1} is stored as {3, 7, 1}, which is column 3, row 7, colour 1.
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

// A card that misses 0 energy has all it needs for its skill.
void chargeAllEnemies(PlayLayer& battle) {
    constexpr int slotCount = 4;
    for (int slot = 0; slot < slotCount; ++slot) setMissingEnergyOfEnemy(battle, slot, 0);
}

// Does nothing without an army or if the slot is beyond its last card, so scripts need not check
// this first.
void highlight(const Army* army, size_t slot, EffectcyType effect) {
    if (!army || slot >= army->cards.size()) return;
    CardEffectcyManger::getInstance()->CreateSpecialEfficiency(effect, army->cards[slot], nullptr, nullptr);
}

// The effect is found by its type and its card. Pass the same type as to `highlight`, and call
// this while the slot still holds the same card; otherwise the glow stays on the other one.
void endHighlight(const Army* army, size_t slot, EffectcyType effect) {
    if (!army || slot >= army->cards.size()) return;
    CardEffectcyManger::getInstance()->RemoveSpecialEfficiency(effect, army->cards[slot]);
}
