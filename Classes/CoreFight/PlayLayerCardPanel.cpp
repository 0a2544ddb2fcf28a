#include <algorithm>
#include <array>
#include <cstdlib>
#include <optional>

#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Novice.h"
#include "CoreFight/PlayLayer.h"
#include "CoreFight/Skills/SkillData.h"
#include "CoreFight/Skills/SkillLogics.h"
#include "CoreFight/Skills/Trigger.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "Tools/ParseEncryption.h"
#include "Tools/StringTools.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/draw/Sprite.h"
#include "engine/skeleton/Spine.h"
#include "engine/ui/Button.h"
#include "engine/ui/ImageView.h"
#include "engine/ui/RichText.h"
#include "engine/ui/Text.h"

// The panel that opens when the player taps a card. Its first page shows the card and its values, the second
// one its magic and its skills. The battle continues behind the panel.

namespace {

constexpr int mainSkill = 0;  // the tab of the skill that the card can cast; the others work by themselves

void setNumber(Node* root, const char* name, int number) {
    setText(root, name, std::to_string(number));
}

// The values on the panel. They include the id, because a card that transforms can keep its other values.
std::array<int, 5> shownValuesOf(CardSprite* card) {
    return {std::atoi(card->id.c_str()), card->getCurrentAttack(true), card->getCurrentArror(true),
            card->getCurrentHp(true), card->getCurrentMagic(true)};
}

// --- The page with the card

// Qualities 5 and 6 use the pictures of other qualities.
int pictureOfQuality(int quality) {
    if (quality == 5) return 4;
    if (quality == 6) return 2;
    return quality;
}

void showQuality(Node* page, int quality) {
    const int picture = pictureOfQuality(quality);
    setPicture(page, "Image_COLOR", format("icon_pinzhi%d.png", picture));
    if (quality == 0) {
        setShown(page, "Image_COLORBG0", false);
    } else {
        setPicture(page, "Image_COLORBG0", format("pic_pinzhi%d.png", picture));
    }
}

void showName(Node* page, const std::string& name) {
    constexpr float nameWidth = 160, fontSize = 26, longNameFontSize = 21;
    auto* text = find<Text>(page, "lable_NAME");
    if (!text) return;
    text->setString(name);
    const float width = Label::create(name, "msyh.ttf", fontSize)->getContentSize().width;
    if (width > nameWidth) text->setFontSize(longNameFontSize);
}

// A card with the highest level has another background and an ornament.
void showHighestLevel(Node* page) {
    if (auto* name = find<Text>(page, "lable_NAME")) name->setTextColor(Color3B(94, 42, 0));
    setPicture(page, "bnt_BG", "pic_kapai1.png");
    setShown(page, "Image_JL", true);
}

void fillCardPage(Node* page, CardSprite* card) {
    const auto* game = CGameData::getInstance();
    setShown(page, "Image_JL", false);
    setText(page, "Text_LV1", textOf("key706"));  // "Lv."
    setNumber(page, "Text_LV", card->lv);
    setNumber(page, "Text_YST", card->f_maxmp);
    setPicture(page, "sp_ATK", format("icon_gongji_%d.png", card->attack_type));
    setNumber(page, "Text_ATK", card->getCurrentAttack(true));
    setNumber(page, "Text_HJ", card->getCurrentArror(true));
    setNumber(page, "Text_HP", card->getCurrentHp(true));
    setPicture(page, "Image_YH", card->picture + "_card_big.jpg");
    showQuality(page, card->quality);
    // The layout can also show how many copies the player has, which only matters outside a battle.
    for (const char* copies : {"sp_NUM", "sp_NUM0", "Image_NUMBG"}) setShown(page, copies, false);
    const bool hasRace = card->race != -1;
    if (hasRace) {
        setText(page, "Text_ZZMC",
                CGameData::getInstance()->getLanguageFromConfig("race_name", card->race, ""));
    }
    showName(page, card->name);
    if (game->maxCardLv > 0 && card->lv >= game->maxCardLv) showHighestLevel(page);
}

// --- The page with the details

void fillDetails(Node* page, CardSprite* card) {
    setText(page, "Text_FLZ", textOf("key657"));                                       // "Magic"
    setText(page, "Text_JJJS", textOf("key658"));                                      // "Favour"
    setText(page, "Text_GJFS", textOf("key659"));                                      // "Attack"
    setText(page, "Text_JN_1", textOf("key660"));                                      // "Skills"
    const std::string range = textOf(card->attack_ani.empty() ? "key546" : "key547");  // "Melee" or "Ranged"
    setText(page, "Text_GJFS1",
            range + translated("、") +
                CGameData::getInstance()->getLanguageFromConfig("attack_types", card->attack_type, ""));
    for (int level = 0; level < 3; ++level) {
        setShown(page, format("Image_H%d", level), level >= card->favor);  // covers a missing level of favour
    }
    setNumber(page, "Text_LAN", card->getCurrentMagic(true));
}

// True if the skill already works on this card. Cards that no player owns have all of their skills, even if
// their favour is too low.
bool isInstalled(const CardSprite* card, const SkillData* skill) {
    return std::ranges::any_of(card->triggerArray, [skill](const Trigger* trigger) {
        return std::ranges::any_of(skill->rows, [trigger](const SkillCoreData* row) {
            return row->logicStage == Logic::InstallTrigger && !row->NumP1.empty() &&
                   row->NumP1[0] == std::to_string(trigger->skillID);
        });
    });
}

// Returns the open tab, which is the one whose light is on.
template <class Lights>
std::optional<int> findLitTab(const Lights& lights) {
    for (size_t tab = 0; tab < lights.size(); ++tab) {
        if (lights[tab] && lights[tab]->isVisible()) return static_cast<int>(tab);
    }
    return std::nullopt;
}

// Each level of favour opens another skill.
bool isLocked(const CardSprite* card, int tab) {
    if (tab == mainSkill || card->favor >= tab) return false;
    const auto& skills = card->skillDataArray;
    return tab >= std::ssize(skills) || !isInstalled(card, skills[static_cast<size_t>(tab)]);
}

// Returns the description with its colours. In rich text, "#red,green,blue,size#" formats the text before it.
// Each single "#" in a description stands for the caster's magic. With 2 magic, "Deals 3# damage" becomes
// "Deals 3" in the colour of the text, "+2" in blue, and " damage" in the colour of the text.
std::string withMagic(std::string description, int magic, int tab) {
    const std::string textColour = tab == mainSkill ? "#255,255,255,25#" : "#255,224,99,25#";
    const std::string blue = "#54,163,255,25#";
    const std::string value = magic == 0 ? "" : textColour + format("+%d", magic) + blue;
    StringTools::__replace(description, "#", value);
    return description + textColour;
}

}  // namespace

