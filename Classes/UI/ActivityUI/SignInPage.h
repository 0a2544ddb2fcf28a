#pragma once

#include <array>

#include "UI/UIBaseLayer.h"

// The page of the daily sign-in, with an award for each of seven days. The player can claim today's award
// once.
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
    std::array<WeakPtr<Node>, dayCount> shades;  // darken the days that are over
    bool isClaiming = false;
};
