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
        SaveLoadData::getInstance()->loadConfigVersion();  // looks for the tables, which stand in the state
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
    // Armies hand their cards to this state, so they go while it is still whole.
    myMaster = enemyMaster = specialMaster = nullptr;
    tryDestoryCard();
    teamCardSprites.clear();
    for (CardBase* card : allCardBase) delete card;
    for (auto& [name, step] : skillEffectMap) delete step;
    delete ranSeedArray;
}

// Each old state is whole until the new one stands in its place.
void CGameData::beginPlayer() {
    leaveTestData();  // or its tables would be taken for the server's, and be kept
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

// The next point comes at `nextRecoverStaminaTime`, every further one a gap later. Without a gap (no common
// table yet) nothing can be told about the time after that.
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

// The clock of the next point moves on by as many, so that they are not added again.
void CGameData::takeRegainedStamina() {
    const int regained = getNowStaminaRev();
    myMaster->stamina += regained;
    nextRecoverStaminaTime += long(regained) * staminaRecoverGapMin * 60;
}

std::span<const int> CGameData::staminaPricesLeft() const {
    auto bought = static_cast<size_t>(std::max(0, myMaster->buyStaminaCnt));
    return std::span(buyStaminaCostDiamond).subspan(std::min(bought, buyStaminaCostDiamond.size()));
}

// Sign-in and gift go on to their next day when that of yesterday was taken; else it waits.
bool CGameData::beginNewDay() {
    constexpr long day = 24 * 60 * 60;
    const long late = getTimeStamp() - signValue.refreshTime;
    if (signValue.refreshTime <= 0 || late < 0) return false;
    signValue.refreshTime += (late / day + 1) * day;
    if (!std::exchange(signValue.canSignToday, true)) {
        const int days = std::max(1, static_cast<int>(signList.size()));
        signValue.nowSignDay = signValue.nowSignDay % days + 1;
    }
    // All taken, they stand there until the next login.
    NewServerGift& gift = newServerGift;
    const int gifts = static_cast<int>(gift.days.size());
    if (gift.hasGot && gift.giftIndex < gifts) gift.hasGot = ++gift.giftIndex == gifts;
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

// The list holds the one reference that each army gave up. Cards of the scene go with their parent's.
void CGameData::tryDestoryCard() {
    RefVector<CardSprite> given = std::move(releaseCardList);
    for (CardSprite* card : given) card->removeFromParent();
}

void CGameData::resetSushiCount() {
    sushiCount.fill(0);
}

int CGameData::sushiAllCount() {
    return std::accumulate(sushiCount.begin(), sushiCount.end(), 0);
}

// --- The built-in test battle

// Both sides play the same four cards, whatever the player's own are like. His stand before those and in a
// further saved team: a battle copies them from there.
void CGameData::initTestData() {
    leaveTestData();  // of the last one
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