// --- Opening the panel

void PlayLayer::createSkillLayer(CardSprite* card) {
    const bool isAllowed = !lesson().isTaught || lessonStep().until == LessonStep::CardOpened;
    const bool areCardsArriving = isFirstTable;  // the board appears after them
    if (areCardsArriving || !isAllowed) return;
    log("createSkillLayer");
    ParseEncryption::getInstance()->ParseIMG("fightRES1");
    constexpr int panelZ = wordsZ + 1;  // above announcements, below the clocks of a duel
    Layer* panel = Layer::create();
    skillPanelLayer = panel;
    addChild(panel, panelZ);
    swallowTouches(panel);
    Node* layout = addLayout(panel, "Layer.csb");
    Node* ground = find(layout, "Panel_CARD");
    if (const CurentCityData* camp = CGameData::getInstance()->getTargetIndexCurentCityData(card->camp))
        setText(ground, "Text_ZY", camp->name);
    setPicture(ground, "Image_JQ", format("tuteng_%d.png", card->camp));
    infoPages[CardPage] = find(layout, "FileNode_kapai0");
    infoPages[DetailsPage] = find(layout, "FileNode_xiangqing");
    skillCard = card;
    isShowChangeCard = false;
    addCardInfo(card);
    addBackButton(ground);
    addCastButton(ground, card);
}

