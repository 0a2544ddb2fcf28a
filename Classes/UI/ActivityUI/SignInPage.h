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

private:
    // Days are numbered from 1, but the numbers in widget names start at 0.
    void addDay(int day);
    void showDays(Ref* = nullptr);  // also runs when a new day begins
    void showAwards();
    void getSignDaily(Ref*);  // the player has received today's award
    void showTime(float);

    WeakPtr<Node> layout;
    std::array<WeakPtr<Node>, dayCount> shades;  // darken the days that are over
};
