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
constexpr double fallingFactor = 0.15;  // like `Currency::risingFactor`, for an amount that gets smaller
constexpr float textWidth = 88;

}  // namespace

std::array<UIBaseLayer::Currency, 3> UIBaseLayer::currencies() {
    const Master* player = CGameData::getInstance()->myMaster;
    return {{{m_moneyText, m_shownMoney, player ? player->coin : 0, 0.25},
             {m_diamondText, m_shownDiamond, player ? player->diamond : 0, 0.15},
             {m_heroSoulText, m_shownHeroSoul, player ? player->heroSoul : 0, 0.15}}};
}

// --- Choosing the texts

void UIBaseLayer::setMoneyText(Text* text) {
    bindCurrency(currencies()[0], text);
}

void UIBaseLayer::setDiamondText(Text* text) {
    bindCurrency(currencies()[1], text);
}

void UIBaseLayer::setHeroSoulText(Text* text) {
    bindCurrency(currencies()[2], text);
}

void UIBaseLayer::bindCurrency(Currency currency, Text* text) {
    currency.text = text;
    if (!text) return;
    text->setString(std::to_string(currency.owned));
    currency.shown = currency.owned;
    fitCounters();
}

// Gives all amounts the same size, so that the longest one fits.
void UIBaseLayer::fitCounters() {
    float scale = 1;
    for (const Currency& currency : currencies()) {
        fitText(currency.text.get(), textWidth);
        if (currency.text) scale = std::min(scale, currency.text->getScaleX());
    }
    for (const Currency& currency : currencies())
        if (currency.text) currency.text->setScale(scale);
}

// --- Counting

// Runs in every frame: starts counting when an amount has changed, and stops when all texts are up to date.
void UIBaseLayer::updateMDH(float) {
    const bool mustCount = std::ranges::any_of(currencies(), &Currency::isOutdated);
    if (mustCount == m_isCounting) return;
    m_isCounting = mustCount;
    m_tickCount = 0;
    if (mustCount)
        schedule(&UIBaseLayer::updateTextNum, secondsPerStep);
    else
        unschedule(&UIBaseLayer::updateTextNum);
}

// Shows the next step. `shown` remains the amount from before the change until the text has reached the new
// one.
void UIBaseLayer::updateTextNum(float) {
    for (Currency& currency : currencies()) {
        if (!currency.isOutdated()) continue;
        const bool rises = currency.owned > currency.shown;
        const double difference = static_cast<double>(currency.owned) - currency.shown;
        const double step = difference * (rises ? currency.risingFactor : fallingFactor);
        long amount = static_cast<long>(currency.shown + step * m_tickCount);
        const bool isPastGoal = rises ? amount > currency.owned : amount < currency.owned;
        if (isPastGoal) amount = currency.shown = currency.owned;
        currency.text->setString(std::to_string(amount));
    }
    fitCounters();
    ++m_tickCount;
}
