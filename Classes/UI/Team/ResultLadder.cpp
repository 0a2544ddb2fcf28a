// The ladder panel of the result screens. Its badge shows how the player's stars have changed.
#include "NetWork/HelperPVP.h"
#include "Parse/CGameData.h"
#include "Tools/AudioManager.h"
#include "UI/ScreenTools.h"
#include "UI/Team/LadderBadge.h"
#include "UI/Team/ResultLayer.h"
#include "engine/base/Format.h"
#include "engine/draw/Sprite.h"
#include "engine/scene/Actions.h"
#include "engine/skeleton/Spine.h"

namespace {

constexpr float starSeconds = 0.5f;  // until a star has reached its place

void playStarSound() {
    AudioManager::getInstance()->PlaySound("ladder_star.mp3", false);
}

}  // namespace

void ResultLayer::addLadderPanel(bool animate) {
    Node* panel = addPanel(look->ladderPanel, animate);
    ladderPanel = panel;
    fillLadderPanel(panel);
    const auto* game = CGameData::getInstance();
    target = {game->ladderNewGrade, game->ladderNewLightStar, game->ladderNewShadeStar};
    const Standing before{game->ladderGrade, game->ladderLightStar, game->ladderShadeStar};
    const bool isAnimated = animate && isOneStarAway(before, target);
    shown = isAnimated ? before : target;
    isStarAwaited = areStarsMoving = shown != target;
    drawStanding(StarStep::None);
    if (animate) {
        runAction(
            sequence(wait(look->secondsUntilStars), call([this] { schedule(&ResultLayer::stepStars, 1); })));
    }
}

void ResultLayer::stepStars(float) {
    areStarsMoving = ladderPanel && shown != target;
    if (!areStarsMoving) return unschedule(&ResultLayer::stepStars);
    drawStanding(moveTowards(shown, target));
    if (shown == target) runAction(sequence(wait(starSeconds), call([this] { isStarAwaited = false; })));
}

void ResultLayer::drawStanding(StarStep step) {
    if (badge) badge->removeFromParent();
    setText(ladderPanel, "Text_LV", std::to_string(shown.grade));
    badge = addLadderBadge(ladderPanel.get(), shown);
    if (!shown.countsStars()) drawStars(badge, step);
    if (step == StarStep::GradeChanged) {
        if (look->isVictory) playStarSound();
        const Vec2 middle = badge->getPosition();
        playOn(ladderPanel, "interfacettjsxxc02_1", middle);
        playOn(ladderPanel, "interfacettjsxxc01_0", middle);
        playOn(find(ladderPanel.get(), "Node_Num"), "interfacedwyscbh_1", {});
    }
    if (shown == target) standingReached();
}

void ResultLayer::drawStars(Node* onBadge, StarStep step) {
    auto addStar = [onBadge](int number) -> Node* {
        Node* place = findIfAny<Node>(onBadge, format("Image_XJ%d", number));
        if (!place) return nullptr;
        Sprite* star = Sprite::create("icon_xing02_1.png");
        const Size size = place->getContentSize();
        star->setPosition(size.width / 2, size.height / 2);
        place->addChild(star);
        return star;
    };
    const bool isGained = step == StarStep::Lit, isLost = step == StarStep::Unlit;
    const int unchanged = isGained ? shown.lit - 1 : shown.lit;
    for (int i = 0; i < unchanged; ++i) addStar(i);
    const WeakPtr<Node> changed = isGained || isLost ? addStar(unchanged) : nullptr;
    if (!changed) return;
    changed->setVisible(false);
    Node* place = changed->getParent();
    const Vec2 middle = changed->getPosition();
    if (isGained) {
        playOn(place, "interfacetthuodexx02_1", middle);
        playOn(place, "interfacetthuodexx01_0", middle);
        runAction(sequence(wait(starSeconds), call([changed] {
                               if (!changed) return;
                               changed->setVisible(true);
                               playStarSound();
                           })));
    } else {
        playOn(place, "interfacettshiquxx01_1", middle);
    }
}
