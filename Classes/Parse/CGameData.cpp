// The clock, features, cards and the test battle of the game state. Awards, cities and look-ups in the tables
// have files of their own.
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

// The daily sign-in and the launch gift only move to their next day if the player has claimed the current
// one.
void beginDay(UserSignValue& signIn, int days) {
    const bool hasSignedIn = !signIn.canSignToday;
    signIn.canSignToday = true;
    if (hasSignedIn) signIn.nowSignDay = signIn.nowSignDay % std::max(1, days) + 1;  // the first day is 1
}

// After the last gift, `hasGot` stays true, and the page shows all gifts as claimed until the next login.
void beginDay(NewServerGift& gift) {
    const int days = static_cast<int>(gift.days.size());
    if (!gift.hasGot || gift.giftIndex >= days) return;
    ++gift.giftIndex;
    gift.hasGot = gift.giftIndex == days;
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
    const std::string uid = myMaster->uid;
    PlayerState& player = *this;
    const PlayerState former = std::exchange(player, PlayerState());
    myMaster->uid = uid;  // of the new `Master`, which `PlayerState()` has created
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

static constexpr long longestWait = std::numeric_limits<int>::max();  // seconds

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

// Returns the points that the player has regained since the server's last reply.
int CGameData::getNowStaminaRev() {
    const long secondsLate = getTimeStamp() - nextRecoverStaminaTime;
    const long missingPoints = long(myMaster->maxStamina) - myMaster->stamina;
    if (secondsLate < 0 || missingPoints <= 0 || staminaRecoverGapMin < 1) return 0;
    return static_cast<int>(std::min(secondsLate / 60 / staminaRecoverGapMin + 1, missingPoints));
}

// Returns the seconds until the stamina is full.
int CGameData::getNowStaminaRevTime() {
    const long missingPoints = long(myMaster->maxStamina) - myMaster->stamina - getNowStaminaRev();
    const bool isNextDue = getTimeStamp() >= nextRecoverStaminaTime;
    if (missingPoints <= 0 || (isNextDue && staminaRecoverGapMin < 1)) return 0;
    const double seconds = getNowOneStaminaRevTime() + double(missingPoints - 1) * staminaRecoverGapMin * 60;
    return static_cast<int>(std::min(seconds, double(longestWait)));
}

// Returns the seconds until the next point.
int CGameData::getNowOneStaminaRevTime() {
    const bool isFull = long(myMaster->stamina) + getNowStaminaRev() >= myMaster->maxStamina;
    if (isFull) return 0;
    const long secondsLate = getTimeStamp() - nextRecoverStaminaTime;
    if (secondsLate < 0) return static_cast<int>(std::min(-secondsLate, longestWait));
    if (staminaRecoverGapMin < 1) return 0;
    const long gap = staminaRecoverGapMin * 60L;
    return static_cast<int>(gap - secondsLate % gap);
}

// Also moves `nextRecoverStaminaTime`, so that the same points are not added again. Whenever the player
// spends stamina, the server sends a new time.
void CGameData::takeRegainedStamina() {
    const int regained = getNowStaminaRev();
    myMaster->stamina += regained;
    nextRecoverStaminaTime += long(regained) * staminaRecoverGapMin * 60;
}

std::span<const int> CGameData::staminaPricesLeft() const {
    auto bought = static_cast<size_t>(std::max(0, myMaster->buyStaminaCnt));
    return std::span(buyStaminaCostDiamond).subspan(std::min(bought, buyStaminaCostDiamond.size()));
}

bool CGameData::beginNewDay() {
    constexpr long day = 24 * 60 * 60;
    const long secondsLate = getTimeStamp() - signValue.refreshTime;
    const bool isKnown = signValue.refreshTime > 0;
    if (!isKnown || secondsLate < 0) return false;
    signValue.refreshTime += (secondsLate / day + 1) * day;  // the game may have slept for several days

    beginDay(signValue, static_cast<int>(signList.size()));
    beginDay(newServerGift);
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

// Only deletes the first flag with this name, because the server decides which tutorials a player still has
// to see. A second flag with this name stands for a second tutorial.
void CGameData::setValueOfNewBieType(const std::string& flag, int value) {
    if (value != 0) return;
    const auto found = std::ranges::find(guideFlags, flag, &newBieMap::name);
    if (found != guideFlags.end()) guideFlags.erase(found);
}

bool CGameData::isThisFlagClose(const std::string& feature) {
    return holds(myMaster->closeFlags, feature);
}

bool CGameData::isThisFlagNowClose(const std::string& feature) {
    return holds(closedFlagsAtLogin, feature);
}

// Returns true only once for each feature, because its opening is shown only once.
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

// Sets `index` to -1 if there is no such card.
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
    enemyMaster->nature.fill(500);  // many surges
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
