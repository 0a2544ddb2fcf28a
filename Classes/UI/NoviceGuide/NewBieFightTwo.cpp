#include "CoreFight/Cards/Army.h"
#include "CoreFight/PlayLayer.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "UI/NoviceGuide/ScriptedBattles.h"

namespace {

using Step = LessonStep;

const std::vector<Step> script{
    {.number = 1,
     .next = 100,
     .touch = Step::Nothing,
     .deed = [](PlayLayer& battle) { battle.guideTwoLastStart(); }},
    {.number = 100, .next = -100, .isUnmasked = true, .deed = openMission},
    {.number = 2, .next = 3, .words = 21},
    {.number = 3, .next = 6, .words = 22},
    {.number = 6, .next = 107, .words = 23},
    {.number = 107,
     .next = 7,
     .words = 59,
     .shade = Step::Light,
     .deed = [](PlayLayer& battle) { showEffect(battle.ownArmy, 0, EffectKind::EnhanceMagic, true); }},

    // A swap that sets off a chain.
    {.number = 7,
     .next = 8,
     .words = 24,
     .shade = Step::Dark,
     .touch = Step::Through,
     .area = {585, 200, 80, 160},
     .gems = {{2, 2}, {3, 3}, {2, 4}, {2, 3}},
     .swap = {{{3, 3}, {2, 3}}},
     .hearsLanding = true,
     .deed =
         [](PlayLayer& battle) {
             MaskLayer::getInstance()->SetDialogueVecNew({0, 400});
             showEffect(battle.ownArmy, 0, EffectKind::EnhanceMagic, false);
         }},
    {.number = 8,
     .next = 9,
     .shade = Step::Light,
     .touch = Step::Nothing,
     .keepsHoles = true,
     .deed = startTick},
    {.number = 9, .next = 109, .words = 25, .shade = Step::Light, .hearsLanding = true, .deed = stopTick},
    {.number = 109,
     .next = 10,
     .words = Step::silence,
     .shade = Step::Light,
     .touch = Step::Nothing,
     .deed = startTick},
    {.number = 10, .next = 11, .shade = Step::Light, .touch = Step::Nothing, .hearsLanding = true},
    {.number = 11, .next = 112, .shade = Step::Light, .hearsLanding = true},
    {.number = 112, .next = 12, .words = 26, .shade = Step::Light, .hearsLanding = true, .deed = stopTick},
    {.number = 12, .next = 13, .words = 27, .shade = Step::Light},
    {.number = 13, .next = 114, .words = 28, .shade = Step::Light},
    {.number = 114,
     .next = 14,
     .words = 29,
     .deed = [](PlayLayer& battle) { showEffect(battle.ownArmy, 1, EffectKind::FullMagic, true); }},
    {.number = 14,
     .next = 115,
     .words = 30,
     .shade = Step::Light,
     .deed = [](PlayLayer& battle) { showEffect(battle.ownArmy, 1, EffectKind::FullMagic, false); }},
    {.number = 115, .next = 1115, .words = 31, .shade = Step::Light},
    {.number = 1115,
     .next = 15,
     .words = 32,
     .shade = Step::Light,
     .touch = Step::Nothing,
     .deed = startTick},
    {.number = 15,
     .next = 116,
     .words = Step::silence,
     .shade = Step::Light,
     .touch = Step::Nothing,
     .deed = [](PlayLayer& battle) { battle.presetColours.clear(); }},

    // The charged card casts.
    {.number = 116, .next = 16, .words = 33, .shade = Step::Light},
    {.number = 16,
     .next = 117,
     .words = 34,
     .shade = Step::Dark,
     .touch = Step::Through,
     .area = {21, 335, 300, 180},
     .holes = {{"BTC.csb", {21, 335}}},
     .hand = {{{171, 425}, {0, -10}}}},
    {.number = 117,
     .next = 17,
     .words = 35,
     .shade = Step::Dark,
     .holes = {{"5_card_load.jpg", {750, 300}, {0.7f, 0.3f}}}},
    {.number = 17,
     .next = 18,
     .words = Step::silence,
     .shade = Step::Dark,
     .touch = Step::Through,
     .area = {1134, 0, 200, 200},
     .holes = {{"stone_6.png", {1204, 70}, {2.2f, 2.2f}}},
     .hand = {{{1234, 100}, {0, -10}}}},
    {.number = 18, .next = 19, .words = 36, .shade = Step::Light, .touch = Step::Nothing},

    {.number = 19, .next = 20, .words = 37, .shade = Step::Dark},
    {.number = 20, .next = 21, .words = 38, .shade = Step::Dark},
    {.number = 21, .next = -100, .isUnmasked = true, .deed = showVictory},
    {.number = 22, .next = 22, .isUnmasked = true, .deed = finishLesson},
};

}  // namespace

const std::vector<LessonStep>& NewBieFightTwo::steps() const {
    return script;
}
