/*
 * Builds the picture of a card and brings it up to date with the card's values. `loadLayout`
 * replaces the widgets, and `chooseFrame` has to follow it, because it selects the frame and cost
 * widgets that fit the card's level. After that, `updateCardDataUI` can run whenever a value has
 * changed: it writes the numbers, updates the lock cover and the status effects, and rebuilds the
 * cost stone. A layout can lack some widgets, so test their pointers before you use them.
 */
#include <algorithm>
#include <string>

#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Effects/CardEffectcyManger.h"
#include "CoreFight/Skills/Trigger.h"
#include "Parse/CGameData.h"
#include "Tools/MultiLanguageTools.h"
#include "Tools/ParseEncryption.h"
#include "Tools/PathTools.h"
#include "engine/base/Log.h"
#include "engine/draw/ClippingNode.h"
#include "engine/draw/ColorLayer.h"
#include "engine/draw/Particle.h"
#include "engine/render/FrameCache.h"
#include "engine/skeleton/Spine.h"
#include "engine/ui/ImageView.h"
#include "engine/ui/Layouts.h"
#include "engine/ui/Text.h"

// Draws a card: its layout, its picture and its values.

namespace {

constexpr bool withBonus = true;  // for `getCurrentAttack` and the like
constexpr int lockCoverTag = 199;
constexpr int costClipTag = 122;
constexpr int hurtNumbersZ = 888;
constexpr Size battleSize{272, 172};
constexpr Size teamSize{412, 254};

void write(Text* text, int number) {
    if (text) text->setString(std::to_string(number));
}

// Draws a number smaller if it has more digits than fit next to its badge.
void writeToFit(Text& text, int number, float digitsThatFit) {
    write(&text, number);
    text.setScale(std::min(1.f, digitsThatFit / static_cast<float>(text.getString().size())));
}

void showIf(Node* node, bool shown) {
    if (node) node->setVisible(shown);
}

template <class T>
void removeNode(WeakPtr<T>& node) {
    // The caller's own pointer is cleared as well, so a second call does nothing.
    if (node) node->removeFromParent();
    node = nullptr;
}

}  // namespace

// The layout comes first, because `createTexture` and `updateCardDataUI` write into its widgets.
// The card is returned autoreleased, so the caller has to add it to a parent or retain it to keep
// it. If `init` fails, the result is null.
CardSprite* CardSprite::create(const std::string& id, bool ownSide) {
    auto* card = new CardSprite;
    if (!card->init()) {
        card->release();
        return nullptr;
    }
    card->cardID = id;
    card->initCSB(ownSide);
    card->createTexture(id);
    card->updateCardDataUI();
    card->createlogicback();
    card->reset();
    card->autorelease();
    return card;
}

// --- The layout

void CardSprite::loadLayout(const std::string& file) {
    // The old widgets go away together with `nodeGrid`. Nodes that hang on the card itself, such
    // as `hurtNumLayer`, survive a change of layout.
    removeNode(nodeGrid);
    ParseEncryption::getInstance()->ParseIMG("fightRES1");  // the sprite sheet of the battle

    Node* layout = Layouts::load(file);
    csbNode = layout;
    nodeGrid = Node::create();
    nodeGrid->setTintsChildren(true);
    addChild(nodeGrid);
    nodeGrid->addChild(layout);

    Widget* panel = find<Widget>(layout, "Panel_CARD");
    if (panel) panel->setTouchEnabled(false);
    panelCard = panel;
    imageYH = find<ImageView>(panel, "Image_YH");
    spHP = find(panel, "sp_HP");
    spATK = find(panel, "sp_ATK");
    // This is null if the node is not a sprite, and `createTexture` then leaves out the icon of
    // the attack type.
    attackTypeIcon = dynamic_cast<Sprite*>(spATK.get());
    spCOLOR = findIfAny<ImageView>(panel, "sp_COLOR");
    textATK = find<Text>(panel, "Text_ATK");
    textHJ = find<Text>(panel, "Text_HJ");
    textHP = find<Text>(panel, "Text_HP");

    // The layout of the team screen does not have these
    spFS = findIfAny(panel, "sp_FS");
    textFS = findIfAny<Text>(spFS, "Text_FS");
    spHJ = findIfAny(panel, "sp_HJ");
    txdNode = findIfAny(panel, "Node_TXD");
}

bool CardSprite::isMaxLevel() const {
    // A limit of 0 or less means that no card counts as being at the highest level. With a limit
    // of 10, levels 10 and above do.
    int highest = CGameData::getInstance()->maxCardLv;
    return highest > 0 && lv >= highest;
}

