// Look-ups of cities, the price of the next city, and the bonuses that a city's flag gives to cards.
#include <algorithm>
#include <tuple>

#include "Numbers.h"
#include "Parse/CGameData.h"
#include "Parse/Json.h"
#include "engine/base/Log.h"

namespace {

bool isElement(int colour) {
    return colour >= 0 && colour < GemColour::energies;
}

bool isConquered(const CurentCityData& city) {
    return city.status >= CityStatus::Conquered;
}

// In a conquered city, the levels 2, 4, 6, 8 and 10 add a bonus for all cards.
void addCardBonuses(const CurentCityData& city, int level, CityBuff& buff) {
    if (!isConquered(city)) return;
    const auto bonuses = static_cast<size_t>(std::clamp(level / 2, 0, int(city.fightValues.size())));
    for (size_t i = 0; i < bonuses; ++i) {
        const auto& [value, kind] = city.fightValues[i];
        if (kind == "defense") {
            buff.defense += value;
        } else if (kind == "hp") {
            buff.hp += value;
        } else if (kind == "maxmp") {
            buff.maxmp += value;
        } else {  // "attack"
            buff.attack += value;
        }
    }
}

// In any city, the levels 3, 5, 7, 9 and 10 add a bonus for some elements.
void addElementBonuses(const CurentCityData& city, int level, CityBuff& buff) {
    constexpr int highestLevel = 10, allBonuses = 5;
    static_assert(std::tuple_size_v<decltype(city.natureValues)> == allBonuses);
    const int bonuses = level >= highestLevel ? allBonuses : (level - 1) / 2;
    for (int i = 0; i < bonuses; ++i) {
        const auto& [value, elements] = city.natureValues[static_cast<size_t>(i)];
        for (int element : elements) {
            if (isElement(element)) buff.natureValue[static_cast<size_t>(element)] += value;
        }
    }
}

// When gems of the city's colours are cleared, some extra gems are counted. A city has one or two colours;
// with two, the bonus of each colour is smaller.
void addGemBonuses(const CurentCityData& city, CityBuff& buff) {
    const int extraGems = city.types.size() == 2 ? 1 : 2;
    for (int colour : city.types) {
        if (isElement(colour)) buff.natureFlag[static_cast<size_t>(colour)] = extraGems;
    }
}

CityBuff bonusesOf(const CurentCityData& city, int level) {
    CityBuff buff;
    addCardBonuses(city, level, buff);
    addElementBonuses(city, level, buff);
    addGemBonuses(city, buff);
    return buff;
}

}  // namespace

// --- Look-ups

CurentCityData* CGameData::getTargetIndexCurentCityData(const std::string& id) {
    const auto found = std::ranges::find(allCityData, id, &CurentCityData::cityId);
    return found == allCityData.end() ? nullptr : *found;
}

CurentCityData* CGameData::getTargetIndexCurentCityData(int id) {
    return getTargetIndexCurentCityData(std::to_string(id));
}

std::string CGameData::getTargetNameCurentCityData(const std::string& id) {
    CurentCityData* city = getTargetIndexCurentCityData(id);
    return city ? city->name : "";
}

bool CGameData::IsCityConquered(const std::string& id) {
    CurentCityData* city = id.empty() ? nullptr : getTargetIndexCurentCityData(id);
    return city && isConquered(*city);
}

// Also keeps the result in `conqueredCities`, for apps that use the game as a library. Unlike `isConquered`,
// skips cities with an unknown status.
std::vector<CurentCityData*> CGameData::getTargetHasConquered() {
    constexpr int alsoConquered = 3;  // sent by old servers
    std::vector<CurentCityData*> found;
    for (CurentCityData* city : allCityData) {
        if (city->status == CityStatus::Conquered || city->status == alsoConquered) found.push_back(city);
    }
    found = SortCity(found);
    conqueredCities.clear();
    for (CurentCityData* city : found) conqueredCities.pushBack(city);
    return found;
}

std::vector<CurentCityData*> CGameData::SortCity(std::vector<CurentCityData*> cities) {
    std::stable_sort(cities.begin(), cities.end(), [](CurentCityData* a, CurentCityData* b) {
        return leadingNumber(a->cityId) < leadingNumber(b->cityId);
    });
    return cities;
}

// --- The price of the next city

// Each open city makes the next one more expensive, until the end of the price list. It does not matter which
// city is next, so the argument is ignored.
int CGameData::OpenCityCostCoin(CurentCityData*) {
    auto isOpen = [](CurentCityData* city) { return city->status > CityStatus::Closed; };
    auto open = static_cast<size_t>(std::count_if(allCityData.begin(), allCityData.end(), isOpen));
    if (open < openCityCostCoin.size()) return openCityCostCoin[open];
    log("there is no price for city %zu", open + 1);
    return openCityCostCoin.empty() ? 0 : openCityCostCoin.back();
}

// --- The bonuses of a flag

// Returns a new object, which the caller owns. Null if there is no such city.
CityBuff* CGameData::getCityBuff(const std::string& cityId, int level) {
    const CurentCityData* city = getTargetIndexCurentCityData(cityId);
    return city ? new CityBuff(bonusesOf(*city, level)) : nullptr;
}

// True if the player's cards get the bonuses of their flag in this battle.
bool CGameData::ISOPenCityArmyBuff() {
    return fightType != FightType::Ladder && fightType != FightType::Arena;
}

// True if the enemy's cards get the bonuses of their flag in this battle.
bool CGameData::ISOPenCityEnemyBuff() {
    return fightType == FightType::CityWar || fightType == FightType::Replay;
}
