#include <algorithm>
#include <ranges>
#include <vector>

#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Cards/GameMath.h"
#include "CoreFight/CommandData.h"
#include "CoreFight/Skills/SkillManage.h"
#include "NetWork/HelperPVP.h"
#include "Parse/CGameData.h"
#include "engine/base/Log.h"

// The random numbers of skills. Both devices of a duel must use the same ones.
//
// The device whose player casts draws the numbers and collects them in `CommandData`. They are sent together
// with the cast. The other device puts them into its own `CommandData` and takes them from there.
//
// The numbers of event skills are not sent. Both devices calculate them from values that both know.

namespace {

std::vector<int> takeAll(std::queue<int>& numbers) {
    std::vector<int> all;
    for (; !numbers.empty(); numbers.pop()) all.push_back(numbers.front());
    return all;
}

int takeNext(std::queue<int>& numbers) {
    const int next = numbers.front();
    numbers.pop();
    return next;
}

}  // namespace

int SkillManage::draw(int low, int high) {
    auto* manager = getInstance();
    if (CGameData::getInstance()->isRealPvp && manager->kind == Kind::Event)
        return manager->drawForEvent(low, high);
    const int number = manager->getPVPRanNum(GameMath::getInstance()->getRand(low, high));
    return low > high ? low : std::clamp(number, low, high);
}

bool SkillManage::canDraw() const {
    const auto* game = CGameData::getInstance();
    return !game->isRealPvp || game->isMyTurn || kind == Kind::Event ||
           !CommandData::getInstance()->skillRanQueue.empty();
}

int SkillManage::getPVPRanNum(int drawn) {
    const auto* game = CGameData::getInstance();
    if (!game->isRealPvp) return drawn;
    auto& numbers = CommandData::getInstance()->skillRanQueue;
    if (game->isMyTurn) {
        numbers.push(drawn);
        return drawn;
    }
    return numbers.empty() ? 0 : takeNext(numbers);
}

int SkillManage::getPVPRanPercentNum(int happens, bool isReportedLater) {
    const auto* game = CGameData::getInstance();
    if (!game->isRealPvp) return happens;
    if (game->isMyTurn) {
        if (!isReportedLater) HelperPVP::getInstance()->fight_command_sendRanNum(happens);
        return happens;
    }
    if (isReportedLater) return 1;  // the other device reports only what has happened
    auto& numbers = CommandData::getInstance()->percentRanQueue;
    if (numbers.empty()) {
        log("%s", "出现随机数不够——————————————————ranNUM_MagicArray");  // too few numbers
        return 0;
    }
    const int number = takeNext(numbers);
    log("ranNUM_MagicArray使用随机数——————————————————%d", number);  // a number was used
    return number;
}

// The player's pick can change the targets that rows share, so they are chosen again. If they are random,
// this draws new numbers. The other device, which gets the cast together with its pick, chooses the targets
// only once. So the new numbers replace the old ones in the list for that device.
void SkillManage::shareTargetsAgain() {
    const auto* game = CGameData::getInstance();
    if (!game->isRealPvp || !game->isMyTurn) return shareTargets();
    auto& toSend = CommandData::getInstance()->skillRanQueue;
    const std::vector<int> numbers = takeAll(toSend);
    // `numbers` contains the old draws from `sharingDrawsBegin` to before `sharingDrawsEnd`.
    for (int number : numbers | std::views::take(sharingDrawsBegin)) toSend.push(number);
    shareTargets();
    for (int number : numbers | std::views::drop(sharingDrawsEnd)) toSend.push(number);
}

void SkillManage::seedForEvent(CardSprite* card) {
    eventNumber = static_cast<uint64_t>(card->eventSkillsUsed);
    ++card->eventSkillsUsed;
    for (int colour : CGameData::getInstance()->pvpInitBoard)
        eventNumber = eventNumber * 31 + uint64_t(colour);
    eventNumber = eventNumber * 31 + uint64_t(card->arrayID);
    const bool isOfFirstPlayer = card->isOnOwnSide() == isOwnFirst;  // the same on both devices
    eventNumber = eventNumber * 31 + (isOfFirstPlayer ? 1 : 0);
}

int SkillManage::drawForEvent(int low, int high) {
    // A linear congruential generator
    eventNumber = eventNumber * 6364136223846793005u + 1442695040888963407u;
    if (high <= low) return low;
    return low + static_cast<int>((eventNumber >> 33) % static_cast<uint64_t>(high - low + 1));
}
