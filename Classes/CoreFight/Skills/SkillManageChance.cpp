#include <algorithm>
#include <vector>

#include "CoreFight/Cards/GameMath.h"
#include "CoreFight/CommandData.h"
#include "CoreFight/Skills/SkillManage.h"
#include "NetWork/HelperPVP.h"
#include "Parse/CGameData.h"
#include "engine/base/Log.h"

// The random numbers of skills. Both devices of a duel must draw the same ones.

namespace {

std::vector<int> takeAll(std::queue<int>& numbers) {
    std::vector<int> all;
    for (; !numbers.empty(); numbers.pop()) all.push_back(numbers.front());
    return all;
}

}  // namespace

int SkillManage::getPVPRanNum(int drawn) {
    const auto* game = CGameData::getInstance();
    if (!game->isRealPvp) return drawn;
    auto& sent = CommandData::getInstance()->skillRanQueue;
    if (game->isMyTurn) {
        sent.push(drawn);
        return drawn;
    }
    if (sent.empty()) return 0;
    const int number = sent.front();
    sent.pop();
    return number;
}

int SkillManage::getPVPRanPercentNum(int percent, bool noSend) {
    const auto* game = CGameData::getInstance();
    if (!game->isRealPvp) return percent;
    if (game->isMyTurn) {
        if (!noSend) HelperPVP::getInstance()->fight_command_sendRanNum(percent);
        return percent;
    }
    if (noSend) return 1;
    auto& sent = CommandData::getInstance()->percentRanQueue;
    if (sent.empty()) {
        log("%s", "出现随机数不够——————————————————ranNUM_MagicArray");
        return 0;
    }
    const int number = sent.front();
    sent.pop();
    log("ranNUM_MagicArray使用随机数——————————————————%d", number);
    return number;
}

int SkillManage::draw(int low, int high) {
    auto* manager = getInstance();
    if (CGameData::getInstance()->isRealPvp && manager->queue == Queue::Event)
        return manager->drawForEvent(low, high);
    const int number = manager->getPVPRanNum(GameMath::getInstance()->getRand(low, high));
    return low > high ? low : std::clamp(number, low, high);
}

bool SkillManage::canDraw() const {
    const auto* game = CGameData::getInstance();
    return !game->isRealPvp || game->isMyTurn || queue == Queue::Event ||
           !CommandData::getInstance()->skillRanQueue.empty();
}

int SkillManage::drawForEvent(int low, int high) {
    eventChance = eventChance * 6364136223846793005u + 1442695040888963407u;
    return high <= low ? low
                       : low + static_cast<int>((eventChance >> 33) % static_cast<uint64_t>(high - low + 1));
}

// Sorting the slots draws random numbers if rows share their targets. The player's pick sorts the slots a
// second time, but the other device, which gets the cast with its pick, sorts them only once. So the numbers
// of the second sorting replace those of the first one in the list for that device.
void SkillManage::sortWithPick() {
    const auto* game = CGameData::getInstance();
    if (!game->isRealPvp || !game->isMyTurn) return sortSlots();
    auto& sent = CommandData::getInstance()->skillRanQueue;
    std::vector<int> numbers = takeAll(sent);
    // `skillSort` has recorded which numbers were drawn by the first sorting.
    const auto begin = numbers.begin() + static_cast<ptrdiff_t>(std::min(sortDrawsBegin, numbers.size()));
    const auto end = begin + std::min(static_cast<ptrdiff_t>(sortDrawsCount), numbers.end() - begin);
    const auto gap = numbers.erase(begin, end);
    sortSlots();
    const std::vector<int> newNumbers = takeAll(sent);
    numbers.insert(gap, newNumbers.begin(), newNumbers.end());
    for (int number : numbers) sent.push(number);
}
