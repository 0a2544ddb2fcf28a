// The second tab of a card's pop-up: levelling up the card for hero souls and spare copies. The tab shows the
// card's values now and at the next level, and the price.

#include <algorithm>
#include <cstdlib>
#include <iterator>
#include <optional>
#include <utility>

#include "CoreFight/Cards/CardSprite.h"
#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "Tools/PathTools.h"
#include "UI/Collection/Cardmoreinfolayer.h"
#include "UI/HelpUILayer/TIPLayer.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/scene/Actions.h"
#include "engine/skeleton/Spine.h"

namespace {

constexpr Vec2 onCard{245, 450}, firstRowPlace{815, 570};
constexpr float rowHeight = 39;
constexpr float distanceToMiddle = 195;  // at the highest level, the values move to the middle of the tab
constexpr Color3B enoughColour{0, 255, 0}, tooFewColour{255, 0, 0};
constexpr float effectSeconds = 1;  // the new values appear after the effect

// One of the card's values, and its widgets: an icon, a caption, the value now, an arrow, and the value at
// the next level.
struct ValueRow {
    const char *icon, *caption, *captionKey, *now, *arrow, *next;
    std::vector<int> CardBase::* valuesByLevel;
};
constexpr ValueRow rows[] = {
    {.icon = "Image_SM",
     .caption = "Text_SM",
     .captionKey = "key796",  // "Life"
     .now = "Text_SMQ",
     .arrow = "Image_JT0",
     .next = "Text_SMH",
     .valuesByLevel = &CardBase::hp},
    {.icon = "Image_GJ",
     .caption = "Text_GJ",
     .captionKey = "key797",  // "Attack"
     .now = "Text_GJQ",
     .arrow = "Image_JT1",
     .next = "Text_GJH",
     .valuesByLevel = &CardBase::attack},
    {.icon = "Image_HJ",
     .caption = "Text_HJ",
     .captionKey = "key798",  // "Armour"
     .now = "Text_HJQ",
     .arrow = "Image_JT2",
     .next = "Text_HJH",
     .valuesByLevel = &CardBase::defense},
    {.icon = "Image_FL",
     .caption = "Text_FL",
     .captionKey = "key799",  // "Magic"
     .now = "Text_FLQ",
     .arrow = "Image_JT3",
     .next = "Text_FLH",
     .valuesByLevel = &CardBase::maxmp},
};

// The widgets of the price in copies. They are hidden if the next level costs no copies.
constexpr const char* copyPriceParts[] = {"Image_2_0", "Image_KP", "Text_HUN1", "Text_HUN1_0"};
// The other widgets that are hidden at the highest level.
constexpr const char* nextLevelParts[] = {
    "Image_SJQ", "fnt_SJQ", "Image_SJGC", "Image_SJH", "fnt_SJH",      // the level now and the next one
    "Text_GJFS", "Image_2", "Image_HUN",  "Text_HUN0", "Text_HUN0_0",  // the price in souls
    "Image_8",   "btn_SJ"};

int valueAt(const std::vector<int>& values, int level) {
    if (values.empty()) return 0;
    return values[std::clamp(level - 1, 0, static_cast<int>(values.size()) - 1)];
}

struct Price {
    int souls = 0, copies = 0;
};

// Returns the price of the card's next level. Empty if the tables contain none, as for the highest level.
std::optional<Price> nextLevelPrice(const CardSprite* card) {
    if (!card) return {};
    const auto& tables = CGameData::getInstance()->cardUpCosts;
    const int table = std::atoi(card->lvup_consume_id.c_str()) - 1;  // these ids count from 1
    if (table < 0 || table >= std::ssize(tables)) return {};
    const auto& [soulsByLevel, copiesByLevel] = tables[table];
    const int levelUp = card->lv - 1;  // the first one is from level 1 to 2
    if (levelUp < 0 || levelUp >= std::min(std::ssize(soulsByLevel), std::ssize(copiesByLevel))) return {};
    const Price price{.souls = soulsByLevel[levelUp], .copies = copiesByLevel[levelUp]};
    if (price.souls < 0 || price.copies < 0) return {};
    return price;
}

int ownedSouls() {
    return CGameData::getInstance()->myMaster->heroSoul;
}

// A level-up cannot use up the player's last copy of the card.
int copiesToSpend(const CardSprite* card) {
    return card->num - 1;
}

// Returns the key of the text that says what the player lacks, or null if they can pay the price.
const char* reasonAgainst(const Price& price, const CardSprite* card) {
    if (ownedSouls() < price.souls) return "key550";          // "You need more hero souls."
    if (copiesToSpend(card) < price.copies) return "key551";  // "You need more spare copies. ..."
    return nullptr;
}

}  // namespace