// At the highest level, a card has another frame and another cost stone.
void CardSprite::chooseFrame() {
    const bool isMax = isMaxLevel();
    Node *plainFrame = find(panelCard, "sp_BK"), *maxFrame = find(panelCard, "sp_MJBK");
    Node *plainStone = find(panelCard, "sp_YSBK"), *maxStone = find(panelCard, "sp_MJYSBK");
    showIf(plainFrame, !isMax);
    showIf(plainStone, !isMax);
    showIf(maxFrame, isMax);
    showIf(maxStone, isMax);

    // From here on, these members point into the version that is visible, so that the cost, the
    // quality and the lock cover are not drawn on the hidden one.
    frameNode = isMax ? maxFrame : plainFrame;
    colorBG = findIfAny<ImageView>(frameNode, "Image_COLORBG0");
    costNode = isMax ? find(maxStone, "sp_MCOST") : find(plainStone, "sp_COST");
    textCOST = isMax ? find<Text>(maxStone, "Text_MCOST") : find<Text>(plainStone, "Text_COST");
}

void CardSprite::initCSB(bool ownSide) {
    loadLayout(ownSide ? "BTC.csb" : "BTC2.csb");
    chooseFrame();
    createCostSP(false);
    removeNode(hurtNumLayer);
    hurtNumLayer = Layer::create();
    addChild(hurtNumLayer, hurtNumbersZ);
}

void CardSprite::changeCardCsb() {
    // The new layout has new widgets, so the picture, name, level, frame and stone are all set
    // again. The values are not: call `updateCardDataUI` afterwards to write them.
    loadLayout("BTC_jq.csb");  // the larger layout of the team screen
    setContentSize(teamSize);
    createTexture(picture + "_card");  // the card that the picture belongs to, which can be another one
    if (Text* words = find<Text>(panelCard, "lable_NAME")) words->setString(name);
    updateCardLv();
    showLevelCaption();
    chooseFrame();
    createCostSP(false);
}

void CardSprite::updateCardLv() {
    const bool isMax = isMaxLevel();
    Node *plainBadge = find(panelCard, "Image_DJH"), *maxBadge = find(panelCard, "Image_DJM");
    showIf(plainBadge, !isMax);
    showIf(maxBadge, isMax);
    write(isMax ? find<Text>(maxBadge, "Text_MJDJS") : find<Text>(plainBadge, "Text_WMJDJ"), lv);
}

void CardSprite::showLevelCaption() {
    if (Text* caption = find<Text>(panelCard, isMaxLevel() ? "Text_HJ_0_0_0" : "Text_HJ_0_0")) {
        caption->setString(MultiLanguageTools::getInstance()->ConvertByLanguage("key707"));
    }
}

void CardSprite::createTexture(const std::string& definitionId) {
    CardBase* definition = CGameData::getInstance()->getTargetIndexCardBase(definitionId);
    // An unknown id leaves the present pictures as they are.
    if (!definition) return;
    if (imageYH) imageYH->setPicture(definition->picture + "_card_icon.jpg");
    if (attackTypeIcon) {
        attackTypeIcon->setPicture("icon_gongji_" + std::to_string(definition->attack_type) + ".png");
    }
}

// --- Values

void CardSprite::updateCardDataUI() {
    auto showValue = [this](Text* text, int value, int kind) {
        if (!text) return;
        // Hit points have room for three digits at full size, and four are scaled to 3.5 / 4 =
        // 0.875. Attack and armour have room for two, and three are scaled to 2.5 / 3, about 0.83.
        writeToFit(*text, value, kind == HpNumber ? 3.5f : 2.5f);
        text->setTextColor(getNumColor(kind));
    };
    showValue(textATK, getCurrentAttack(withBonus), AttackNumber);
    showValue(textHJ, getCurrentArror(withBonus), ArmourNumber);
    showValue(textHP, getCurrentHp(withBonus), HpNumber);
    write(textFS, getCurrentMagic(withBonus));
    showIf(textFS, getCurrentMagic(withBonus) > 0);

    updateCardDataColor();
    // A dead card gets no new status effects.
    if (isLive) updateDebuff();

    const bool showsFill = costFill && costFill->isVisible();  // `createCostSP` creates a new one
    // This also sets `textCOST`, so it must come before the cost is written. With 3 of 5 energy,
    // the text shows 2.
    chooseFrame();
    write(textCOST, getNeedCost());
    // `chooseFrame` has made the cost stone visible again, so a card with full energy must hide it
    // anew, after that call.
    if (mp < f_maxmp) {
        removeMpFullTip();
    } else {
        addMpFullTip(1);
    }
    createCostSP(showsFill);
}