// Also continues a lesson that waits for this panel.
void PlayLayer::addBackButton(Node* panel) {
    Widget* back = bindClick(panel, "btn_skillFH", {this, &PlayLayer::skillback});
    if (lessonStep().until != LessonStep::CardOpened) return;
    tellLesson(LessonStep::CardOpened, this);
    if (back) back->setTouchEnabled(false);  // the lesson wants the player to cast
}

void PlayLayer::addCastButton(Node* panel, CardSprite* card) {
    // The callback keeps the card alive while the panel is open, even if the card dies.
    skillButton = static_cast<Button*>(
        bindClick(panel, "btn_XZ_0", [this, held = RefPtr(card)](Ref* sender) { skillstart(sender, held); }));
    if (!card->isOnOwnSide()) {
        for (const char* ornament : {"Image_TIEL8", "Image_TIEL9", "Image_11"})
            setShown(panel, ornament, false);
    }
    updateCastButton();
}

// Fills both pages. `card` is `skillCard`, or a preview of the form into which it can transform.
void PlayLayer::addCardInfo(CardSprite* card) {
    infoValues = shownValuesOf(card);
    if (Node* page = loadPage(CardPage, "shengji_L.csb", "Panel_1")) {
        fillCardPage(page, card);
        createCardCostSP(card, find<ImageView>(page, "Image_YST"));
    }
    Node* page = loadPage(DetailsPage, "xiangqing.csb", "Panel_3");
    if (!page) return;
    fillDetails(page, card);
    addSkillTabs(page, card);
    setText(page, "Text_BS", textOf("key656"));  // "Other form"
    Widget* other = bindClick(page, "btn_BS", {this, &PlayLayer::changeCardCallBack});
    const bool hasOther = skillCard && CGameData::getInstance()->getCardBaseById(skillCard->change_id);
    if (other) other->setVisible(isShowChangeCard || hasOther);  // in the preview, it leads back
}

// Replaces the content of a page. Returns the panel with the widgets, or null if it is missing.
Node* PlayLayer::loadPage(InfoPage page, const char* layout, const char* panel) {
    Node* holder = infoPages[page];
    if (!holder) return nullptr;
    holder->removeAllChildren();
    return find(addLayout(holder, layout), panel);
}

// Shows the colours of the energy that the card needs: one stone, or two halves.
void PlayLayer::createCardCostSP(CardSprite* card, ImageView* stone) {
    if (!stone || card->type.empty()) return;
    stone->setPicture(format("stonex_%d.png", card->type[0]));
    if (card->type.size() < 2) return;
    auto* half = Sprite::create(format("stone_ban_%d.png", card->type[1]));
    const Size size = stone->getContentSize();
    half->setPosition(size.width / 2, size.height / 2);
    stone->addChild(half);
}

// --- The open panel

// Shows new values if the battle has changed them. Closes the panel if the card dies. In tutorial battles,
// the panel stays as it is.
void PlayLayer::followCard() {
    if (!skillCard || isNoviceBattle()) return;
    if (!skillCard->isLive) return skillback();
    if (isShowChangeCard || infoValues == shownValuesOf(skillCard)) return;
    const std::optional<int> openTab = findLitTab(skillTabImageArray);
    addCardInfo(skillCard);  // opens the first tab, so open the current one again
    if (!openTab) return;
    if (Node* button = find(infoPages[DetailsPage], format("btn_JN%d", *openTab)))
        detailBntCallBack(button, skillCard);
}

void PlayLayer::lightCastButton(Node* panel) {
    skillGlow =
        CREATE_COMMON_SPINE("guide_battleactivationglow_01", find(panel, "Node_Spine"), /*additive=*/true);
    Spine* onButton =
        CREATE_COMMON_SPINE("guide_battleglow_01", find(skillButton, "Node_Grey"), /*additive=*/true);
    if (onButton) onButton->setPositionY(onButton->getPositionY() + 1);
    for (Spine* glow : {skillGlow.get(), onButton}) {
        if (glow) glow->playForever("animation");
    }
    setShown(panel, "Image_11", false);
}

