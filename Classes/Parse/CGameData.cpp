#include "Parse/CGameData.h"

#include <algorithm>
#include <limits>
#include <numeric>
#include <utility>

#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardBase.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Skills/SkillData.h"
#include "Parse/Json.h"
#include "Parse/Master.h"
#include "Parse/RanSeedArray.h"
#include "Parse/TestTables.h"
#include "Tools/ParseData.h"
#include "Tools/SaveLoadData.h"
#include "Tools/Settings.h"
#include "engine/base/Clock.h"

int CGameData::last_update_time = 0;

namespace {

CGameData* instance = nullptr;

bool holds(const std::vector<std::string>& list, const std::string& text) {
    return std::find(list.begin(), list.end(), text) != list.end();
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
    delete instance;
    instance = nullptr;
}

CGameData::CGameData() {
    initdata();
}

CGameData::~CGameData() {
    // Armies put their cards into `releaseCardList` when they are destroyed, so this has to happen first.
    myMaster = enemyMaster = specialMaster = nullptr;
    tryDestoryCard();
    teamCardSprites.clear();
    for (CardBase* card : allCardBase) delete card;
    for (auto& [name, step] : skillEffectMap) delete step;
    delete ranSeedArray;
}

// The old state is destroyed after the new one is in place, because destructors use the game state.
void CGameData::beginPlayer() {
    leaveTestData();  // otherwise the test tables would be saved as the server's
    std::string uid = myMaster->uid;
    PlayerState& player = *this;
    const PlayerState former = std::exchange(player, PlayerState());
    myMaster->uid = std::move(uid);
}

void CGameData::leaveFight() {
    FightState& fight = *this;
    const FightState former = std::exchange(fight, FightState());
}

void CGameData::initdata() {
    if (!enemyMaster) enemyMaster = owned(new Master);
    if (!ranSeedArray) ranSeedArray = new RanSeedArray;
    cardConfig.clear();
    skillConfig.clear();
    pvpUrl = Settings::current().socketServer + "/ladder/";
    chatUrl = Settings::current().socketServer + "/chat/";
}

// --- Clock and stamina

static constexpr long longestWait = std::numeric_limits<int>::max();

long CGameData::getTimeStamp() {
    return Clock::current().seconds() + serverTimeOffset;
}

void CGameData::setServerNow(long serverTime) {
    serverNow = serverTime;
    serverTimeOffset = static_cast<int>(serverTime - Clock::current().seconds());
}

// The player regains the next point at `nextRecoverStaminaTime` and another one every `staminaRecoverGapMin`
// minutes. Before the common table has been loaded, this interval is 0, and only the time of the next point
// is known.
int CGameData::getNowStaminaRev() {
    long late = getTimeStamp() - nextRecoverStaminaTime;
    long missing = long(myMaster->maxStamina) - myMaster->stamina;
    if (late < 0 || missing <= 0 || staminaRecoverGapMin < 1) return 0;
    return static_cast<int>(std::min(late / 60 / staminaRecoverGapMin + 1, missing));
}

int CGameData::getNowStaminaRevTime() {
    long late = getTimeStamp() - nextRecoverStaminaTime;
    long missing = long(myMaster->maxStamina) - myMaster->stamina - getNowStaminaRev();
    if (missing <= 0 || (late >= 0 && staminaRecoverGapMin < 1)) return 0;
    const double seconds = getNowOneStaminaRevTime() + double(missing - 1) * staminaRecoverGapMin * 60;
    return static_cast<int>(std::min(seconds, double(longestWait)));
}

int CGameData::getNowOneStaminaRevTime() {
    long late = getTimeStamp() - nextRecoverStaminaTime;
    if (long(myMaster->stamina) + getNowStaminaRev() >= myMaster->maxStamina) return 0;
    if (late < 0) return static_cast<int>(std::min(-late, longestWait));
    if (staminaRecoverGapMin < 1) return 0;
    long gap = staminaRecoverGapMin * 60L;
    return static_cast<int>(gap - late % gap);
}

// Also moves `nextRecoverStaminaTime`, so that the same points are not added again.
void CGameData::takeRegainedStamina() {
    const int regained = getNowStaminaRev();
    myMaster->stamina += regained;
    nextRecoverStaminaTime += long(regained) * staminaRecoverGapMin * 60;
}

std::span<const int> CGameData::staminaPricesLeft() const {
    auto bought = static_cast<size_t>(std::max(0, myMaster->buyStaminaCnt));
    return std::span(buyStaminaCostDiamond).subspan(std::min(bought, buyStaminaCostDiamond.size()));
}

// The sign-in and the launch gift only move to their next day if the player has claimed the current one.
bool CGameData::beginNewDay() {
    constexpr long day = 24 * 60 * 60;
    const long late = getTimeStamp() - signValue.refreshTime;
    if (signValue.refreshTime <= 0 || late < 0) return false;
    signValue.refreshTime += (late / day + 1) * day;
    const bool hasSignedIn = !signValue.canSignToday;
    signValue.canSignToday = true;
    if (hasSignedIn) {
        const int days = std::max(1, static_cast<int>(signList.size()));
        signValue.nowSignDay = signValue.nowSignDay % days + 1;
    }
    // After the last gift, `hasGot` stays true, and the page shows all gifts as claimed until the next login.
    NewServerGift& gift = newServerGift;
    const int gifts = static_cast<int>(gift.days.size());
    if (gift.hasGot && gift.giftIndex < gifts) {
        ++gift.giftIndex;
        gift.hasGot = gift.giftIndex == gifts;
    }
    myMaster->buyStaminaCnt = 0;
    for (CardPackage& pack : cardPackages) pack.nowDailyLimitCnt = pack.dailyLimitCnt;
    for (SuperValuePackage& pack : valuePackages) pack.nowDailyLimitCnt = pack.dailyLimitCnt;
    if (!capitalCity.empty()) capitalAwardPending = true;
    if (!holds(myMaster->flags, "launchgift")) myMaster->flags.emplace_back("launchgift");
    return true;
}

// --- Guides and features

int CGameData::valueOfNewBieType(const std::string& flag) {
    for (const newBieMap& one : guideFlags) {
        if (one.name == flag) return one.value;
    }
    return 0;
}

void CGameData::setValueOfNewBieType(const std::string& flag, int value) {
    if (value != 0) return;
    auto found =
        std::find_if(guideFlags.begin(), guideFlags.end(), [&](auto& one) { return one.name == flag; });
    if (found != guideFlags.end()) guideFlags.erase(found);
}

bool CGameData::isThisFlagClose(const std::string& feature) {
    return holds(myMaster->closeFlags, feature);
}

bool CGameData::isThisFlagNowClose(const std::string& feature) {
    return holds(closedFlagsAtLogin, feature);
}

bool CGameData::isThisFlagNewOpen(const std::string& feature) {
    if (isThisFlagClose(feature)) return false;
    auto found = std::find(closedFlagsAtLogin.begin(), closedFlagsAtLogin.end(), feature);
    if (found == closedFlagsAtLogin.end()) return false;
    closedFlagsAtLogin.erase(found);
    return true;
}

// --- Cards

void CGameData::createAllCardData() {
    ParseData::getInstance()->parseCardData(cardConfig.json());
}

CardBase* CGameData::getTargetIndexCardBase(const std::string& id) {
    return getCardBaseById(id);
}

CardBase* CGameData::getCardBaseById(const std::string& id) {
    int index;
    return getCardBaseById(id, &index);
}

CardBase* CGameData::getCardBaseById(const std::string& id, int* index) {
    auto found =
        std::find_if(allCardBase.begin(), allCardBase.end(), [&](CardBase* card) { return card->id == id; });
    *index = found == allCardBase.end() ? -1 : static_cast<int>(found - allCardBase.begin());
    return getCardBaseByIndex(*index);
}

CardBase* CGameData::getCardBaseByIndex(int index) {
    bool inside = index >= 0 && static_cast<size_t>(index) < allCardBase.size();
    return inside ? allCardBase[static_cast<size_t>(index)] : nullptr;
}

SkillEffectData* CGameData::getTargetSkillEffectData(const std::string& name) {
    auto found = skillEffectMap.find(name);
    return found == skillEffectMap.end() ? nullptr : found->second;
}

void CGameData::initMyteamCardData() {
    myMaster->fightWithCurrentTeam();
}

void CGameData::tryDestoryCard() {
    const RefVector<CardSprite> released = std::move(releaseCardList);
    for (CardSprite* card : released) card->removeFromParent();
}

void CGameData::resetSushiCount() {
    sushiCount.fill(0);
}

int CGameData::sushiAllCount() {
    return std::accumulate(sushiCount.begin(), sushiCount.end(), 0);
}

// --- The built-in test battle

// Both sides play with the same four cards. A battle copies them from the player's cards and teams, so this
// inserts the cards before the player's own ones and adds a team.
void CGameData::initTestData() {
    leaveTestData();  // removes the data of an earlier test battle
    testData = {cardConfig, skillConfig, languageConfig, myMaster->curTeamIndex};
    cardConfig = testCardTable();
    skillConfig = testSkillTable();
    if (languageConfig.empty()) languageConfig = testLanguageTable();
    for (const SkillEffectData& step : testAnimations()) {
        SkillEffectData*& known = skillEffectMap[step.effectId];
        if (!known) known = new SkillEffectData(step);
    }
    createAllCardData();
    const std::vector<std::string> ids{"1_card", "2_card", "3_card", "4_card"};

    for (const std::string& id : ids) {
        CardSprite* card = CardSprite::create(id, true);
        card->setCardBase(getTargetIndexCardBase(id));
        card->initDatafromLv(false);
        myMaster->cards.insert(testData->lent.size(), card);
        testData->lent.pushBack(card);
    }
    const RefPtr<Army> team = owned(new Army);
    testData->team = team;
    myMaster->createArmy(ids, team, true);
    myMaster->curTeamIndex = static_cast<int>(myMaster->teams.size());
    myMaster->teams.push_back(team);
    initMyteamCardData();

    enemyMaster->setArmy(owned(new Army));
    enemyMaster->nature.fill(500);
    enemyMaster->createArmy(ids, enemyMaster->army, false);
}

void CGameData::leaveTestData() {
    const auto test = std::exchange(testData, {});
    if (!test) return;
    cardConfig = test->cards;
    skillConfig = test->skills;
    languageConfig = test->language;
    createAllCardData();
    for (CardSprite* card : test->lent) myMaster->cards.eraseObject(card);
    std::vector<RefPtr<Army>> own = myMaster->teams;
    std::erase(own, test->team);
    myMaster->curTeamIndex = test->teamIndex;
    myMaster->setTeams(own);
}
