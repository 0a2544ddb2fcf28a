// The pop-up for a chest that is not ready yet. Its form says what the player can do: start the chest's
// countdown (`Start`), pay to open it during the countdown (`Counting`), or pay because another chest is
// already counting down (`OnlyOpen`). The price is in diamonds.
//
// Both buttons send a request. When the reply arrives, the pop-up closes (`leave`), and `ChestLadderLayer`
// shows the result.
#include "UI/Chests/ChestDeblockLayer.h"

#include <initializer_list>
#include <utility>

#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "Platform/DataAnalysis.h"
#include "UI/Chests/ChestRules.h"
#include "engine/base/Format.h"
#include "engine/base/NotificationCenter.h"
#include "engine/draw/ColorLayer.h"

namespace {

constexpr CountdownKeys timeLeft{
    .days = nullptr, .hours = "key585", .minutes = "key584", .seconds = "key586"};  // shows days as hours

using Parts = std::initializer_list<const char*>;
constexpr Parts startButton = {"btn_KSJS", "Text_KSJS", "Image_KSJSSJ", "Text_KSJSSJ"};
constexpr Parts openButton = {"btn_LJDK", "Text_LJDK", "Image_ZUAN0", "Text_ZUAN0"};
constexpr Parts countdown = {"Image_SJZ", "Image_SJBG", "Text_SJWB"};
constexpr Parts gold = {"Image_JB", "Text_JB", "Text_JBS"};
constexpr const char *cardImage = "Image_KA", *cardCaption = "Text_KP", *cardCount = "Text_KPS",
                     *cardName = "Text_KP0";

void showParts(Node* layout, Parts parts, bool isShown) {
    for (const char* part : parts) setShown(layout, part, isShown);
}

// Returns the length of a countdown that has not started, such as "3h 0m".
std::string lengthInWords(long seconds) {
    const Countdown length = splitCountdown(seconds);
    const int hours = length.hours + length.days * 24;
    if (hours > 0) return format(translated("%d小时%d分钟"), hours, length.minutes);  // "%dh %dm"
    if (length.minutes > 0) return format(translated("%d分钟%d秒"), length.minutes, length.seconds);
    return format(translated("%d秒"), length.seconds);  // "%ds"
}

}  // namespace

ChestDeblockLayer* ChestDeblockLayer::create(int form, int index, const ChestData& chest) {
    return make<ChestDeblockLayer>(form, index, chest);
}

bool ChestDeblockLayer::init(int chosenForm, int chestIndex, const ChestData& chestData) {
    if (!Layer::init()) return false;
    form = chosenForm;
    index = chestIndex;
    chest = chestData;
    swallowTouches(this);
    createPanel();
    showForm();
    initUIData();
    updateSelf();
    schedule(&ChestDeblockLayer::updateSelf, 1);

    auto* center = NotificationCenter::getInstance();
    center->addObserver(this, &ChestDeblockLayer::leave, "cmd_starttimebox");
    center->addObserver(this, &ChestDeblockLayer::leave, "cmd_opentimebox");
    return true;
}

void ChestDeblockLayer::createPanel() {
    addChild(ColorLayer::create({0, 0, 0, 204}));
    constexpr bool hasEmbers = false;
    layout = bgActNodeCreate("TianTiBaoXTips.csb", hasEmbers);
    layout->setAnchorPoint({0.5f, 0.5f});
    layout->setPosition(667, 375);
    addChild(layout, 1);
    constexpr std::pair<const char*, const char*> captions[] = {{"Text_DDJS", "key581"},  // "One chest ..."
                                                                {"Text_KSJS", "key582"},  // "Start unlocking"
                                                                {"Text_LJDK", "key583"},  // "Open now"
                                                                {"Text_JB", "key579"},    // "Gold"
                                                                {"Text_KP", "key580"}};   // "Cards and more"
    for (const auto& [text, key] : captions) setText(layout, text, textOf(key));
    setText(layout, "Text_1", chest.awardName);
    if (const std::string picture = chestPicture(chest.quality); !picture.empty())
        setPicture(layout, "Image_LB", picture);
    bindQuietClick(layout, "btn_FH", [this](Ref*) { close(); });
    bindQuietClick(layout, "btn_LJDK", [this](Ref*) { openNow(); });
    bindQuietClick(layout, "btn_KSJS", [this](Ref*) {
        if (!isClosing) RequestData::getInstance()->send_startTimeBox(index);
    });
}

// Returns the remaining time, or the whole length of a countdown that has not started.
long ChestDeblockLayer::secondsLeft() const {
    return chest.status == ChestStatus::Waiting ? chest.waitTime : secondsUntil(chest.canGetTime);
}

void ChestDeblockLayer::showForm() {
    showParts(layout, startButton, form == Start);
    showParts(layout, openButton, form != Start);
    showParts(layout, countdown, form == Counting);
    setShown(layout, "Text_DDJS", form == OnlyOpen);  // explains that only one chest can count down
    if (form == Start) setText(layout, "Text_KSJSSJ", lengthInWords(chest.waitTime));
}

// Shows the contents: gold, and one kind of card or item.
void ChestDeblockLayer::initUIData() {
    hide(layout, "Text_KPS0");  // unused
    showParts(layout, gold, false);
    showParts(layout, {cardImage, cardCaption, cardCount, cardName}, false);
    for (const itemMap& item : chest.award) {
        if (item.kind == "coin") showGold(item.count);
        if (item.kind == "item" || item.kind == "card") showCards(item);
    }
}

// The pop-up only shows roughly how much gold there is.
void ChestDeblockLayer::showGold(int amount) {
    showParts(layout, gold, true);
    const int least = static_cast<int>(static_cast<float>(amount) * 0.8f);
    const int most = static_cast<int>(static_cast<float>(amount) * 1.2f);
    setText(layout, "Text_JBS", format("%d~%d", least, most));
}

// Shows the name of the card in the form `OnlyOpen`, and the number of cards in the others.
void ChestDeblockLayer::showCards(const itemMap& item) {
    const bool showsName = form == OnlyOpen;
    setShown(layout, cardImage, true);
    showParts(layout, {cardCaption, cardCount}, !showsName);
    setShown(layout, cardName, showsName);
    setText(layout, cardCount, format("x%d", item.count));
    setText(layout, cardName, CGameData::getInstance()->getNameFromItemMap(item));
}

// Updates the price and the countdown once a second. When the countdown has ended, opening is free.
void ChestDeblockLayer::updateSelf(float) {
    setText(layout, "Text_ZUAN0", std::to_string(priceOfOpening(secondsLeft())));
    if (form == Counting) setText(layout, "Text_SJWB", countdownWords(secondsLeft(), timeLeft));
}

void ChestDeblockLayer::openNow() {
    if (isClosing) return;
    const int price = priceOfOpening(secondsLeft());
    if (CGameData::getInstance()->myMaster->diamond < price)
        return CreateTIPLayer(textOf("key587"));  // "You need more diamonds."
    if (price > 0) DataAnalysis::getInstance()->ConsumeItem("diamond", 1, price);
    RequestData::getInstance()->send_openTimeBox(index);
}

// Runs when the server has opened this chest or started its countdown.
void ChestDeblockLayer::leave(Ref*) {
    close();
}

void ChestDeblockLayer::close() {
    if (isClosing) return;
    isClosing = true;
    closeBox(layout, [this] { removeFromParent(); });
}
