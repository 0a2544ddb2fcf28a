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

std::vector<CurentCityData*> CGameData::getTargetHasConquered() {
    std::vector<CurentCityData*> found;
    for (CurentCityData* city : allCityData) {
        const bool isConquered = city->status == CityStatus::Conquered || city->status == 3;
        if (isConquered) found.push_back(city);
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

// Each open city makes the next one more expensive, until the end of the price list.
int CGameData::OpenCityCostCoin(CurentCityData*) {
    auto isOpen = [](CurentCityData* city) { return city->status > CityStatus::Closed; };
    auto open = static_cast<size_t>(std::count_if(allCityData.begin(), allCityData.end(), isOpen));
    if (open < openCityCostCoin.size()) return openCityCostCoin[open];
    log("%s function:%s line:%d", __FILE__, __func__, __LINE__);
    return openCityCostCoin.empty() ? 0 : openCityCostCoin.back();
}

CityBuff* CGameData::getCityBuff(const std::string& cityId, int level) {
    CurentCityData* city = getTargetIndexCurentCityData(cityId);
    if (!city) return nullptr;
    auto* buff = new CityBuff;
    auto isCamp = [](int camp) { return camp >= 0 && camp < 6; };

    // In a conquered city, every second level adds a bonus for all cards.
    int fightValues = IsCityConquered(cityId) ? std::min(level / 2, 5) : 0;
    for (int i = 0; i < fightValues; ++i) {
        const FightValue& add = city->fightValues[static_cast<size_t>(i)];
        int& value = add.kind == "defense" ? buff->defense
                     : add.kind == "hp"    ? buff->hp
                     : add.kind == "maxmp" ? buff->maxmp
                                           : buff->attack;
        value += add.value;
    }

    // The levels in between add a bonus for the cards of some camps. The fifth one comes with level 10.
    int natureValues = level >= 10 ? 5 : level > 2 ? (level - 1) / 2 : 0;
    for (int i = 0; i < natureValues; ++i) {
        const NatureValue& add = city->natureValues[static_cast<size_t>(i)];
        for (int camp : add.natures) {
            if (isCamp(camp)) buff->natureValue[static_cast<size_t>(camp)] += add.value;
        }
    }

    for (int camp : city->types) {
        if (isCamp(camp)) buff->natureFlag[static_cast<size_t>(camp)] = city->types.size() == 2 ? 1 : 2;
    }
    return buff;
}

bool CGameData::ISOPenCityEnemyBuff() {
    return fightType == FightType::CityWar || fightType == FightType::Replay;
}

bool CGameData::ISOPenCityArmyBuff() {
    return fightType != FightType::Ladder && fightType != FightType::Arena;
}
