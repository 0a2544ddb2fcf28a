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
#include "engine/ui/LoadingBar.h"
#include "engine/ui/Timeline.h"

namespace {

constexpr float entrySeconds = 3;
constexpr float secondsUntilSlide = 2.5f;  // until the player's panel moves to the left
constexpr Vec2 panelSlide{-264, 0};
constexpr float secondsPerPoint = 0.1f, levelPauseSeconds = 0.5f;  // of the experience bar
constexpr int levelUpZ = 1001;
constexpr const char* music = "bgm_main.mp3";

}  // namespace

void ResultLayer::open(const Look& kind) {
    look = kind;
    auto* audio = AudioManager::getInstance();
    musicOfFight = audio->getAudioCurrentPath();
    audio->StopOneAudio(music);
    constexpr bool unlessPlaying = true;  // the battle may have started it already
    audio->PlaySound(look.sound, unlessPlaying);
    auto* game = CGameData::getInstance();
    game->isRealPvp = false;                                        // the duel is over
    exp.emplace(game->lvBefore, game->expBefore, game->expGained);  // `expGained` is the new total
    isLevelUpPending = game->lvBefore < game->myMaster->lv;
    runAction(sequence(wait(entrySeconds), call([this] { isEntryOver = true; })));
    constexpr bool animate = true;
    build(animate);

    schedule(&ResultLayer::showNewLevel, 0);
    TouchListener* touches = swallowTouches(this);
    touches->onTouchBegan = [this](Touch*, Event*) {
        wasIdleAtTouch = !isAnimating();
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

// The first tap shows everything at once, the next one leaves the screen. A touch that began while something
// was still being shown does not leave it.
void ResultLayer::skipOrLeave() {
    const bool isAllShown = isEntryOver && !isLastStarFlying;
    isEntryOver = true;
    if (isAllShown) {
        if (wasIdleAtTouch) leave();
        return;
    }
    stopAllActions();
    unschedule(&ResultLayer::riseExp);
    unschedule(&ResultLayer::stepStars);
    removeAllChildren();
    constexpr bool animate = false;
    build(animate);
}

bool ResultLayer::isAnimating() const {
    return !isEntryOver || isLastStarFlying || isLevelUpPending || isBusy() || levelUp;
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

Node* ResultLayer::addPanel(const std::string& file, bool animate) {
    Node* panel = addLayout(this, file);
    if (Node* place = placeOf("FileNode_4")) panel->setPosition(place->getPosition());
    if (animate) fadeInLater(panel, secondsUntilPanel);
    return panel;
}

bool ResultLayer::showCityTokens(Node* panel, const std::string& words) {
    const auto* game = CGameData::getInstance();
    const bool hasTokens = !game->capitalCity.empty() && game->ladderCityJeton > 0;
    for (const char* part : {"Image_DB", "Text_DB", "Text_DB1"}) setShown(panel, part, hasTokens);
    setPicture(panel, "Image_DB", "icon_chengshidaibi1_big.png");
    setText(panel, "Text_DB", words);
    setText(panel, "Text_DB1", format(textOf("key510"), game->ladderCityJeton));  // "x%d"
    return hasTokens;
}

// Adds the panel with the player's portrait and experience. It appears in the middle of the screen and then
// makes room for the panel with the result.
void ResultLayer::addPlayerPanel(bool animate) {
    constexpr bool loops = false;
    Node* ground = addLayout(this, "jiangli2.csb");
    if (Node* place = placeOf("jiangli2")) ground->setPosition(place->getPosition());
    Node* panel = addLayout(this, look.playerPanel);
    expPanel = panel;
    playLayout(panel, look.playerPanel, animate ? 0 : look.lastFrame, loops);
    const Master* player = CGameData::getInstance()->myMaster;
    setText(panel, "Text_SL", textOf(look.titleKey));
    setPicture(panel, "Image_ZJ", portraitOfPlayer("zhujue_0%d_1_1.png", player->picture));
    showExp();

    const Vec2 start = placeOf("jiangli1") ? placeOf("jiangli1")->getPosition() : Vec2();
    const Vec2 end = start + panelSlide;
    auto glow = [this] {
        if (!look.isVictory) return;
        playSpine("interface_settlement01_03", expPanel,
                  {.place = Vec2(375, 515), .isLight = true, .loops = true});
    };
    auto countExp = [this] { schedule(&ResultLayer::riseExp, secondsPerPoint); };
    if (!animate) {
        panel->setPosition(end);
        glow();
        countExp();
        return;
    }
    fadeInLater(ground, secondsUntilSlide);
    panel->setPosition(start);
    panel->runAction(sequence(wait(secondsUntilSlide), moveTo(0.2f, end), call(glow)));
    runAction(sequence(wait(secondsUntilSlide), call(countExp)));
    if (!look.isVictory) return;
    Node *inFront = find(panel, "Node_effIp"), *behind = find(panel, "Node_effDown");
    playSpine("interface_settlement01_02", inFront, {.isLight = true});  // rising sparks
    playSpine("interface_settlement01_01", behind, {.isLight = true});   // a flash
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
            playSpine("interface_settlement05", expPanel, {.place = Vec2(360, 240), .isLight = true});
            runAction(sequence(wait(levelPauseSeconds), call([this] {
                                   schedule(&ResultLayer::riseExp, secondsPerPoint);
                                   playSpine("interface_settlement04", expPanel,
                                             {.place = Vec2(260, 240), .isLight = true});
                                   showExp();
                               })));
            break;
    }
}

void ResultLayer::showNewLevel(float) {
    if (!isLevelUpPending || !isEntryOver || areStarsMoving || isBusy()) return;
    isLevelUpPending = false;
    playSound("common_levelup.mp3");
    levelUp = LevelUpLayer::create();
    addChild(levelUp.get(), levelUpZ);
}
