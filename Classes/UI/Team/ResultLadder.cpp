// The ladder panel of the result screens. Its badge first shows the player's standing before the duel
// (`shown`). Then one star or grade changes per second, until the badge shows the new standing (`target`). If
// a single duel does not explain the difference, for example after a new week, the badge shows the new
// standing at once.
#include <optional>

#include "NetWork/HelperPVP.h"
#include "Parse/CGameData.h"
#include "UI/ScreenTools.h"
#include "UI/Team/LadderBadge.h"
#include "UI/Team/ResultLayer.h"
#include "engine/scene/Actions.h"

namespace {

constexpr float flightSeconds = 0.5f;  // of a star

// The effects. Two of them need two animations each.
constexpr const char* starFlight[] = {"interfacetthuodexx02_1", "interfacetthuodexx01_0"};
constexpr const char* starLoss = "interfacettshiquxx01_1";
constexpr const char* gradeBurst[] = {"interfacettjsxxc02_1", "interfacettjsxxc01_0"};
constexpr const char* gradeNumberFlash = "interfacedwyscbh_1";

void playLight(const char* spine, Node* parent, std::optional<Vec2> place = {}) {
    playSpine(spine, parent, {.place = place, .isLight = true});
}

void playStarSound() {
    playSound("ladder_star.mp3");
}

}  // namespace

void ResultLayer::addLadderPanel(bool animate) {
    Node* panel = addResultPanel(look.ladderPanel, animate);
    ladderPanel = panel;
    fillLadderPanel(panel, animate);
    const auto* game = CGameData::getInstance();
    target = {game->ladderNewGrade, game->ladderNewLightStar, game->ladderNewShadeStar};
    const Standing before{game->ladderGrade, game->ladderLightStar, game->ladderShadeStar};
    shown = animate && isOneDuelAway(before, target) ? before : target;
    areStarsMoving = shown != target;  // if true, a tap skips the animation
    arePopupsHeld = areStarsMoving;
    showStanding(StarStep::None);
    if (areStarsMoving) {
        callAfter(look.secondsUntilLadderStars, [this] { schedule(&ResultLayer::stepStars, 1); });
    } else {
        onNewStandingShown();
    }
}

// Changes one star or one grade. The step after the last change lets the pop-ups open.
void ResultLayer::stepStars(float) {
    const bool isDone = !ladderPanel || shown == target;
    if (isDone) {
        arePopupsHeld = false;
        return unschedule(&ResultLayer::stepStars);
    }
    const StarStep step = shown.moveTowards(target);
    showStanding(step);
    if (shown != target) return;
    onNewStandingShown();
    callAfter(flightSeconds, [this] { areStarsMoving = false; });
}

// Replaces the badge with the one for the standing in `shown`, and plays the effects for the step that led to
// this standing.
void ResultLayer::showStanding(StarStep step) {
    if (badge) badge->removeFromParent();
    setText(ladderPanel, "Text_LV", std::to_string(shown.grade));
    badge = addLadderBadge(ladderPanel.get(), shown);
    const bool isStarFlying = step == StarStep::Lit;  // the new star only lights up when it has arrived
    const int litOnBadge = isStarFlying ? shown.lit - 1 : shown.lit;
    lightStars(badge, litOnBadge);
    Node* changedStar = findDarkStar(badge, litOnBadge);  // will light up soon, or has just gone out
    playStep(step, changedStar);
}

void ResultLayer::playStep(StarStep step, Node* changedStar) {
    switch (step) {
        case StarStep::None: break;
        case StarStep::Lit: flyInStar(changedStar); break;
        case StarStep::Unlit:
            if (changedStar) playLight(starLoss, changedStar, centreOfStar(changedStar));
            break;
        case StarStep::GradeChanged:
            if (look.isVictory) playStarSound();
            for (const char* burst : gradeBurst) playLight(burst, ladderPanel, badge->getPosition());
            playLight(gradeNumberFlash, find(ladderPanel.get(), "Node_Num"));
            break;
    }
}

void ResultLayer::flyInStar(Node* darkStar) {
    if (!darkStar) return;
    const WeakPtr<Node> star = addLitStar(darkStar);
    star->setVisible(false);  // until the star has arrived, the effect draws it
    for (const char* flight : starFlight) playLight(flight, darkStar, centreOfStar(darkStar));
    callAfter(flightSeconds, [star] {
        if (!star) return;
        star->setVisible(true);
        playStarSound();
    });
}
