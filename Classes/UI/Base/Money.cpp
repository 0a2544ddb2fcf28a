// The part of `UIBaseLayer` that displays the player's gold, diamonds and hero souls. When an amount changes,
// its text counts up or down to the new amount.

#include <algorithm>

#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "UI/ScreenTools.h"
#include "UI/UIBaseLayer.h"
#include "engine/ui/Text.h"

namespace {

constexpr float secondsPerStep = 0.1f;
// When an amount gets smaller, each step of the counting subtracts this fraction of the difference.
constexpr double fallingFactor = 0.15;
constexpr float textWidth = 88;

enum { Gold, Diamonds, Souls, currencyCount };
constexpr struct {
    int Master::* owned;
    double risingFactor;  // the fraction of the difference that each step adds
} currencies[currencyCount] = {{&Master::coin, 0.25}, {&Master::diamond, 0.15}, {&Master::heroSoul, 0.15}};

int ownedAmount(int currency) {
    const Master* player = CGameData::getInstance()->myMaster;
    return player ? player->*currencies[currency].owned : 0;
}

}  // namespace

// --- Choosing the texts

void UIBaseLayer::setMoneyText(Text* text) {
    bindCounter(Gold, text);
}

void UIBaseLayer::setDiamondText(Text* text) {
    bindCounter(Diamonds, text);
}

void UIBaseLayer::setHeroSoulText(Text* text) {
    bindCounter(Souls, text);
}

void UIBaseLayer::bindCounter(int currency, Text* text) {
    const int amount = ownedAmount(currency);
    m_counters[currency] = {.text = text, .countsFrom = amount};
    if (!text) return;
    text->setString(std::to_string(amount));
    fitCounters();
}

// Gives all amounts the same size, so that the longest one fits.
void UIBaseLayer::fitCounters() {
    float scale = 1;
    for (const Counter& counter : m_counters) {
        fitText(counter.text, textWidth);
        if (counter.text) scale = std::min(scale, counter.text->getScaleX());
    }
    for (const Counter& counter : m_counters) {
        if (counter.text) counter.text->setScale(scale);
    }
}

// --- Counting

bool UIBaseLayer::mustCount(int currency) const {
    const Counter& counter = m_counters[currency];
    return counter.text && counter.countsFrom != ownedAmount(currency);
}

// Runs in every frame. When an amount has changed, its text starts to count up or down. The counting stops
// when all texts show the current amounts.
void UIBaseLayer::updateMDH(float) {
    const bool isOutdated = mustCount(Gold) || mustCount(Diamonds) || mustCount(Souls);
    if (isOutdated == m_isCounting) return;
    m_isCounting = isOutdated;
    m_tickCount = 0;
    if (m_isCounting) {
        schedule(&UIBaseLayer::updateTextNum, secondsPerStep);
    } else {
        unschedule(&UIBaseLayer::updateTextNum);
    }
}

// Shows the next step of the counting.
void UIBaseLayer::updateTextNum(float) {
    for (int currency = Gold; currency < currencyCount; ++currency) {
        if (!mustCount(currency)) continue;
        auto& [text, from] = m_counters[currency];
        const int goal = ownedAmount(currency);
        const bool rises = goal > from;
        const double difference = static_cast<double>(goal) - from;
        const double step = difference * (rises ? currencies[currency].risingFactor : fallingFactor);
        long amount = static_cast<long>(from + step * m_tickCount);
        const bool isPastGoal = rises ? amount > goal : amount < goal;
        if (isPastGoal) amount = from = goal;
        text->setString(std::to_string(amount));
    }
    fitCounters();
    ++m_tickCount;
}