void PlayLayer::addSkillTabs(Node* page, CardSprite* card) {
    skillTextArray = {find<Text>(page, "Text_JN"), find<Text>(page, "Text_JN_0"),
                      find<Text>(page, "lable_JNMS")};
    if (Text* description = skillTextArray[2]) description->setString("");
    const int tabs = static_cast<int>(skillTabImageArray.size());
    for (int tab = 0; tab < tabs; ++tab) {
        auto* light = find<ImageView>(page, format("Image_JN%d", tab));
        skillTabImageArray[static_cast<size_t>(tab)] = light;
        if (light) light->setVisible(false);
    }
    for (int tab = 0; tab < tabs; ++tab) {
        // The callback keeps the card alive, because a preview of another form exists only here.
        Widget* button = bindClick(page, format("btn_JN%d", tab), [this, held = RefPtr(card)](Ref* sender) {
            detailBntCallBack(sender, held);
        });
        if (!button) continue;
        button->setTag(tab);
        if (tab == mainSkill) detailBntCallBack(button, card);
    }
}

// Opens a tab. The tag of the button is the number of its tab.
void PlayLayer::detailBntCallBack(Ref* button, CardSprite* card) {
    const int tab = static_cast<Node*>(button)->getTag();
    if (tab < 0 || tab >= std::ssize(skillTabImageArray)) return;
    const ImageView* opened = skillTabImageArray[static_cast<size_t>(tab)];
    if (opened && opened->isVisible()) return;
    for (ImageView* light : skillTabImageArray) {
        if (light) light->setVisible(light == opened);
    }
    showSkill(card, tab);
}

void PlayLayer::showSkill(CardSprite* card, int tab) {
    const bool isClosed = isLocked(card, tab);
    Text *caption = skillTextArray[0], *condition = skillTextArray[1], *description = skillTextArray[2];
    // "Main skill" or "Favour skill"
    const std::string kind = textOf(tab == mainSkill ? "key549" : "key548");
    if (caption) caption->setString(kind);
    if (condition) {
        // Only the player's own heroes earn favour, and other forms never do.
        const bool earnsFavour = skillCard && ownArmy->ownedByPlayer && skillCard->isOnOwnSide() &&
                                 CGameData::getInstance()->myMaster->getMyTargetIndexCardBase(card->id);
        condition->setString(earnsFavour ? favourWords(tab) : "");
        condition->setVisible(isClosed);
    }
    if (!description) return;
    description->removeAllChildren();
    if (tab >= std::ssize(card->skillDataArray)) return;
    const SkillData* skill = card->skillDataArray[static_cast<size_t>(tab)];
    const std::string text = withMagic(skill->description, card->getCurrentMagic(true), tab);
    const Size area = description->getContentSize();
    constexpr Color3B grey{131, 131, 131}, white{255, 255, 255};
    RichText* rich =
        isClosed ? createRichText(text, area, true, 25, grey) : createRichText(text, area, false, 0, white);
    rich->setPosition(area.width / 2, area.height / 2);
    description->addChild(rich, 10000);
}

// Switches between the card and the form into which it can transform.
void PlayLayer::changeCardCallBack(Ref*) {
    if (!skillCard) return;
    isShowChangeCard = !isShowChangeCard;
    if (!isShowChangeCard) return addCardInfo(skillCard);
    const CardBase* definition = CGameData::getInstance()->getCardBaseById(skillCard->change_id);
    CardSprite* preview = definition ? CardSprite::create(skillCard->change_id, true) : nullptr;
    if (!preview) {
        isShowChangeCard = false;
        return;
    }
    preview->setCardBase(definition);
    constexpr bool withCityBonus = false, showsEnergy = false;
    preview->lv = skillCard->lv;
    preview->initDatafromLv(withCityBonus);
    preview->updateCardDataUI();
    preview->createCostSP(showsEnergy);
    addCardInfo(preview);
}

bool PlayLayer::ISHaveTargetBuff(int value, const std::vector<int>& list) {
    return std::ranges::find(list, value) != list.end();
}
