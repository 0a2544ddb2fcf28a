// The box of a challenge floor, which the texts call a chest. When the player has passed all rooms, they can
// open the box once; then they have to pass the rooms again. Each opening costs a claim. The player has a few
// claims and gets a new one every few hours.
#include <algorithm>
#include <utility>

#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "UI/CityConstruction/Challenge/CityChallengeModeNew.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/skeleton/Spine.h"

namespace {

constexpr Rect boxArea{-5, 5, 450, 230};  // in the panel of the box
constexpr int boxButtonZ = 10;
// "%dh %dm", "%dm %ds" and "%ds"
constexpr CountdownKeys claimIn{.days = nullptr, .hours = "key68", .minutes = "key67", .seconds = "key69"};

// True if the server has said when the next claim arrives.
bool hasClaimTime(const ChallengeUserData& floor) {
    return floor.freshAwardCntTime >= 0;
}

// Adds the claims that have become available, because the server sends no message about them.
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

}  // namespace

void CityChallengeModeNew::fillBoxPanel() {
    constexpr std::pair<const char*, const char*> captions[] = {{"Text_1", "key64"},     // "Floor chest"
                                                                {"Text_LQCS", "key65"},  // "Claims left"
                                                                {"Text_CZ", "key66"}};   // "One more in"
    for (const auto& [text, key] : captions) setText(boxPanel, text, textOf(key));
    const Rect area{boxPanel->getPosition() + boxArea.origin, boxArea.size};
    addInvisibleButton(root, area, [this](Ref*) { BoxClick(); }, boxButtonZ);

    // The hands of the clock next to the countdown
    playSpine("interface_clockswalk_0", find(boxPanel.get(), "Image_SJZ"),
              {.scale = 0.5f, .loops = true, .anchor = {0, 0}});

    if (Node* box = find(boxPanel.get(), "Image_BX")) box->setLocalZOrder(boxZ);
    boxGlow = addFlames("interfacetzbxjh_1", boxZ - 1, Burns);
}

// --- Claims

void CityChallengeModeNew::showClaims() {
    const ChallengeUserData& floor = floorState();
    const int maximum = CGameData::getInstance()->challengeAwardCnt;
    setText(boxPanel, "Text_LQCS1", format("%d/%d", std::max(floor.remainAwardCnt, 0), maximum));
    const bool isCountingDown = hasClaimTime(floor) && floor.remainAwardCnt < maximum;
    for (const char* part : {"Text_CZ", "Text_SJWB", "Image_SJZ"}) setShown(boxPanel, part, isCountingDown);
}

// Updates the claims once a second.
void CityChallengeModeNew::updateSelf(float) {
    for (auto& [key, floor] : city->challenges) addNewClaims(floor);
    const ChallengeUserData& floor = floorState();
    if (!hasClaimTime(floor)) return;
    setText(boxPanel, "Text_SJWB", countdownWords(secondsUntil(floor.freshAwardCntTime), claimIn));
    showClaims();
}

// --- Opening the box

void CityChallengeModeNew::BoxClick() {
    playClick();
    const ChallengeUserData& floor = floorState();
    const bool areRoomsLeft = floor.status == ChallengeStatus::Open;
    if (areRoomsLeft)  // only show what is in the box
        return RequestData::getInstance()->send_showChallengeAward(city->cityId, keyOf(chosenFloor));
    const bool areRoomsPassed = floor.status == ChallengeStatus::Passed;
    if (!areRoomsPassed || isAnimating) return;
    if (floor.remainAwardCnt < 1)
        return CreateTIPLayer(translated("没有剩余宝箱领取次数!"));  // "No claims left."
    RequestData::getInstance()->send_openChallengeBox(city->cityId, keyOf(chosenFloor));
}

// Shows the contents of a box that the player still has to earn.
void CityChallengeModeNew::showChallengeBoxCallback(Ref*) {
    auto* game = CGameData::getInstance();
    std::vector<itemMap> content = std::exchange(game->challengeBoxAward, {});
    for (itemMap& item : std::exchange(game->challengeBoxExtAward, {})) content.push_back(std::move(item));
    CreateTIPLayer(content, translated("宝箱奖励内容"), nullptr);  // "For all five rooms"
}