void CardSprite::updateCardDataColor() {
    if (!csbNode) return;
    Node* cover = csbNode->getChildByTag(lockCoverTag);
    const bool isDark = isLock && !staysLit;
    // The cover is found by its tag, so repeated calls neither stack covers nor remove one twice.
    // It belongs to the layout and disappears with it.
    if (isDark && !cover) {
        // Without a frame, the cover takes the size of the whole card and starts at the layout's
        // origin.
        const Rect card = frameNode ? frameNode->getBoundingBox() : Rect({}, getContentSize());
        auto* shade = ColorLayer::create(Color4B(0, 0, 0, 150), card.size.width, card.size.height);
        shade->setPosition(card.origin);
        csbNode->addChild(shade, 0, lockCoverTag);
    } else if (!isDark && cover) {
        cover->removeFromParent();
    }
}

Color3B CardSprite::getNumColor(int kind) {
    constexpr Color3B white(255, 255, 255), green(0, 255, 24), red(255, 80, 80);
    // Without a list for its levels or a level of at least 1, there is no usual value to compare
    // with. This also keeps the index below from going under 0.
    if (attack.empty() || defense.empty() || hp.empty() || lv <= 0) return white;

    auto colourOf = [this](int value, const std::vector<int>& valuesByLevel) {
        // Level 2 reads index 1. A level beyond the list uses the last entry: level 5 with three
        // entries reads index 2.
        const int usual = valuesByLevel[std::min(static_cast<size_t>(lv), valuesByLevel.size()) - 1];
        return value > usual ? green : value < usual ? red : white;
    };
    switch (kind) {
        case AttackNumber: return colourOf(getCurrentAttack(withBonus), attack);
        case ArmourNumber: return colourOf(getCurrentArror(withBonus), defense);
        default: return colourOf(getCurrentHp(withBonus), hp);
    }
}

namespace {

void showQuality(const CardSprite& card) {
    // Other qualities keep the pictures that the card already has.
    if (card.quality < -1 || card.quality > 6) return;
    // The qualities 5 and 6 have no pictures of their own.
    const int withPicture = card.quality == 5 ? 4 : card.quality == 6 ? 2 : card.quality;
    // Quality 5 therefore loads `icon_pinzhi4.png` and quality 6 `icon_pinzhi2.png`. Quality 0
    // gets pictures, too, but its background is hidden.
    const std::string number = std::to_string(withPicture);
    if (card.spCOLOR) card.spCOLOR->setPicture("icon_pinzhi" + number + ".png");
    if (!card.colorBG) return;
    card.colorBG->setPicture("pic_pinzhi" + number + ".png");
    card.colorBG->setVisible(card.quality != 0);
}

}  // namespace

// Draws the stone that shows the card's colours, and how much energy its skill still needs.
void CardSprite::createCostSP(bool showFill) {
    // Each early return here leaves the old stone in place and skips `showQuality` at the end as
    // well.
    if (type.empty() || !costNode) return;
    SpriteFrame* colour = FrameCache::getInstance()->frame("stonex_" + std::to_string(type[0]) + ".png");
    if (!colour) return;
    Sprite* stone = Sprite::createWithFrame(colour);
    Size size = stone->getContentSize();
    // The first colour fills the stone. A second one is laid over it as a half, and further
    // colours are not drawn.
    if (type.size() > 1) {
        Sprite* half = Sprite::create("stone_ban_" + std::to_string(type[1]) + ".png");
        half->setPosition(size.width / 2, size.height / 2);
        stone->addChild(half);
    }

    // The stone serves both as the stencil and as the picture inside it, so the dark cover shows
    // only within the outline of the stone. The threshold leaves out its almost transparent
    // pixels.
    ClippingNode* clip = ClippingNode::create(stone);
    clip->setAlphaThreshold(0.05f);
    clip->setContentSize(costNode->getContentSize());
    clip->setPosition(costNode->getContentSize().width / 2, costNode->getContentSize().height / 2);
    // The previous stone is removed with its cover, so that repeated updates do not pile up
    // stones.
    costNode->removeChildByTag(costClipTag);
    costNode->addChild(clip, 0, costClipTag);
    clip->addChild(stone, 1);

    // A dark cover on the stone. It moves up as the card gains energy.
    costFill = Sprite::create("transparent.png");
    // The casts keep the fraction, which an integer division would cut to 0. With 3 of 5 energy
    // and a stone 50 high, the cover moves up by 30. A card that needs no energy gets 0 instead of
    // a division by zero.
    float filled = f_maxmp > 0 ? static_cast<float>(mp) / static_cast<float>(f_maxmp) : 0;
    costFill->setPosition(0, size.height * filled);
    costFill->setVisible(showFill);
    clip->addChild(costFill, 2);

    showQuality(*this);
}

