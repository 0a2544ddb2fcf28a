// The goods in the shop's list: diamonds for money, and card packs and bargains for diamonds.

#include "Parse/CGameData.h"
#include "UI/HelpUILayer/TIPLayer.h"
#include "UI/ScreenTools.h"
#include "UI/Store/StoreInterface.h"
#include "engine/base/Clock.h"
#include "engine/base/Format.h"
#include "engine/skeleton/Spine.h"
#include "engine/ui/Layouts.h"
#include "engine/ui/Text.h"

namespace {

Node* loadMovingCell(const char* file) {
    Node* cell = Layouts::load(file);
    playLayout(cell, file);
    return cell;
}

// Shows how many more times the player can buy the pack. If the pack has two limits, shows the daily one.
void showLimit(Node* cell, const SuperValuePackage& pack) {
    const bool isDaily = pack.dailyLimitCnt > 0;
    const int limit = isDaily ? pack.dailyLimitCnt : pack.foreverLimitCnt;
    const int left = isDaily ? pack.nowDailyLimitCnt : pack.nowForeverLimitCnt;
    setShown(cell, "Image_XG", limit > 0);
    if (limit <= 0) return;
    setText(cell, "Text_XG", textOf(isDaily ? "key611" : "key614"));  // "Daily limit" or "Limit"
    setText(cell, "Text_XG_0", format("%d/%d", left, limit));
}

void showDaysLeft(Node* cell, long days) {
    std::string number, words = translated("Last day");
    if (days == 1) words = translated("1 day left");
    if (days > 1) {
        number = std::to_string(days);
        words = textOf("key613");  // "days left"
    }
    setText(cell, "Text_XS_0", number);
    setText(cell, "Text_XS_0_0", words);
}

// Fills in the parts that the cells for card packs and bargains share.
void showOffer(Node* cell, const SuperValuePackage& pack) {
    setText(cell, "Text_XS", textOf("key610"));  // "Limited time"
    setText(cell, "Text_YJ", textOf("key612"));  // "Was"
    setText(cell, "Text_SL_1", pack.name);
    setText(cell, "Text_DB", std::to_string(pack.costDiamond));

    const bool isCheaper = pack.discountRate > 0;
    for (const char* part : {"Text_YJ", "Image_DGT", "Text_6"}) setShown(cell, part, isCheaper);
    if (isCheaper) {
        const double oldPrice = pack.costDiamond / pack.discountRate;  // 0.8 means "20 % off"
        setText(cell, "Text_6", std::to_string(static_cast<int>(oldPrice)));
    }

    constexpr long secondsPerDay = 24 * 60 * 60;
    const bool ends = !pack.endSaleTime.empty();
    setShown(cell, "Image_XS", ends);
    if (ends) showDaysLeft(cell, secondsUntil(timeFromText(pack.endSaleTime)) / secondsPerDay);
    showLimit(cell, pack);
}

// Shows the quantity of the first item that the player gets.
void showAmount(Node* cell, const std::vector<itemMap>& award) {
    setText(cell, "Text_SL", award.empty() ? "" : std::to_string(award.front().count));
}

// Moves the picture of a diamond to the left, so that the picture and the amount next to it are centred as a
// group.
void centreAmount(Node* cell) {
    constexpr float groupCentre = 215, margin = 26;
    Node* diamond = find(cell, "Image_ZS");
    const Node* amount = find(cell, "Text_SL");
    if (!diamond || !amount) return;
    const float groupWidth = diamond->getContentSize().width + amount->getContentSize().width;
    diamond->setPositionX(groupCentre - groupWidth / 2 - margin);
}

}  // namespace

Node* StoreInterface::createDiamondCell(const RechargeGoods& goods) {
    Node* cell = loadMovingCell("Mall_Middle.csb");
    setText(cell, "Text_SL_3", textOf("key609"));  // "Diamonds"
    const bool hasBonus = goods.firstChargeDiamond > 0;
    setShown(cell, "Image_CZ", hasBonus);
    // "First purchase: +%d"
    if (hasBonus) setText(cell, "Text_SL_1", format(textOf("key608"), goods.firstChargeDiamond));
    setPicture(cell, "Image_ZS_0", goods.icon);
    setText(cell, "Text_DB", format("¥ %d", goods.costCNY));
    showAmount(cell, goods.award);
    centreAmount(cell);  // after `showAmount`, because the width of the text matters
    return cell;
}

Node* StoreInterface::createPackCell(const CardPackage& pack) {
    Node* cell = loadMovingCell("Mall_Middle1.csb");
    showOffer(cell, pack);
    showAmount(cell, pack.award);
    setPicture(cell, "Image_ZS", pack.icon);
    // A tap on the picture shows what is in the pack.
    Node* picture = bindClick(cell, "Image_ZS", [this, words = pack.desc](Ref*) {
        CreateTIPLayer(words, nullptr, TIPLayer::Ok, nullptr);
    });
    Spine* glow = CREATE_CARD_SPINE(pack.iconAni, picture);
    if (glow) glow->playForever("animation");
    return cell;
}

Node* StoreInterface::createBargainCell(const SuperValuePackage& pack) {
    Node* cell = loadMovingCell("Mall_Middle2.csb");
    showOffer(cell, pack);
    setPicture(cell, "Image_LB", pack.icon);
    setText(cell, "Text_SL", pack.desc);
    return cell;
}
