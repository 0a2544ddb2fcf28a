#pragma once

#include <array>

#include "UI/UIBaseLayer.h"

// Seven days, each with an award for whoever comes back. Today's can be claimed once.
class SignInPage : public UIBaseLayer {
public:
    static constexpr int dayCount = 7;

    static SignInPage* create(Vec2 place);
    using Layer::init;
    bool init(Vec2 place);
    void showDays();

private:
    void addDay(int slot);
    void showAwards();
    void claim();
    void getSignDaily(Ref*);
    void mayClaimAgain(Ref*);
    void showTime(float);

    WeakPtr<Node> layout;
    std::array<WeakPtr<Node>, dayCount> shades;  // over the days that are past
    bool isClaiming = false;
};