// --- Energy

void CardSprite::addMpFullTip(int) {
    // The parent is hidden, not just `costNode`, so that the whole stone disappears.
    // `removeMpFullTip` reverses these steps.
    if (costNode) showIf(costNode->getParent(), false);
    showIf(spFS, true);
    CardEffectcyManger::getInstance()->CreateSpecialEfficiency(EffectKind::Activation, this, nullptr,
                                                               nullptr);
}

void CardSprite::removeMpFullTip() {
    if (costNode) showIf(costNode->getParent(), true);
    showIf(spFS, false);
    CardEffectcyManger::getInstance()->RemoveSpecialEfficiency(EffectKind::Activation, this);
}

void CardSprite::CardEnergyAbsorption() {
    // While an earlier animation still exists, a new one is not started.
    if (absorbSpine || !costNode) return;
    PathTools* paths = PathTools::getInstance();
    absorbSpine = Spine::create(paths->convertRealPath("xishou.json", PathKind::SpineAnime),
                                paths->convertRealPath("xishou.atlas", PathKind::SpineAnime));
    if (!absorbSpine) return;
    Size size = costNode->getContentSize();
    absorbSpine->setAnchorPoint(Vec2(0.5f, 0.5f));
    absorbSpine->setPosition(size.width / 2 - 3, size.height / 2 + 40);
    costNode->addChild(absorbSpine, 100);
    absorbSpine->playOnce("xishou");
}

void CardSprite::getEmitterMpFull(int colour, Particle*& first, Particle*& second) {
    static constexpr const char* rings[] = {"red_xxx", "blue_gzx", "green_gzx", "yellow_gzx", "zi_gzx"};
    // For a colour outside 0 to 4, both pointers stay untouched, so callers should set them to
    // null first. The first emitter is the same for all colours.
    if (colour < 0 || colour > 4) return;
    first = Particle::create("Particle/mpfull_red_gzx.plist");
    second = Particle::create(std::string("Particle/mpfull_") + rings[colour] + ".plist");
}

// --- Animations on the card

void CardSprite::initDebuff() {
    // The icons stand in a row, 20 apart, from x = 70 to x = 170, and start hidden. A second call
    // would add six more and lose track of the first six.
    for (size_t i = 0; i < debuffIcons.size(); ++i) {
        debuffIcons[i] = Sprite::create("pic_debuff" + std::to_string(i) + ".png");
        debuffIcons[i]->setPosition(70 + 20 * static_cast<float>(i), 91);
        debuffIcons[i]->setVisible(false);
        addChild(debuffIcons[i], 100000);
    }
}

void CardSprite::CardAddEffectSpine(const std::string& effect, Spine* spine) {
    if (effect.empty()) log("%s function:%s line:%d", __FILE__, __func__, __LINE__);
    auto [entry, isNew] = effectSpineMap.try_emplace(effect, spine);
    // An animation that still exists keeps its entry. The new one takes over only if the old one
    // is gone.
    if (!isNew && !entry->second) entry->second = spine;
}

void CardSprite::CardRemoveEffectSpine(const std::string& effect) {
    auto entry = effectSpineMap.find(effect);
    if (entry == effectSpineMap.end()) return;
    WeakPtr<Spine> spine = entry->second;
    // `CardRemoveALLEffectSpine` passes the key of this very entry, so `effect` must not be used
    // after this line. The copied pointer keeps the animation within reach.
    effectSpineMap.erase(entry);
    removeNode(spine);
}

void CardSprite::CardRemoveALLEffectSpine() {
    while (!effectSpineMap.empty()) CardRemoveEffectSpine(effectSpineMap.begin()->first);
    removeNode(silenceStone);
    removeNode(absorbSpine);
    removeNode(fireSpine);
    removeNode(iceSpine);
}

// --- Measures

void CardSprite::createlogicback() {
    setContentSize(battleSize);
}

Rect CardSprite::getBoundingBox() const {
    // A card at (300, 200) with the size 272 x 172 gets a rectangle that starts at (164, 114).
    Size size = getContentSize();
    return {getPosition() - Vec2(size.width / 2, size.height / 2), size};
}

Rect CardSprite::getPicRect() {
    // Unlike in `getBoundingBox`, the position is the corner of this rectangle, not its centre.
    return {getPosition(), getContentSize()};
}

Vec2 CardSprite::getCCentreP() {
    return getPosition();
}

void CardSprite::setColor(Color3B color) {
    Sprite::setColor(color);
    for (Node* child : getChildren()) child->setColor(color);
}
