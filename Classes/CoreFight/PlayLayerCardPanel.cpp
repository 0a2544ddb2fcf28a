#include <algorithm>
#include <array>
#include <cstdlib>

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
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/draw/Sprite.h"
#include "engine/skeleton/Spine.h"
#include "engine/ui/Button.h"
#include "engine/ui/ImageView.h"
#include "engine/ui/RichText.h"
#include "engine/ui/Text.h"

// The panel that opens when the player taps a card: its values, its skills, and the button that casts.

namespace {

constexpr Vec2 middle{0.5f, 0.5f};
constexpr float nameWidth = 160;
constexpr float nameFontSize = 26, longNameFontSize = 21;

void hide(Node* root, const char* name) {
    if (Node* node = find(root, name)) node->setVisible(false);
}

void setPicture(Node* root, const char* name, const std::string& picture) {
    if (auto* image = find<ImageView>(root, name)) image->setPicture(picture);
}

void setNumber(Node* root, const char* name, int number) {
    setText(root, name, std::to_string(number));
}

void showName(Node* root, const std::string& name, bool isFinished) {
    auto* text = find<Text>(root, "lable_NAME");
    if (!text) return;
    text->setString(name);
    const float width = Label::create(name, "msyh.ttf", nameFontSize)->getContentSize().width;
    if (width > nameWidth) text->setFontSize(longNameFontSize);
    if (isFinished) text->setTextColor(Color3B(94, 42, 0));
}

// The values on the panel. They include the id, because a card that transforms can keep its other values.
std::array<int, 5> shownValuesOf(CardSprite* card) {
    return {std::atoi(card->id.c_str()), card->getCurrentAttack(true), card->getCurrentArror(true),
            card->getCurrentHp(true), card->getCurrentMagic(true)};
}

void fillCardPage(Node* panel, CardSprite* card) {
    const auto* game = CGameData::getInstance();
    hide(panel, "Image_JL");
    setText(panel, "Text_LV1", textOf("key706"));
    setNumber(panel, "Text_YST", card->f_maxmp);
    const int quality = card->quality == 5 ? 4 : card->quality == 6 ? 2 : card->quality;
    setPicture(panel, "Image_COLOR", format("icon_pinzhi%d.png", quality));
    if (card->quality == 0) {
        hide(panel, "Image_COLORBG0");
    } else {
        setPicture(panel, "Image_COLORBG0", format("pic_pinzhi%d.png", quality));
    }
    setPicture(panel, "sp_ATK", format("icon_gongji_%d.png", card->attack_type));
    setPicture(panel, "Image_YH", card->picture + "_card_big.jpg");
    setNumber(panel, "Text_ATK", card->getCurrentAttack(true));
    setNumber(panel, "Text_HJ", card->getCurrentArror(true));
    setNumber(panel, "Text_HP", card->getCurrentHp(true));
    setNumber(panel, "Text_LV", card->lv);
    for (const char* copies : {"sp_NUM", "sp_NUM0", "Image_NUMBG"}) hide(panel, copies);
    if (card->race != -1) {
        setText(panel, "Text_ZZMC",
                CGameData::getInstance()->getLanguageFromConfig("race_name", card->race, ""));
    }
    const bool isFinished = game->maxCardLv > 0 && card->lv >= game->maxCardLv;
    showName(panel, card->name, isFinished);
    if (!isFinished) return;
    setPicture(panel, "bnt_BG", "pic_kapai1.png");
    if (Node* ornament = find(panel, "Image_JL")) ornament->setVisible(true);
}

void fillDetails(Node* panel, CardSprite* card) {
    setText(panel, "Text_FLZ", textOf("key657"));
    setText(panel, "Text_JJJS", textOf("key658"));
    setText(panel, "Text_GJFS", textOf("key659"));
    setText(panel, "Text_JN_1", textOf("key660"));
    setText(panel, "Text_GJFS1",
            textOf(card->attack_ani.empty() ? "key546" : "key547") + translated("、") +
                CGameData::getInstance()->getLanguageFromConfig("attack_types", card->attack_type, ""));
    for (int mark = 0; mark < 3; ++mark) {
        if (Node* cover = find(panel, format("Image_H%d", mark))) cover->setVisible(mark >= card->favor);
    }
    setNumber(panel, "Text_LAN", card->getCurrentMagic(true));
}

// True if the skill is active on this card, even if the card's favour is too low for it.
bool isInstalled(const CardSprite* card, const SkillData* skill) {
    return std::ranges::any_of(card->triggerArray, [skill](const Trigger* trigger) {
        return std::ranges::any_of(skill->rows, [trigger](const SkillCoreData* row) {
            return row->logicStage == Logic::InstallTrigger && !row->NumP1.empty() &&
                   row->NumP1[0] == std::to_string(trigger->skillID);
        });
    });
}

// Replaces each "#" in a description by the caster's magic, in another colour.
std::string withMagic(const std::string& description, int magic, bool isMain) {
    const std::string colour = isMain ? "#255,255,255,25#" : "#255,224,99,25#";
    const std::string value = magic == 0 ? "" : colour + format("+%d", magic) + "#54,163,255,25#";
    std::string text;
    for (char character : description) {
        if (character == '#') {
            text += value;
        } else {
            text += character;
        }
    }
    return text + colour;
}

}  // namespace

