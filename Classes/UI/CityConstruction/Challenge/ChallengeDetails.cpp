// The lower part of the challenge screen. It shows the rewards and conditions of the chosen room, with a
// button to fight or to reopen the room. While the floor is locked, it shows the price of the floor instead.
#include <algorithm>
#include <utility>

#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "UI/CityConstruction/Challenge/ChallengeFight.h"
#include "UI/CityConstruction/Challenge/CityChallengeModeNew.h"
#include "UI/CityConstruction/CityTalkChallenge.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"

namespace {

constexpr int storyZ = 100000;

}  // namespace

// --- The price of the floor

void CityChallengeModeNew::fillPrices() {
    setText(prices, "Text_EWJL", textOf("key63"));  // "Unlock this floor to face its five rooms."
    bindClick(prices, "btn_JB", unlessAnimating([this] { unlockForGold(); }));
    bindClick(prices, "btn_ZUAN", unlessAnimating([this] { unlockForDiamonds(); }));
}

// Shows the price of the floor in place of a room's details.
void CityChallengeModeNew::showPrices() {
    const auto* game = CGameData::getInstance();
    details->setVisible(false);
    prices->setVisible(true);
    setText(prices, "Text_JB", std::to_string(game->unlockChallengeFloorCoin));
    setText(prices, "Text_ZUAN", std::to_string(game->unlockChallengeFloorDiamond));
}

void CityChallengeModeNew::unlockForGold() {
    const auto* game = CGameData::getInstance();
    const int gold = game->myMaster->coin;
    if (gold < game->unlockChallengeFloorCoin)
        return CreateTIPLayer(format(textOf("key528"), gold));  // "You have %d gold. This floor costs more."
    unlockFloor("coin");
}

void CityChallengeModeNew::unlockForDiamonds() {
    const auto* game = CGameData::getInstance();
    if (game->myMaster->diamond < game->unlockChallengeFloorDiamond)
        return CreateTIPLayer(textOf("key529"));  // "You need more diamonds to unlock this floor."
    unlockFloor("diamond");
}

// The reply calls `customUnLockCallback`.
void CityChallengeModeNew::unlockFloor(const char* currency) {
    RequestData::getInstance()->send_unlockCustom(city->cityId, challengeKey(chosenFloor), currency);
}

// --- The details of one room

void CityChallengeModeNew::fillDetails() {
    constexpr std::pair<const char*, const char*> captions[] = {
        {"Text_SX", "key60"},      // "Fight again"
        {"Text_WMTG", "key61"},    // "Perfect victory!"
        {"Text_TGJL", "key56"},    // "Victory reward"
        {"Text_EWJL", "key57"},    // "Bonus reward"
        {"Text_JLTJ0", "key58"},   // "First condition"
        {"Text_JLTJ1", "key59"}};  // "Second condition"
    for (const auto& [text, key] : captions) setText(details, text, textOf(key));
    bindClick(details, "btn_XYB", unlessAnimating([this] { startGame(); }));
    bindClick(details, "btn_SX", unlessAnimating([this] { reopenRoom(); }));
}

void CityChallengeModeNew::reopenRoom() {
    RequestData::getInstance()->send_refreshChallengeRoom(city->cityId, challengeKey(chosenFloor),
                                                          challengeKey(chosenRoom));
}

// The player has tapped on a room.
void CityChallengeModeNew::levelCallBack(int room) {
    playClick();
    if (floors.progress(chosenFloor, room).status == ChallengeStatus::Locked)
        return CreateTIPLayer(translated("未解锁"));  // "This room is still locked."
    chooseOneLevel(room);
}

void CityChallengeModeNew::chooseOneLevel(int room) {
    const ChallengeAttribute* chosen = floors.describe(chosenFloor, room);
    if (!chosen) return;
    chosenRoom = room;
    frameRoom(room);
    details->setVisible(true);
    prices->setVisible(false);
    showAward("Image_JB0", "Text_JB1", "Text_JB0", chosen->award);
    const ChallengeAward& bonus = chosen->extAward;
    showAward("Image_ZUAN", "Text_ZUAN1", "Text_ZUAN0", bonus);
    const bool hasBonus = bonus.coin > 0 || bonus.diamond > 0 || bonus.heroSoul > 0;
    for (const char* part : {"Image_ZUAN", "Text_ZUAN1", "Text_ZUAN0"}) setShown(details, part, hasBonus);
    showConditions(*chosen);

    const auto [status, score] = floors.progress(chosenFloor, room);
    const bool isPassed = status == ChallengeStatus::Passed, isPerfect = isPassed && score >= perfectScore;
    setShown(details, "Text_WMTG", isPerfect);
    RoomButton button = None;
    if (status == ChallengeStatus::Open) button = Fight;
    if (isPassed && !isPerfect) button = Reopen;
    showButton(button);
}

// The server has reopened the chosen room.
void CityChallengeModeNew::refreshChallengeRoomCallback(Ref*) {
    showFloor();
    chooseOneLevel(chosenRoom);
}

// If an award contains several currencies, only the first one is shown.
void CityChallengeModeNew::showAward(const char* icon, const char* name, const char* amount,
                                     const ChallengeAward& award) {
    struct Amount {
        int count;
        const char *picture, *words;
    };
    const Amount amounts[] = {{award.coin, "icon_jinbi_big.png", "金币"},
                              {award.diamond, "icon_zuanshi_big.png", "钻石"},
                              {award.heroSoul, "icon_yinghun_big.png", "英魂"}};
    const auto* first = std::ranges::find_if(amounts, [](const Amount& one) { return one.count > 0; });
    const bool hasAny = first != std::end(amounts);
    setText(details, amount, std::to_string(hasAny ? first->count : 0));
    if (!hasAny) return;
    setPicture(details, icon, first->picture);
    setText(details, name, translated(first->words));
}

void CityChallengeModeNew::showConditions(const ChallengeAttribute& room) {
    constexpr size_t places = 2;
    for (size_t i = 0; i < places; ++i) {
        const bool exists = i < room.extTermDesc.size();
        setShown(details, format("Text_JLTJNR%d", i), exists);
        setShown(details, format("Image_LAN%d", i), exists);
        if (exists) setText(details, format("Text_JLTJNR%d", i), room.extTermDesc[i]);
    }
}

void CityChallengeModeNew::showButton(RoomButton button) {
    for (const char* part : {"btn_XYB", "Text_XYB"}) setShown(details, part, button == Fight);
    for (const char* part : {"btn_SX", "Text_SX", "Text_ZUANX", "Image_ZUANX"})
        setShown(details, part, button == Reopen);
    setText(details, "Text_ZUANX", std::to_string(CGameData::getInstance()->refreshChallengeRoomDiamond));
}

// --- Starting the fight

// Shows the story of the room, which then opens the team screen.
void CityChallengeModeNew::startGame() {
    const ChallengeAttribute* room = floors.describe(chosenFloor, chosenRoom);
    if (!room || story) return;
    chooseRoom(*city, *room, challengeKey(chosenRoom));
    story = CityTalkChallenge::create(CityTalkChallenge::BeforeFight);
    addChild(story, storyZ);
}
