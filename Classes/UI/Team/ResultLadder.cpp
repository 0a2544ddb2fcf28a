// The ladder panel of the result screens. Its badge first shows the player's standing before the duel
// (`shown`). Then one star or grade changes per second, until the badge shows the new standing (`target`). If
// a single duel does not explain the difference, for example after a new week, the badge shows the new
// standing at once.
#include "NetWork/HelperPVP.h"
#include "Parse/CGameData.h"
#include "UI/ScreenTools.h"
#include "UI/Team/LadderBadge.h"
#include "UI/Team/ResultLayer.h"
#include "engine/scene/Actions.h"

namespace {

constexpr float flightSeconds = 0.5f;  // of a star

void playStarSound() {
    playSound("ladder_star.mp3");
}

}  // namespace

void ResultLayer::addLadderPanel(bool animate) {
    Node* panel = addPanel(look.ladderPanel, animate);
    ladderPanel = panel;
    fillLadderPanel(panel, animate);
    const auto* game = CGameData::getInstance();
    target = {game->ladderNewGrade, game->ladderNewLightStar, game->ladderNewShadeStar};
    const Standing before{game->ladderGrade, game->ladderLightStar, game->ladderShadeStar};
    shown = animate && isOneDuelAway(before, target) ? before : target;
    areStarsMoving = shown != target;   // while this is true, pop-ups wait
    isLastStarFlying = areStarsMoving;  // until the last star has arrived, a tap skips the animation
    showStanding(StarStep::None);
    if (areStarsMoving) {
        runAction(
            sequence(wait(look.secondsUntilStars), call([this] { schedule(&ResultLayer::stepStars, 1); })));
    } else {
        standingReached();
    }
}

void ResultLayer::stepStars(float) {
    areStarsMoving = ladderPanel && shown != target;
    if (!areStarsMoving) return unschedule(&ResultLayer::stepStars);
    const StarStep step = moveTowards(shown, target);  // changes `shown`
    showStanding(step);
    if (shown != target) return;
    standingReached();
    runAction(sequence(wait(flightSeconds), call([this] { isLastStarFlying = false; })));
}

// Replaces the badge by one for the standing in `shown`, and plays the effects of the step that led there.
void ResultLayer::showStanding(StarStep step) {
    if (badge) badge->removeFromParent();
    setText(ladderPanel, "Text_LV", std::to_string(shown.grade));
    badge = addLadderBadge(ladderPanel.get(), shown);
    switch (step) {
        case StarStep::None: return lightStars(badge, shown.lit);
        case StarStep::Lit: {
            const int newStar = shown.lit - 1;  // its index, and the number of stars before it
            lightStars(badge, newStar);
            return flyInStar(findDarkStar(badge, newStar));
        }
        case StarStep::Unlit:
            lightStars(badge, shown.lit);
            if (Node* lost = findDarkStar(badge, shown.lit))
                playSpine("interfacettshiquxx01_1", lost, {.place = centreOfStar(lost), .isLight = true});
            return;
        case StarStep::GradeChanged:
            lightStars(badge, shown.lit);
            if (look.isVictory) playStarSound();
            for (const char* burst : {"interfacettjsxxc02_1", "interfacettjsxxc01_0"})
                playSpine(burst, ladderPanel, {.place = badge->getPosition(), .isLight = true});
            playSpine("interfacedwyscbh_1", find(ladderPanel.get(), "Node_Num"), {.isLight = true});
            return;
    }
}

void ResultLayer::flyInStar(Node* darkStar) {
    if (!darkStar) return;
    const WeakPtr<Node> star = addLitStar(darkStar);
    star->setVisible(false);  // the effect shows the star until it has arrived
    for (const char* flight : {"interfacetthuodexx02_1", "interfacetthuodexx01_0"})
        playSpine(flight, darkStar, {.place = centreOfStar(darkStar), .isLight = true});
    runAction(sequence(wait(flightSeconds), call([star] {
                           if (!star) return;
                           star->setVisible(true);
                           playStarSound();
                       })));
}
