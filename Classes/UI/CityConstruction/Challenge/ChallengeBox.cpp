// The box of a challenge floor: the claims, the countdown to the next claim, and the flames around the box.
#include "UI/CityConstruction/Challenge/ChallengeBox.h"

#include <algorithm>
#include <utility>

#include "Parse/CGameData.h"
#include "UI/CityConstruction/CityTools.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/skeleton/Spine.h"

namespace {

constexpr const char* boxPicture = "Image_BX";
constexpr int glowZ = 0, boxZ = 1, embersZ = 2, raysZ = 3;
// "%dh %dm", "%dm %ds" and "%ds"
constexpr CountdownKeys claimIn{.days = nullptr, .hours = "key68", .minutes = "key67", .seconds = "key69"};

// True if the server has said when the next claim arrives.
bool hasClaimTime(const ChallengeUserData& floor) {
    return floor.freshAwardCntTime >= 0;
}

}  // namespace

void ChallengeBox::start(Node* boxPanel) {
    panel = boxPanel;
    constexpr std::pair<const char*, const char*> captions[] = {{"Text_1", "key64"},     // "Floor chest"
                                                                {"Text_LQCS", "key65"},  // "Claims left"
                                                                {"Text_CZ", "key66"}};   // "One more in"
    for (const auto& [text, key] : captions) setText(panel, text, textOf(key));

    // The hands of the clock next to the countdown
    playSpine("interface_clockswalk_0", find(panel.get(), "Image_SJZ"),
              {.scale = 0.5f, .loops = true, .anchor = {0, 0}});

    if (Node* box = find(panel.get(), boxPicture)) box->setLocalZOrder(boxZ);
    glow = addFlames("interfacetzbxjh_1", glowZ, Burn);
}

void ChallengeBox::show(const ChallengeUserData& floor) {
    const int maximum = CGameData::getInstance()->challengeAwardCnt;
    setText(panel, "Text_LQCS1", format("%d/%d", std::max(floor.remainAwardCnt, 0), maximum));
    const bool isCountingDown = hasClaimTime(floor) && floor.remainAwardCnt < maximum;
    for (const char* part : {"Text_CZ", "Text_SJWB", "Image_SJZ"}) setShown(panel, part, isCountingDown);
    if (isCountingDown)
        setText(panel, "Text_SJWB", countdownWords(secondsUntil(floor.freshAwardCntTime), claimIn));
    if (glow) glow->setVisible(floor.status == ChallengeStatus::Passed);
}

void ChallengeBox::playFlames(Flames flames) {
    for (Node* old : {embers.get(), rays.get()}) {
        if (old) old->removeFromParent();
    }
    embers = addFlames("interfacetzbxjh2_0", embersZ, flames);
    rays = addFlames("interfacetzbxjh3_1", raysZ, flames);
}

// Adds an animation at the position of the box. Returns null if there is no animation with this name.
Spine* ChallengeBox::addFlames(const char* name, int z, Flames flames) {
    Spine* spine = addSpineAt(find(panel.get(), boxPicture), name, z);
    if (!spine) return nullptr;
    if (flames == Burn) {
        spine->playForever("animation1");
    } else {
        spine->setEndListener([spine](int) { spine->setVisible(false); });
        spine->playOnce("animation2");
    }
    return spine;
}

void addNewClaims(ChallengeUserData& floor) {
    if (!hasClaimTime(floor)) return;
    const auto* game = CGameData::getInstance();
    constexpr int hoursPerYear = 24 * 365;  // a longer time would not fit into `freshAwardCntTime`
    const long secondsBetweenClaims = std::clamp(game->refreshChallengeAwardCntHour, 1, hoursPerYear) * 3600L;
    long nextClaim = floor.freshAwardCntTime;
    while (floor.remainAwardCnt < game->challengeAwardCnt && secondsUntil(nextClaim) == 0) {
        ++floor.remainAwardCnt;
        nextClaim += secondsBetweenClaims;
    }
    floor.freshAwardCntTime = static_cast<int>(nextClaim);
}
