// The large picture of a card. A `CardFace` collects the values that the picture shows, and fills in a layout
// with them.

#include "UI/CardFace.h"

#include <algorithm>

#include "CoreFight/Cards/CardSprite.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/draw/Label.h"
#include "engine/draw/Sprite.h"
#include "engine/ui/Text.h"

namespace {

constexpr float nameWidth = 160, nameFontSize = 26, smallNameFontSize = 21;
constexpr int costZ = 5;  // above the energy stone

// Gives the value for level 1, which is at the front of the list, or 0 if the list is empty.
int first(const std::vector<int>& values) {
    return values.empty() ? 0 : values.front();
}

void showNumber(Node* panel, const char* widget, int number) {
    setText(panel, widget, std::to_string(number));
}

// Measures the name at the normal size. A name wider than 160 gets font size 21, and a shorter one
// keeps the size that the layout has set.
void showName(Node* panel, const std::string& name) {
    auto* text = find<Text>(panel, "lable_NAME");
    if (!text) return;
    text->setString(name);
    if (Label::measure(name, Label::defaultFont, nameFontSize).width > nameWidth) {
        text->setFontSize(smallNameFontSize);
    }
}

}  // namespace

// Qualities 5 and 6 need their own cases, because clamping alone would turn 6 into 4 instead of 2.
// Other values outside the range go to the nearest end: -1 becomes 0, and 7 becomes 4.
int shownQuality(int quality) {
    switch (quality) {
        case 5: return 4;  // enemies
        case 6: return 2;  // common enemies
        default: return std::clamp(quality, 0, 4);
    }
}

// Uses at most two colours and ignores further ones. For example, {2, 5} gives "stonex_2.png" with
// "stone_ban_5.png" on top.
Node* costStone(const std::vector<int>& colours) {
    if (colours.empty()) return nullptr;
    Sprite* stone = Sprite::create(format("stonex_%d.png", colours[0]));
    const Size size = stone->getContentSize();
    const Vec2 middle{size.width / 2, size.height / 2};
    stone->setPosition(middle);  // so that its lower left corner is at the parent's origin
    if (colours.size() > 1) {
        Sprite* half = Sprite::create(format("stone_ban_%d.png", colours[1]));
        // A child's position counts from its parent's lower left corner, so the same point centres
        // the half on the stone.
        half->setPosition(middle);
        stone->addChild(half);
    }
    return stone;
}

CardFace CardFace::of(const std::string& cardId) {
    auto* game = CGameData::getInstance();
    const auto& ownCards = game->myMaster->cards;
    const auto own = std::ranges::find(ownCards, cardId, &CardSprite::id);
    // The comparison with `end()` must come first, because `*own` is not valid if the player does
    // not have the card.
    const bool isAboveFirstLevel = own != ownCards.end() && (*own)->lv > 1;
    if (!isAboveFirstLevel) return ofFirstLevel(game->getTargetIndexCardBase(cardId));
    CardFace face = ofOwned(*own);
    face.num = 1;  // the copy that the player wins or can buy, not those that they own
    return face;
}

// `lv` and `num` keep their default of 1. Without a definition, the face stays empty and `card` is
// null.
CardFace CardFace::ofFirstLevel(const CardBase* definition) {
    if (!definition) return {};
    return {.card = definition,
            .attack = first(definition->attack),
            .armour = first(definition->defense),
            .hp = first(definition->hp),
            .quality = shownQuality(definition->quality)};
}

// The card must not be null. The face copies the values but keeps only a pointer to the card, so
// the card must still exist when `show` runs. After a change to the card, a new face is needed to
// show the new values.
CardFace CardFace::ofOwned(CardSprite* card) {
    constexpr bool withBonus = true;
    return {.card = card,
            .attack = card->getCurrentAttack(withBonus),
            .armour = card->getCurrentArror(withBonus),
            .hp = card->getCurrentHp(withBonus),
            .lv = card->lv,
            .num = card->num,
            .quality = shownQuality(card->quality)};
}

void CardFace::showValues(Node* panel) const {
    showNumber(panel, "Text_LV", lv);
    showNumber(panel, "sp_NUM", num);
    showNumber(panel, "Text_ATK", attack);
    showNumber(panel, "Text_HJ", armour);
    showNumber(panel, "Text_HP", hp);
}

void CardFace::hideCopies(Node* panel) {
    for (const char* part : {"sp_NUM", "sp_NUM0", "Image_NUMBG"}) hide(panel, part);
}

void CardFace::show(Node* panel) const {
    setText(panel, "Text_LV1", textOf("key706"));  // "Lv."
    showValues(panel);
    setPicture(panel, "Image_COLOR", format("icon_pinzhi%d.png", quality));
    // Quality 0 has an icon but no frame, so the frame is hidden and its picture is not set.
    const bool hasFrame = quality != 0;
    setShown(panel, "Image_COLORBG0", hasFrame);
    if (hasFrame) setPicture(panel, "Image_COLORBG0", format("pic_pinzhi%d.png", quality));
    // An empty face ends here, with level 1, one copy and zeros for the other values. What follows
    // reads from the card.
    if (!card) return;

    if (Node* cost = setText(panel, "Text_YST", std::to_string(card->f_maxmp))) {
        cost->setLocalZOrder(costZ);
    }
    Node* place = find(panel, "Image_YST");
    Node* stone = costStone(card->type);
    if (place && stone) place->addChild(stone);
    setPicture(panel, "sp_ATK", format("icon_gongji_%d.png", card->attack_type));
    setPicture(panel, "Image_YH", card->picture + "_card_big.jpg");
    showName(panel, card->name);
    constexpr int noRace = -1;
    if (card->race != noRace) {
        setText(panel, "Text_ZZMC",
                CGameData::getInstance()->getLanguageFromConfig("race_name", card->race, ""));
    }
}