void PlayLayer::createSkillLayer(CardSprite* card) {
    const bool isAllowed = !lesson().isTaught || lessonStep().until == LessonStep::CardOpened;
    if (isFirstTable || !isAllowed) return;
    log("createSkillLayer");
    ParseEncryption::getInstance()->ParseIMG("fightRES1", false, false);
    Layer* panel = Layer::create();
    skillPanelLayer = panel;
    addChild(panel, 9);
    swallowTouches(panel);
    Node* layout = addLayout(panel, "Layer.csb");
    Node* ground = find(layout, "Panel_CARD");
    if (const CurentCityData* camp = CGameData::getInstance()->getTargetIndexCurentCityData(card->camp))
        setText(ground, "Text_ZY", camp->name);
    setPicture(ground, "Image_JQ", format("tuteng_%d.png", card->camp));
    infoPages = {find(layout, "FileNode_xiangqing"), find(layout, "FileNode_kapai0")};
    skillCard = card;
    infoCard = card;
    isShowChangeCard = false;
    addCardInfo(card);
    addBackButton(ground);
    addCastButton(ground, card);
}

void PlayLayer::addBackButton(Node* panel) {
    Widget* back = bindClick(panel, "btn_skillFH", {this, &PlayLayer::skillback});
    if (lessonStep().until != LessonStep::CardOpened) return;
    tellLesson(LessonStep::CardOpened, this);
    if (back) back->setTouchEnabled(false);
}

void PlayLayer::addCastButton(Node* panel, CardSprite* card) {
    // The callback keeps the card alive while the panel is open, even if the card dies.
    skillButton = static_cast<Button*>(
        bindClick(panel, "btn_XZ_0", [this, held = RefPtr(card)](Ref* sender) { skillstart(sender, held); }));
    if (!card->isOnOwnSide()) {
        for (const char* ornament : {"Image_TIEL8", "Image_TIEL9", "Image_11"}) hide(panel, ornament);
    }
    updateCastButton();
}

void PlayLayer::lightCastButton(Node* panel) {
    skillGlow = CREATE_COMMON_SPINE("guide_battleactivationglow_01", find(panel, "Node_Spine"), true, middle);
    Spine* onButton =
        CREATE_COMMON_SPINE("guide_battleglow_01", find(skillButton, "Node_Grey"), true, middle);
    if (onButton) onButton->setPositionY(onButton->getPositionY() + 1);
    for (Spine* glow : {skillGlow.get(), onButton}) {
        if (glow) glow->setAnimation(0, "animation", true);
    }
    hide(panel, "Image_11");
}

void PlayLayer::addCardInfo(CardSprite* card) {
    infoValues = shownValuesOf(card);
    auto page = [this](size_t which, const char* file, const char* panel) -> Node* {
        if (!infoPages[which]) return nullptr;
        infoPages[which]->removeAllChildren();
        return find(addLayout(infoPages[which], file), panel);
    };
    if (Node* panel = page(1, "shengji_L.csb", "Panel_1")) {
        fillCardPage(panel, card);
        createCardCostSP(card, find<ImageView>(panel, "Image_YST"));
    }

    Node* panel = page(0, "xiangqing.csb", "Panel_3");
    if (!panel) return;
    fillDetails(panel, card);
    addSkillTabs(panel, card);
    setText(panel, "Text_BS", textOf("key656"));
    Widget* other = bindClick(panel, "btn_BS", {this, &PlayLayer::changeCardCallBack});
    const bool hasOther = infoCard && CGameData::getInstance()->getCardBaseById(infoCard->change_id);
    if (other) other->setVisible(isShowChangeCard || hasOther);
}

