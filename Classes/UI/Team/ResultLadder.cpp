// The ladder's part of a result: the badge whose stars move to where the player stands now.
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

constexpr float starFlies = 0.5f;

void ring() {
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
    shown = animate && isOneStarAway(before, target) ? before : target;
    isStarAwaited = areStarsMoving = shown != target;
    drawStanding(StarStep::None);
    if (animate) {
        runAction(sequence(wait(look->starsAfter), call([this] { schedule(&ResultLayer::stepStars, 1); })));
    }
}

void ResultLayer::stepStars(float) {
    areStarsMoving = ladderPanel && shown != target;
    if (!areStarsMoving) return unschedule(&ResultLayer::stepStars);
    drawStanding(moveTowards(shown, target));
    if (shown == target) runAction(sequence(wait(starFlies), call([this] { isStarAwaited = false; })));
}

void ResultLayer::drawStanding(StarStep step) {
    if (badge) badge->removeFromParent();
    setText(ladderPanel, "Text_LV", std::to_string(shown.grade));
    badge = addLadderBadge(ladderPanel.get(), shown);
    if (!shown.countsStars()) drawStars(badge, step);
    if (step == StarStep::GradeChanged) {
        if (look->isVictory) ring();
        const Vec2 middle = badge->getPosition();
        playOn(ladderPanel, "interfacettjsxxc02_1", middle, false);
        playOn(ladderPanel, "interfacettjsxxc01_0", middle, false);
        playOn(find(ladderPanel.get(), "Node_Num"), "interfacedwyscbh_1", {}, false);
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
    const bool isLit = step == StarStep::Lit, moves = isLit || step == StarStep::Unlit;
    const int steady = isLit ? shown.lit - 1 : shown.lit;
    for (int i = 0; i < steady; ++i) addStar(i);
    const WeakPtr<Node> moving = moves ? addStar(steady) : nullptr;
    if (!moving) return;
    moving->setVisible(false);
    Node* place = moving->getParent();
    const Vec2 middle = moving->getPosition();
    if (isLit) {
        playOn(place, "interfacetthuodexx02_1", middle, false);
        playOn(place, "interfacetthuodexx01_0", middle, false);
        runAction(sequence(wait(starFlies), call([moving] {
                               if (!moving) return;
                               moving->setVisible(true);
                               ring();
                           })));
    } else {
        playOn(place, "interfacettshiquxx01_1", middle, false);
    }
}
