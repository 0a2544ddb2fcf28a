// The player of the lessons. How a step ends:
// - after a tap, if the step allows it: `MaskLayer` receives all touches
// - after its event `until`, which the battle reports with `tellLesson`
// - after its `deed`, if the step waits for `DeedDone`
// In all three cases, the mask then calls `NewBieStepState`, which shows the step with the number
// `guideStep`.
#include "UI/NoviceGuide/BattleGuide.h"

#include <algorithm>

#include "CoreFight/Cards/Army.h"
#include "CoreFight/Effects/CardEffectcyManger.h"
#include "CoreFight/PlayLayer.h"
#include "NetWork/NetworkManager.h"
#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "Parse/RanSeedArray.h"
#include "SceneManager.h"
#include "Tools/ParseEncryption.h"
#include "UI/NoviceGuide/ConditionFightLayer.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "UI/ScreenTools.h"
#include "engine/base/NotificationCenter.h"
#include "engine/draw/ColorLayer.h"
#include "engine/draw/Sprite.h"
#include "engine/scene/Actions.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Layouts.h"

namespace {

constexpr int missionZ = 10001;
constexpr float dragSeconds = 0.5f;

MaskLayer& mask() {
    return *MaskLayer::getInstance();
}

Node* shapeOf(const LessonStep::Hole& hole) {
    if (hole.picture.empty())
        return ColorLayer::create({255, 255, 255, 255}, hole.size.width, hole.size.height);
    if (hole.picture.ends_with(".csb")) return Layouts::load(hole.picture);
    return Sprite::create(hole.picture);
}

// Redraws the shapes that are cut out of the dark, and leaves the player's touches as they are.
void updateHoles() {
    mask().SetTouchArea({}, mask().touchRect, mask().eatOutsideTouches);
}

// Checks in every frame whether the server has replied, and then opens the victory screen.
//
// `RequestData` clears both flags when it sends the result of a lesson, and sets `isNoviceEndBack` when the
// reply arrives. `isNoviceEnd` stays false until the victory screen opens.
void showVictoryWhenAnswered(PlayLayer* battle) {
    auto* game = CGameData::getInstance();
    if (!game->isNoviceEndBack && NetworkManager::getInstance()->waiting() > 0) {
        battle->runAction(sequence(wait(0), callWithNode([](Node* node) {
                                       showVictoryWhenAnswered(static_cast<PlayLayer*>(node));
                                   })));
        return;
    }
    game->isNoviceEnd = true;
    post("cmd_fightWinLayer");
}

}  // namespace

PlayLayer* BattleGuide::battle() const {
    return dynamic_cast<PlayLayer*>(hostLayer.get());
}

void BattleGuide::Init(UIBaseLayer* host) {
    FunctionGuide::Init(host);
    PlayLayer* field = battle();
    if (!field) return;
    ParseEncryption::getInstance()->ParseIMG("fightRES1", false, false);
    planColours(script.colours);
    prepare(*field);
    field->IsOpenUpdateLogic(!startsPaused);
    mask().SetCurrentStep(-1);  // no step has been skipped yet
    mask().setCanClick(true);
    mask().AttachMaskLayer(host);
    mask().MaskColorVisble(false);
    mask().highlights.clear();
    mask().SetTouchArea({}, {}, true);
    mask().guideStep = 1;
    host->runAction(sequence(wait(secondsUntilFirstStep), call([guide = WeakPtr<BattleGuide>(this)] {
                                 const RefPtr<BattleGuide> held = guide.get();
                                 if (!held || SceneManager::getInctanse()->m_guider != held.get()) return;
                                 mask().MaskColorVisble(true);
                                 held->NewBieStepState(nullptr);
                             })));
}

void BattleGuide::NewBieStepState(Ref*) {
    const auto step = std::ranges::find(script.steps, mask().guideStep, &LessonStep::number);
    if (step != script.steps.end() && battle()) show(*step);
}

