#include "UI/Team/ResultLayer.h"

#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "Tools/AudioManager.h"
#include "UI/ScreenTools.h"
#include "UI/Team/LevelUpLayer.h"
#include "engine/base/Format.h"
#include "engine/base/NotificationCenter.h"
#include "engine/scene/Actions.h"
#include "engine/scene/Touch.h"
#include "engine/skeleton/Spine.h"
#include "engine/ui/LoadingBar.h"
#include "engine/ui/Timeline.h"

namespace {

constexpr float entrySeconds = 3, secondsUntilPanels = 2.5f, secondsPerPoint = 0.1f, levelPauseSeconds = 0.5f;
constexpr Vec2 panelSlide{-264, 0};
constexpr int levelUpZ = 1001;
constexpr const char* music = "bgm_main.mp3";

}  // namespace

void ResultLayer::open(const Look& kind) {
    look = &kind;
    auto* audio = AudioManager::getInstance();
    musicOfFight = audio->getAudioCurrentPath();
    audio->StopOneAudio(music);
    audio->PlaySound(look->sound, true);  // the battle may have started it already
    auto* game = CGameData::getInstance();
    exp.emplace(game->lvBefore, game->expBefore, game->expGained);
    isLevelUpPending = game->lvBefore < game->myMaster->lv;
    runAction(sequence(wait(entrySeconds), call([this] { isEntryOver = true; })));
    build(true);

    schedule(&ResultLayer::showNewLevel, 0);
    TouchListener* touches = swallowTouches(this);
    touches->onTouchBegan = [this](Touch*, Event*) {
        mayTouchLeave = !isAnimating();
        return true;
    };
    touches->onTouchEnded = [this](Touch*, Event*) { skipOrLeave(); };
    NotificationCenter::getInstance()->addObserver(this, &ResultLayer::refused, "cmd_connecterrornotback");
}

void ResultLayer::onExit() {
    UIBaseLayer::onExit();
    auto* audio = AudioManager::getInstance();
    // Unless the next screen has already started its own music.
    if (audio->getAudioCurrentPath() == musicOfFight) audio->PlayBackgroundMusic(music);
}

void ResultLayer::skipOrLeave() {
    const bool isAllShown = isEntryOver && !isStarAwaited;
    isEntryOver = true;
    if (isAllShown) {
        if (mayTouchLeave) leave();
        return;
    }
    stopAllActions();
    unschedule(&ResultLayer::riseExp);
    unschedule(&ResultLayer::stepStars);
    removeAllChildren();
    build(false);
}

bool ResultLayer::isAnimating() const {
    return !isEntryOver || isStarAwaited || isLevelUpPending || isBusy() || levelUp;
}

bool ResultLayer::isShowingGain() const {
    return isAnimating() || areStarsMoving || UIBaseLayer::isShowingGain();
}

void ResultLayer::refused(Ref*) {
    isLeavingAllowed = true;
}

// --- Parts of the screen

Node* ResultLayer::addBackdrop() {
    backdrop = addLayout(this, "PVEshengli.csb");
    return backdrop;
}

Node* ResultLayer::placeOf(const char* name) const {
    return find(backdrop.get(), name);
}

void ResultLayer::fadeInLater(Node* node, float delaySeconds) {
    node->setOpacity(0);
    node->runAction(sequence(wait(delaySeconds), fadeIn(0.2f)));
}

Spine* ResultLayer::playOn(Node* node, const char* name, Vec2 place, Repeat repeat) {
    Spine* spine = node ? CREATE_COMMON_SPINE(name, node, true, {0.5f, 0.5f}) : nullptr;
    if (!spine) return nullptr;
    spine->setPosition(place);
    spine->setAnimation(0, "animation", repeat == Loop);
    return spine;
}

Node* ResultLayer::addPanel(const std::string& file, bool animate) {
    Node* panel = addLayout(this, file);
    if (Node* place = placeOf("FileNode_4")) panel->setPosition(place->getPosition());
    if (animate) fadeInLater(panel, 2.7f);
    return panel;
}

void ResultLayer::addPlayerPanel(bool animate) {
    CGameData::getInstance()->isRealPvp = false;
    Node* ground = addLayout(this, "jiangli2.csb");
    Node* panel = addLayout(this, look->playerPanel);
    expPanel = panel;
    playLayout(panel, look->playerPanel, animate ? 0 : look->lastFrame, false);
    if (Node* place = placeOf("jiangli2")) ground->setPosition(place->getPosition());
    const Vec2 start = placeOf("jiangli1") ? placeOf("jiangli1")->getPosition() : Vec2();
    panel->setPosition(animate ? start : start + panelSlide);

    const Master* player = CGameData::getInstance()->myMaster;
    setText(panel, "Text_SL", textOf(look->titleKey));
    setPicture(panel, "Image_ZJ", portraitOfPlayer("zhujue_0%d_1_1.png", player->picture));
    showExp();

    auto shine = [this] {
        if (look->isVictory) playOn(expPanel, "interface_settlement01_03", {375, 515}, Loop);
    };
    auto begin = [this] { schedule(&ResultLayer::riseExp, secondsPerPoint); };
    if (!animate) {
        ground->setOpacity(225);
        shine();
        return begin();
    }
    fadeInLater(ground, secondsUntilPanels);
    panel->runAction(sequence(wait(secondsUntilPanels), moveTo(0.2f, start + panelSlide), call(shine)));
    if (look->isVictory) {
        playOn(find(panel, "Node_effIp"), "interface_settlement01_02", {});
        playOn(find(panel, "Node_effDown"), "interface_settlement01_01", {});
    }
    runAction(sequence(wait(secondsUntilPanels), call(begin)));
}

// --- Experience

void ResultLayer::showExp() {
    setText(expPanel, "fnt_LV", std::to_string(exp->level()));
    if (auto* bar = find<LoadingBar>(expPanel.get(), "LoadingBar_JY")) {
        bar->setPercent(static_cast<float>(exp->percent()));
    }
}

void ResultLayer::riseExp(float) {
    if (!expPanel) return;
    switch (exp->step()) {
        case ExpBar::Done: unschedule(&ResultLayer::riseExp); break;
        case ExpBar::Rises: showExp(); break;
        case ExpBar::LevelGained:
            unschedule(&ResultLayer::riseExp);
            playOn(expPanel, "interface_settlement05", {360, 240});
            runAction(sequence(wait(levelPauseSeconds), call([this] {
                                   schedule(&ResultLayer::riseExp, secondsPerPoint);
                                   playOn(expPanel, "interface_settlement04", {260, 240});
                                   showExp();
                               })));
            break;
    }
}

void ResultLayer::showNewLevel(float) {
    if (!isLevelUpPending || !isEntryOver || areStarsMoving || isBusy()) return;
    isLevelUpPending = false;
    AudioManager::getInstance()->PlaySound("common_levelup.mp3", false);
    levelUp = LevelUpLayer::create();
    addChild(levelUp.get(), levelUpZ);
}
