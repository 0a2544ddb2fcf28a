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

enum { Gold, Diamonds, Souls };  // the order of `currencies`

}  // namespace

// `text` and `shown` are references, so that a change to a `Currency` changes the members of the screen.
std::array<UIBaseLayer::Currency, 3> UIBaseLayer::currencies() {
    const Master* player = CGameData::getInstance()->myMaster;
    return {{{.text = m_moneyText,
              .shown = m_shownMoney,
              .owned = player ? player->coin : 0,
              .risingFactor = 0.25},
             {.text = m_diamondText,
              .shown = m_shownDiamond,
              .owned = player ? player->diamond : 0,
              .risingFactor = 0.15},
             {.text = m_heroSoulText,
              .shown = m_shownHeroSoul,
              .owned = player ? player->heroSoul : 0,
              .risingFactor = 0.15}}};
}

// --- Choosing the texts

void UIBaseLayer::setMoneyText(Text* text) {
    bindCurrency(currencies()[Gold], text);
}

void UIBaseLayer::setDiamondText(Text* text) {
    bindCurrency(currencies()[Diamonds], text);
}

void UIBaseLayer::setHeroSoulText(Text* text) {
    bindCurrency(currencies()[Souls], text);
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

// Runs in every frame. When an amount has changed, its text starts to count up or down. The counting stops
// when all texts show the current amounts.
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

// Shows the next step of the counting. Until a text has reached the new amount, `shown` keeps the old one.
void UIBaseLayer::updateTextNum(float) {
    for (Currency& currency : currencies()) {
        if (!currency.isOutdated()) continue;
        const bool rises = currency.owned > currency.shown;
        const double difference = static_cast<double>(currency.owned) - currency.shown;
        const double step = difference * (rises ? currency.risingFactor : fallingFactor);
        long amount = static_cast<long>(currency.shown + step * m_tickCount);
        const bool isPastGoal = rises ? amount > currency.owned : amount < currency.owned;
        if (isPastGoal) {
            amount = currency.owned;
            currency.shown = currency.owned;
        }
        currency.text->setString(std::to_string(amount));
    }
    fitCounters();
    ++m_tickCount;
}