bool Cardmoreinfolayer::isMaxLevel() const {
    return card && card->lv >= CGameData::getInstance()->maxCardLv;
}

// Creates the tab. `setLevelUp` then fills it in.
Node* Cardmoreinfolayer::levelUpCard() {
    Node* layer = Node::create();
    Node* layout = addLayout(layer, "shengjihou.csb");
    layout->setPosition(layout->getPosition() + Vec2(0, 30));
    auto* paths = PathTools::getInstance();
    setPicture(layout, "Image_SJQ", paths->convertRealPath("pic_lv02.png", PathKind::LocalImage));
    setPicture(layout, "Image_SJH", paths->convertRealPath("pic_lv01.png", PathKind::LocalImage));
    for (const ValueRow& row : rows) setText(layout, row.caption, textOf(row.captionKey));
    setText(layout, "Text_JJJS", textOf("key794"));  // "Next level"
    setText(layout, "Text_GJFS", textOf("key795"));  // "Cost / yours": the price, and what the player has
    setText(layout, "Text_MJLA", textOf("key800"));  // "This card has reached its full strength."
    setText(layout, "Text_QD", textOf("key801"));    // "Level up"
    hide(layout, "Text_MJLA");
    // The button stays enabled while it is paused, so that quick taps work again as soon as the pause ends.
    bindQuietClick(layout, "btn_SJ", [this](Ref*) { judgeLevelUp(); });
    if (card) {
        itemMap unit;
        unit.name = card->id;
        setPicture(layout, "Image_KP", CGameData::getInstance()->getImageFromName(unit).name);
    }
    return layer;
}

// --- Before the level-up

void Cardmoreinfolayer::judgeLevelUp() {
    if (trade != Trade::Ready) return;
    playClick();
    removeAllEffect();
    const auto price = nextLevelPrice(card);
    if (!price) return;
    if (const char* reason = reasonAgainst(*price, card)) return CreateTIPLayer(textOf(reason));
    const bool takesFromTeam = card->num - price->copies < copiesInUse();
    if (!takesFromTeam) return cardlevelupCallBack(nullptr);
    // "This uses copies that are in one of your teams. Level up anyway?"
    CreateTIPLayer(textOf("key552"), {this, &Cardmoreinfolayer::cardlevelupCallBack}, TIPLayer::CancelAndOk);
}

// Asks the server to level up the card.
void Cardmoreinfolayer::cardlevelupCallBack(Ref*) {
    // The player may have lost souls or copies while they read the question.
    const auto price = nextLevelPrice(card);
    if (!price || reasonAgainst(*price, card)) return;
    trade = Trade::LevelUpSent;  // until `setLevelUp` shows the result, or until `refused`
    constexpr int levels = 1;
    RequestData::getInstance()->send_carflevelup(card->id, levels);
}

// --- The values and the price

// Updates the tab. Runs when the player opens it, and after each reply that has changed the card. After a
// level-up, the effects come first.
void Cardmoreinfolayer::setLevelUp() {
    removeAllEffect();
    if (!card || !panel) return;
    const bool hasRisen = trade == Trade::LevelUpSent;  // its reply has arrived
    if (!hasRisen) return showLevel(hasRisen);
    showResultFor(effectSeconds + readingSeconds);
    playSound("common_card_lvup.mp3");
    levelUpEffect();
    panel->runAction(sequence(wait(effectSeconds), call([this, hasRisen] { showLevel(hasRisen); })));
}

void Cardmoreinfolayer::showLevel(bool hasRisen) {
    setCardInfo();
    if (isMaxLevel()) {
        showHighestLevel();
    } else {
        showLevelCost();
    }
    showLevelValues(hasRisen);
}