// Keeps the open panel up to date, because the battle continues behind it.
void PlayLayer::followCard() {
    if (!skillCard || isNoviceBattle()) return;
    if (!skillCard->isLive) return skillback(nullptr);
    if (isShowChangeCard || infoValues == shownValuesOf(skillCard)) return;
    const auto lit = std::ranges::find_if(skillTabImageArray,
                                          [](const ImageView* light) { return light && light->isVisible(); });
    const auto tab = lit - skillTabImageArray.begin();
    addCardInfo(skillCard);
    if (Node* button = find(infoPages[0], format("btn_JN%d", static_cast<int>(tab))))
        detailBntCallBack(button, skillCard);
}

void PlayLayer::addSkillTabs(Node* panel, CardSprite* card) {
    skillTextArray = {find<Text>(panel, "Text_JN"), find<Text>(panel, "Text_JN_0"),
                      find<Text>(panel, "lable_JNMS")};
    if (skillTextArray[2]) skillTextArray[2]->setString("");
    for (int tab = 0; tab < 4; ++tab) {
        auto* light = find<ImageView>(panel, format("Image_JN%d", tab));
        skillTabImageArray[static_cast<size_t>(tab)] = light;
        if (light) light->setVisible(false);
    }
    // The callbacks keep the card alive, because a preview of another form exists only here.
    for (int tab = 0; tab < 4; ++tab) {
        Widget* button = bindClick(panel, format("btn_JN%d", tab), [this, held = RefPtr(card)](Ref* sender) {
            detailBntCallBack(sender, held);
        });
        if (!button) continue;
        button->setTag(tab);
        if (tab == 0) detailBntCallBack(button, card);
    }
}

void PlayLayer::detailBntCallBack(Ref* sender, CardSprite* card) {
    const int tab = static_cast<Node*>(sender)->getTag();
    if (tab < 0 || tab > 3) return;
    for (int i = 0; i < 4; ++i) {
        ImageView* light = skillTabImageArray[static_cast<size_t>(i)];
        if (!light) continue;
        if (i == tab && light->isVisible()) return;
        light->setVisible(i == tab);
    }

    Text *caption = skillTextArray[0], *locked = skillTextArray[1], *description = skillTextArray[2];
    if (caption) caption->setString(textOf(tab == 0 ? "key549" : "key548"));
    const auto which = static_cast<size_t>(tab);
    const bool isLocked =
        tab > 0 && card->favor < tab &&
        (which >= card->skillDataArray.size() || !isInstalled(card, card->skillDataArray[which]));
    // Only the player's own heroes earn favour, and other forms never do.
    const bool earnsFavour = infoCard && ownArmy->ownedByPlayer && infoCard->isOnOwnSide() &&
                             CGameData::getInstance()->myMaster->getMyTargetIndexCardBase(card->id);
    if (locked) locked->setString(earnsFavour ? favourWords(tab) : "");
    if (locked) locked->setVisible(isLocked);
    if (!description) return;
    description->removeAllChildren();
    if (which >= card->skillDataArray.size()) return;
    const std::string text =
        withMagic(card->skillDataArray[which]->description, card->getCurrentMagic(true), tab == 0);
    const Size room = description->getContentSize();
    RichText* rich = isLocked ? createRichText(text, room, true, 25, {131, 131, 131})
                              : createRichText(text, room, false, 0, {255, 255, 255});
    rich->setPosition(room.width / 2, room.height / 2);
    description->addChild(rich, 10000);
}

void PlayLayer::createCardCostSP(CardSprite* card, ImageView* image) {
    if (!image || card->type.empty()) return;
    image->setPicture(format("stonex_%d.png", card->type[0]));
    if (card->type.size() < 2) return;
    auto* half = Sprite::create(format("stone_ban_%d.png", card->type[1]));
    const Size size = image->getContentSize();
    half->setPosition(size.width / 2, size.height / 2);
    image->addChild(half);
}

void PlayLayer::changeCardCallBack(Ref*) {
    if (!infoCard) return;
    isShowChangeCard = !isShowChangeCard;
    if (!isShowChangeCard) return addCardInfo(infoCard);
    const CardBase* definition = CGameData::getInstance()->getCardBaseById(infoCard->change_id);
    CardSprite* preview = definition ? CardSprite::create(infoCard->change_id, true) : nullptr;
    if (!preview) {
        isShowChangeCard = false;
        return;
    }
    preview->setCardBase(definition);
    preview->lv = infoCard->lv;
    preview->initDatafromLv(false);
    preview->updateCardDataUI();
    preview->createCostSP(false);
    addCardInfo(preview);
}

bool PlayLayer::ISHaveTargetBuff(int value, const std::vector<int>& list) {
    return std::find(list.begin(), list.end(), value) != list.end();
}
