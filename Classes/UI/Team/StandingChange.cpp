// Animates the ladder badge on a result screen from the old standing to the new one.
#include "UI/Team/StandingChange.h"

#include <cassert>
#include <optional>
#include <utility>

#include "UI/ScreenTools.h"
#include "UI/Team/LadderBadge.h"

namespace {

constexpr float secondsBetweenSteps = 1;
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

StandingChange* StandingChange::addTo(Node* panel, bool isVictory) {
    auto* change = make<StandingChange>();
    change->isVictory = isVictory;
    panel->addChild(change);
    return change;
}

void StandingChange::show(const Standing& standing) {
    shown = standing;
    replaceBadge(StarStep::None);
}

void StandingChange::play(const Standing& before, const Standing& after, float delaySeconds,
                          std::function<void()> callback) {
    assert(before != after);  // otherwise, `callback` would never run
    show(before);
    target = after;
    onLastStep = std::move(callback);
    phase = Phase::Moving;
    callAfter(delaySeconds, [this] { schedule(&StandingChange::step, secondsBetweenSteps); });
}

// Changes one star or one grade. The step after the last change ends the animation.
void StandingChange::step(float) {
    if (shown == target) {
        phase = Phase::Over;
        return unschedule(&StandingChange::step);
    }
    const StarStep change = shown.moveTowards(target);
    replaceBadge(change);
    if (shown != target) return;
    onLastStep();
    callAfter(flightSeconds, [this] {
        if (phase == Phase::Moving) phase = Phase::Settled;  // in a very slow frame, it is already `Over`
    });
}

// Replaces the badge with one for `shown`, and plays the effects of the last step.
void StandingChange::replaceBadge(StarStep lastStep) {
    Node* panel = getParent();
    if (badge) badge->removeFromParent();
    setText(panel, "Text_LV", std::to_string(shown.grade));
    badge = addLadderBadge(panel, shown);
    const bool isStarFlying = lastStep == StarStep::Lit;  // the new star only lights up when it has arrived
    const int litOnBadge = isStarFlying ? shown.lit - 1 : shown.lit;
    lightStars(badge, litOnBadge);
    Node* changedStar = findDarkStar(badge, litOnBadge);  // will light up soon, or has just gone out
    playStep(lastStep, changedStar);
}

void StandingChange::playStep(StarStep step, Node* changedStar) {
    switch (step) {
        case StarStep::None: break;
        case StarStep::Lit: flyInStar(changedStar); break;
        case StarStep::Unlit:
            if (changedStar) playLight(starLoss, changedStar, centreOfStar(changedStar));
            break;
        case StarStep::GradeChanged:
            if (isVictory) playStarSound();
            for (const char* burst : gradeBurst) playLight(burst, getParent(), badge->getPosition());
            playLight(gradeNumberFlash, find(getParent(), "Node_Num"));
            break;
    }
}

void StandingChange::flyInStar(Node* darkStar) {
    if (!darkStar) return;
    const WeakPtr<Node> star = addLitStar(darkStar);
    star->setVisible(false);  // the effect draws the star until it has arrived
    for (const char* flight : starFlight) playLight(flight, darkStar, centreOfStar(darkStar));
    callAfter(flightSeconds, [star] {
        if (!star) return;
        star->setVisible(true);
        playStarSound();
    });
}
