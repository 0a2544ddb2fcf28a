#pragma once

#include "UI/TokenShop.h"

// The shop of the city war. It takes what victories over other players' cities bring.
class CityWarShop : public TokenShop {
public:
    static CityWarShop* create();

private:
    const Look& look() const override;
    std::vector<Goods> offers() const override;
    int tokens() const override;
    void buy(const Goods& goods) override;
};
