// The ladder panel of the result screens. Its badge first shows the player's standing before the duel
// (`shown`). Then one star or grade changes per second, until the badge shows the new standing (`target`).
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

// Returns null if the badge has fewer places.
Node* starPlace(Node* badge, int index) {
    return findIfAny<Node>(badge, format("Image_XJ%d", index));
}

Vec2 middleOf(const Node* place) {
    const Size size = place->getContentSize();
    return {size.width / 2, size.height / 2};
}

Node* addLitStar(Node* place) {
    Sprite* star = Sprite::create("icon_xing02_1.png");
    star->setPosition(middleOf(place));
    place->addChild(star);
    return star;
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
    areStarsMoving = shown != target;
    isStarAwaited = areStarsMoving;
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
    if (!shown.hasNumberBadge()) lightStars(badge, step);
    if (step == StarStep::GradeChanged) {
        if (look->isVictory) playStarSound();
        const Vec2 middle = badge->getPosition();
        playOn(ladderPanel, "interfacettjsxxc02_1", middle);
        playOn(ladderPanel, "interfacettjsxxc01_0", middle);
        playOn(find(ladderPanel.get(), "Node_Num"), "interfacedwyscbh_1", {});
    }
    if (shown == target) standingReached();
}

// Lights the stars of a new badge, whose stars are all dark. If a star has just been gained or lost, this
// also plays the effect at its place.
void ResultLayer::lightStars(Node* onBadge, StarStep step) {
    const bool isGained = step == StarStep::Lit;
    const bool isLost = step == StarStep::Unlit;
    const int unchanged = isGained ? shown.lit - 1 : shown.lit;
    for (int i = 0; i < unchanged; ++i) {
        if (Node* place = starPlace(onBadge, i)) addLitStar(place);
    }
    if (!isGained && !isLost) return;

    Node* place = starPlace(onBadge, unchanged);  // the changed star comes after the unchanged ones
    if (!place) return;
    const Vec2 middle = middleOf(place);
    if (isLost) {
        playOn(place, "interfacettshiquxx01_1", middle);
        return;
    }
    const WeakPtr<Node> gained = addLitStar(place);
    gained->setVisible(false);  // the effect shows the star until it has reached its place
    playOn(place, "interfacetthuodexx02_1", middle);
    playOn(place, "interfacetthuodexx01_0", middle);
    runAction(sequence(wait(starSeconds), call([gained] {
                           if (!gained) return;
                           gained->setVisible(true);
                           playStarSound();
                       })));
}