void Cardmoreinfolayer::showLevelCost() {
    const auto price = nextLevelPrice(card);
    const auto [souls, copies] = price.value_or(Price{});
    for (const char* part : {"Text_HUN0", "Text_HUN0_0", "btn_SJ"}) setShown(panel, part, price.has_value());
    for (const char* part : copyPriceParts) setShown(panel, part, copies > 0);
    auto showCost = [this](const char* costText, const char* ownedText, int cost, int owned) {
        if (Node* text = setText(panel, costText, std::to_string(cost))) {
            text->setColor(owned < cost ? tooFewColour : enoughColour);
        }
        setText(panel, ownedText, format("/%d", owned));
    };
    showCost("Text_HUN0", "Text_HUN0_0", souls, ownedSouls());
    showCost("Text_HUN1", "Text_HUN1_0", copies, copiesToSpend(card));
    setText(panel, "fnt_SJQ", std::to_string(card->lv));
    setText(panel, "fnt_SJH", std::to_string(card->lv + 1));
}

void Cardmoreinfolayer::showHighestLevel() {
    showGoldenFace();
    for (const char* part : nextLevelParts) hide(panel, part);
    for (const char* part : copyPriceParts) hide(panel, part);
    setShown(panel, "Text_MJLA", true);
    Node* levelPlace = find(panel.get(), "ProjectNode_1");
    const bool isLevelShown = levelPlace && !levelPlace->getChildren().empty();
    if (!levelPlace || isLevelShown) return;  // the values must move to the middle only once
    for (const ValueRow& row : rows) {
        for (const char* part : {row.icon, row.caption, row.now}) {
            if (Node* node = find(panel.get(), part))
                node->setPositionX(node->getPositionX() + distanceToMiddle);
        }
    }
    Node* level = addLayout(levelPlace, "manjiLV.csb", 100);
    setText(level, "fnt_SJH", std::to_string(CGameData::getInstance()->maxCardLv));
}

// Shows each value now and at the next level. If the card has just risen by a level, marks the values that
// have increased.
void Cardmoreinfolayer::showLevelValues(bool hasRisen) {
    const int before = card->lv - 1, next = isMaxLevel() ? card->lv : card->lv + 1;
    for (int i = 0; i < static_cast<int>(std::size(rows)); ++i) {
        const ValueRow& row = rows[i];
        const std::vector<int>& values = card.get()->*row.valuesByLevel;
        const int value = valueAt(values, card->lv), nextValue = valueAt(values, next);
        if (hasRisen && value > valueAt(values, before)) levelUpEffectOfAdd(i);
        setText(panel, row.now, std::to_string(value));
        setText(panel, row.next, std::to_string(nextValue));
        setShown(panel, row.arrow, nextValue > value);
        setShown(panel, row.next, nextValue > value);
    }
}

// --- Effects

void Cardmoreinfolayer::levelUpEffect() {
    if (isMaxLevel()) playEffect("interface_cardupgrade01_0", onCard);
    playEffect("interface_cardupgrade02_1", onCard);
    playEffect("interface_cardupgrade04_1", onCard);
    playEffect(isMaxLevel() ? "interface_cardupgrade06_1" : "interface_cardupgrade05_1", onCard);
}

// Marks a value that has increased: its icon grows and shrinks, a light passes over the row, and the value of
// the next level fades in.
void Cardmoreinfolayer::levelUpEffectOfAdd(int rowIndex) {
    const ValueRow& row = rows[rowIndex];
    Node *arrow = find(panel.get(), row.arrow), *next = find(panel.get(), row.next);
    for (auto [node, delay] : {std::pair(arrow, 0.f), std::pair(next, 0.1f)}) {
        if (!node) continue;
        node->setOpacity(0);
        node->runAction(sequence(wait(delay), fadeIn(0.2f)));
    }
    const Vec2 place = firstRowPlace - Vec2(0, rowHeight * static_cast<float>(rowIndex));
    if (Spine* light = playEffect("interface_cardupgrade08_1", place)) {
        light->runAction(sequence(wait(0.8f), hide()));
    }
    if (Node* icon = find(panel.get(), row.icon)) {
        icon->runAction(sequence(scaleTo(0.15f, 0.75f), scaleTo(0.15f, 0.5f)));
    }
}
