#pragma once

#include "UI/TokenShop.h"

// The market of a conquered city, where the player pays with the city's own tokens.
class CityReputationShop : public TokenShop {
public:
    static CityReputationShop* create();
    bool init() override;

private:
    const Look& look() const override;
    std::vector<Goods> offers() const override;
    int tokens() const override;
    void buy(const Goods& goods) override;

    RefPtr<CurentCityData> city;
};
