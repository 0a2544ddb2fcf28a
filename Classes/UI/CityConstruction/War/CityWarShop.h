#pragma once

#include "UI/TokenShop.h"

// The shop of the city war. The player pays with tokens that they win in attacks on other players' cities.
class CityWarShop : public TokenShop {
public:
    static CityWarShop* create();

private:
    const Look& look() const override;
    std::vector<Goods> offers() const override;
    int tokens() const override;
    void buy(const Goods& goods) override;
};
