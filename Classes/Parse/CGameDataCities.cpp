// Look-ups of cities, the price of the next city, and the bonuses that a city's flag gives to cards.
#include <algorithm>

#include "Numbers.h"
#include "Parse/CGameData.h"
#include "Parse/Json.h"
#include "engine/base/Log.h"

CurentCityData* CGameData::getTargetIndexCurentCityData(const std::string& id) {
    for (CurentCityData* city : allCityData) {
        if (city->cityId == id) return city;
    }
    return nullptr;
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
    return city && city->status >= CityStatus::Conquered;
}

// Also keeps the result in `conqueredCities`, for apps that use the game as a library.
std::vector<CurentCityData*> CGameData::getTargetHasConquered() {
    constexpr int alsoConquered = 3;  // not used by the current server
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

// Each open city makes the next one more expensive, until the end of the price list. The argument has no
// effect.
int CGameData::OpenCityCostCoin(CurentCityData*) {
    auto isOpen = [](CurentCityData* city) { return city->status > CityStatus::Closed; };
    auto open = static_cast<size_t>(std::count_if(allCityData.begin(), allCityData.end(), isOpen));
    if (open < openCityCostCoin.size()) return openCityCostCoin[open];
    log("there is no price for city %zu", open + 1);
    return openCityCostCoin.empty() ? 0 : openCityCostCoin.back();
}

CityBuff* CGameData::getCityBuff(const std::string& cityId, int level) {
    const CurentCityData* city = getTargetIndexCurentCityData(cityId);
    if (!city) return nullptr;
    auto* buff = new CityBuff;  // the caller owns it
    const auto isColour = [](int colour) { return colour >= 0 && colour < GemColour::energies; };

    // In a conquered city, the levels 2, 4, 6, 8 and 10 add a bonus for all cards.
    const int cardBonuses = IsCityConquered(cityId) ? std::min(level / 2, 5) : 0;
    for (int i = 0; i < cardBonuses; ++i) {
        const FightValue& bonus = city->fightValues[static_cast<size_t>(i)];
        int& value = bonus.kind == "defense" ? buff->defense
                     : bonus.kind == "hp"    ? buff->hp
                     : bonus.kind == "maxmp" ? buff->maxmp
                                             : buff->attack;
        value += bonus.value;
    }

    // The levels 3, 5, 7, 9 and 10 add a bonus for some elements.
    const int elementBonuses = level >= 10 ? 5 : (level - 1) / 2;
    for (int i = 0; i < elementBonuses; ++i) {
        const NatureValue& bonus = city->natureValues[static_cast<size_t>(i)];
        for (int colour : bonus.natures) {
            if (isColour(colour)) buff->natureValue[static_cast<size_t>(colour)] += bonus.value;
        }
    }

    // Cleared gems of the city's own colours count as more gems. If it has two colours, they share this
    // bonus.
    const int extraGems = city->types.size() == 2 ? 1 : 2;
    for (int colour : city->types) {
        if (isColour(colour)) buff->natureFlag[static_cast<size_t>(colour)] = extraGems;
    }
    return buff;
}

bool CGameData::ISOPenCityEnemyBuff() {
    return fightType == FightType::CityWar || fightType == FightType::Replay;
}

bool CGameData::ISOPenCityArmyBuff() {
    return fightType != FightType::Ladder && fightType != FightType::Arena;
}