void BattleGuide::show(const LessonStep& step) {
    PlayLayer* field = battle();
    const RefPtr<PlayLayer> held = field;  // the deed may close the battle
    // `guideStep` is always the step after the visible one. It is set before the deed, which may change it.
    if (step.isUnmasked) {
        mask().highlights.clear();
        mask().DetachDialogueNew();
        mask().DetachMaskLayer();
        mask().guideStep = step.next;
        if (step.deed) step.deed(*field);
        return;
    }
    mask().AttachMaskLayer(field);
    mask().guideStep = step.next;
    if (step.shade != LessonStep::Same) mask().MaskColorVisble(step.shade == LessonStep::Dark);
    mask().dropHookArmed = step.until == LessonStep::Landing;  // only the next gem that lands counts
    if (step.words != LessonStep::keep) {
        say(step.words);
        mask().SetDialogueVecNew(step.isAbove ? Vec2(0, 400) : Vec2());
    }
    if (!step.keepsHoles) cutHoles(step);
    if (step.touch == LessonStep::AsBefore) {
        updateHoles();
    } else {
        mask().SetTouchArea({}, step.area, step.touch != LessonStep::GoesOn);
    }
    mask().DetachMoveHand();
    if (step.swap) {
        const auto& [from, to] = *step.swap;
        const Vec2 start = field->GetBallPostion(from.row, from.col);
        mask().AttachMoveHand(start, field->GetBallPostion(to.row, to.col) - start, dragSeconds);
    }
    if (step.hand) mask().AttachMoveHand(step.hand->from, step.hand->by, dragSeconds);
    if (step.deed) step.deed(*field);
}

void BattleGuide::cutHoles(const LessonStep& step) {
    auto& shapes = mask().highlights;
    shapes.clear();
    for (const GemCell& cell : step.gems) {
        Sprite* gem = Sprite::create(step.gemShape);
        gem->setPosition(battle()->GetBallPostion(cell.row, cell.col));
        shapes.pushBack(gem);
    }
    for (const LessonStep::Hole& hole : step.holes) {
        Node* shape = shapeOf(hole);
        shape->setPosition(hole.place);
        shape->setScaleX(hole.scale.x);
        shape->setScaleY(hole.scale.y);
        shapes.pushBack(shape);
    }
}

void BattleGuide::say(int words) {
    if (words == LessonStep::silence) return mask().SetDialogueContentNew("", "", "");
    mask().SetDialogueContentForType(
        CGameData::getInstance()->getLanguageFromConfig("Guide_Language", words, ""));
}

// --- Scripts

std::vector<LessonStep> numbered(std::vector<LessonStep> steps) {
    int next = 1;
    for (LessonStep& step : steps) {
        if (step.number == LessonStep::byOrder) step.number = next;
        next = step.number + 1;
        if (step.next == LessonStep::byOrder) step.next = next;
    }
    return steps;
}

LessonStep::Hole ownCard(int slot) {
    constexpr float bottoms[] = {492, 335, 175, 21};
    return {"BTC.csb", {21, bottoms[slot]}};
}

LessonStep::Hole enemyCard() {
    return {"BTC2.csb", {1036, 489}};
}

LessonStep::Hand tapAt(Vec2 place) {
    return {place, {0, -10}};
}

LessonStep pressCast(const char* shape, float secondsToWatch) {
    return {.words = LessonStep::silence,
            .shade = LessonStep::Dark,
            .touch = LessonStep::Through,
            .area = {1134, 0, 200, 200},
            .holes = {{shape, {1204, 70}, {2.2f, 2.2f}}},
            .hand = tapAt({1234, 100}),
            .until = LessonStep::CastPressed,
            .lingers = secondsToWatch};
}

LessonStep missionPage() {
    return {.next = LessonStep::setByPage, .isUnmasked = true, .deed = [](PlayLayer&) {
                Director::getInstance()->getRunningScene()->addChild(ConditionFightLayer::create(), missionZ);
            }};
}

LessonStep victoryScreen() {
    return {.next = LessonStep::setByPage, .isUnmasked = true, .deed = [](PlayLayer& battle) {
                auto* game = CGameData::getInstance();
                // If the result has not been sent yet, the reply that has arrived belongs to the last lesson.
                if (game->isNoviceEnd) game->isNoviceEndBack = false;
                showVictoryWhenAnswered(&battle);
            }};
}

// --- Deeds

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

void startTick(PlayLayer& battle) {
    battle.IsOpenUpdateLogic(true);
}

void stopTick(PlayLayer& battle) {
    battle.IsOpenUpdateLogic(false);
}

void highlight(const Army* army, size_t slot, EffectcyType value) {
    if (!army || slot >= army->cards.size()) return;
    CardEffectcyManger::getInstance()->CreateSpecialEfficiency(value, army->cards[slot], nullptr, nullptr);
}

void endHighlight(const Army* army, size_t slot, EffectcyType value) {
    if (!army || slot >= army->cards.size()) return;
    CardEffectcyManger::getInstance()->RemoveSpecialEfficiency(value, army->cards[slot]);
}
