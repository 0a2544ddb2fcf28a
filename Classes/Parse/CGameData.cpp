// The lifetime of the game state, and look-ups of tutorials, features and cards. The other functions of
// `CGameData` have files of their own, by subject.
#include "Parse/CGameData.h"

#include <algorithm>
#include <numeric>
#include <utility>

#include "CoreFight/Cards/CardBase.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Skills/SkillData.h"
#include "Parse/Json.h"
#include "Parse/Master.h"
#include "Parse/RanSeedArray.h"
#include "Tools/ParseData.h"
#include "Tools/SaveLoadData.h"
#include "Tools/Settings.h"

int CGameData::last_update_time = 0;

namespace {

CGameData* instance = nullptr;

bool holds(const std::vector<std::string>& list, const std::string& text) {
    return std::ranges::count(list, text) > 0;
}

}  // namespace

CGameData* CGameData::getInstance() {
    if (!instance) {
        instance = new CGameData;
        SaveLoadData::getInstance()->loadConfigVersion();  // needs `instance`, which contains the tables
    }
    return instance;
}

void CGameData::forget() {
    delete instance;  // the destructors of cards still call `getInstance`
    instance = nullptr;
}

CGameData::CGameData() {
    enemyMaster = owned(new Master);
    ranSeedArray = new RanSeedArray;
    initdata();
}

CGameData::~CGameData() {
    // Destroy the armies first, because they put their cards into `releaseCardList`.
    myMaster = enemyMaster = specialMaster = nullptr;
    tryDestoryCard();
    teamCardSprites.clear();
    for (CardBase* card : allCardBase) delete card;
    for (auto& [name, step] : skillEffectMap) delete step;
    delete ranSeedArray;
}

void CGameData::beginPlayer() {
    leaveTestData();  // otherwise `SaveLoadData` would save the tables of the test battle as the server's
    const std::string uid = myMaster->uid;
    // Replaces this part of the game state, including `myMaster`. The old values are destroyed after the new
    // ones are in place, because destructors use the game state.
    const PlayerState former = std::exchange(static_cast<PlayerState&>(*this), PlayerState());
    myMaster->uid = uid;
}

void CGameData::initdata() {
    cardConfig.clear();
    skillConfig.clear();
    pvpUrl = Settings::current().socketServer + "/ladder/";
    chatUrl = Settings::current().socketServer + "/chat/";
}

// --- Guides and features

int CGameData::valueOfNewBieType(const std::string& flag) {
    const auto found = std::ranges::find(guideFlags, flag, &newBieMap::name);
    return found == guideFlags.end() ? 0 : found->value;
}

// Ends a tutorial if `value` is 0. All other values are ignored, because the server decides which tutorials a
// player still has to see. Two flags with the same name are two tutorials, so only the first one is deleted.
void CGameData::setValueOfNewBieType(const std::string& flag, int value) {
    const bool hasEnded = value == 0;
    if (!hasEnded) return;
    const auto found = std::ranges::find(guideFlags, flag, &newBieMap::name);
    if (found != guideFlags.end()) guideFlags.erase(found);
}

// True if the player has not unlocked this feature.
bool CGameData::isThisFlagClose(const std::string& feature) {
    return holds(myMaster->closeFlags, feature);
}

// Despite its name, this is true if the feature was locked at login and the player has not yet been told that
// it is now unlocked.
bool CGameData::isThisFlagNowClose(const std::string& feature) {
    return holds(closedFlagsAtLogin, feature);
}

// True if the feature has been unlocked since the login. Returns true only once for each feature, because the
// player is told only once.
bool CGameData::isThisFlagNewOpen(const std::string& feature) {
    if (isThisFlagClose(feature)) return false;
    const auto announced = std::erase(closedFlagsAtLogin, feature);
    return announced > 0;
}

// --- Cards

void CGameData::createAllCardData() {
    ParseData::getInstance()->parseCardData(cardConfig.json());
}

CardBase* CGameData::getTargetIndexCardBase(const std::string& id) {
    return getCardBaseById(id);
}

CardBase* CGameData::getCardBaseById(const std::string& id) {
    const auto found = std::ranges::find(allCardBase, id, &CardBase::id);
    return found == allCardBase.end() ? nullptr : *found;
}

// Also sets `index` to the card's index, or to -1 if there is no such card.
CardBase* CGameData::getCardBaseById(const std::string& id, int* index) {
    CardBase* card = getCardBaseById(id);
    *index = card ? static_cast<int>(std::ranges::find(allCardBase, card) - allCardBase.begin()) : -1;
    return card;
}

CardBase* CGameData::getCardBaseByIndex(int index) {
    const bool isValid = index >= 0 && static_cast<size_t>(index) < allCardBase.size();
    return isValid ? allCardBase[static_cast<size_t>(index)] : nullptr;
}

SkillEffectData* CGameData::getTargetSkillEffectData(const std::string& name) {
    const auto found = skillEffectMap.find(name);
    return found == skillEffectMap.end() ? nullptr : found->second;
}

void CGameData::initMyteamCardData() {
    myMaster->fightWithCurrentTeam();
}

void CGameData::tryDestoryCard() {
    const RefVector<CardSprite> released = std::exchange(releaseCardList, {});
    for (CardSprite* card : released) card->removeFromParent();
}

// In the names of this code and its data, "sushi" means a gem.
void CGameData::resetSushiCount() {
    sushiCount.fill(0);
}

int CGameData::sushiAllCount() {
    return std::accumulate(sushiCount.begin(), sushiCount.end(), 0);
}
