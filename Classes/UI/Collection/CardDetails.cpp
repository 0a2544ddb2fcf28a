// The first tab of a card's pop-up: how the card attacks, and the descriptions of its skills.

#include <algorithm>
#include <cstdlib>

#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Skills/SkillData.h"
#include "CoreFight/Skills/SkillLogics.h"
#include "Parse/CGameData.h"
#include "UI/Collection/Cardmoreinfolayer.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/ui/RichText.h"

namespace {

constexpr int skillCount = 4, highestFavour = 3, descriptionZ = 10000;
constexpr Color3B lockedColour{131, 131, 131};

// Styles for `createRichText`. Its markup consists of pieces of text that are each followed by their style,
// in the form "#red,green,blue,font size#". This is a white text with a blue number:
//     Deals 5#255,255,255,25#+2#54,163,255,25# damage.#255,255,255,25#
constexpr const char *mainSkillStyle = "#255,255,255,25#", *favourSkillStyle = "#255,224,99,25#",
                     *magicStyle = "#54,163,255,25#";
constexpr int lockedFontSize = 25;  // the same size as in the styles

// Converts a skill's description to this markup. The description contains a "#" wherever the card's magic
// bonus belongs.
std::string toMarkup(const std::string& description, const std::string& magicBonus,
                     const std::string& style) {
    std::string markup;
    size_t from = 0;
    for (size_t mark = description.find('#'); mark != description.npos; mark = description.find('#', from)) {
        markup += description.substr(from, mark - from) + style + magicBonus + magicStyle;
        from = mark + 1;
    }
    return markup + description.substr(from) + style;
}

bool installsTrigger(const SkillData* skill) {
    return std::ranges::any_of(
        skill->rows, [](const SkillCoreData* row) { return row->logicStage == Logic::InstallTrigger; });
}

void showCaptions(Node* layer) {
    setText(layer, "Text_FLZ", textOf("key657"));   // "Magic"
    setText(layer, "Text_JJJS", textOf("key658"));  // "Favour"
    setText(layer, "Text_GJFS", textOf("key659"));  // "Attack"
    setText(layer, "Text_JN_1", textOf("key660"));  // "Skills"
    setText(layer, "Text_BS", textOf("key656"));    // "Other form"
}

void showFavour(Node* layer, int favour) {
    for (int i = 0; i < highestFavour; ++i) {
        setShown(layer, format("Image_H%d", i), i >= favour);  // a dark heart covers each missing one
    }
}

void showAttack(Node* layer, CardSprite* card) {
    const std::string range = textOf(card->attack_ani.empty() ? "key546" : "key547");  // "Melee", "Ranged"
    const std::string weapon =
        CGameData::getInstance()->getLanguageFromConfig("attack_types", card->attack_type, "");
    setText(layer, "Text_GJFS1", range + translated("、") + weapon);
    setText(layer, "Text_LAN", std::to_string(card->getCurrentMagic(true)));
}

}  // namespace

Node* Cardmoreinfolayer::detailCard() {
    Node* layer = Node::create();
    addLayout(layer, "xiangqing.csb");
    showCaptions(layer);
    showFavour(layer, card ? card->favor : 0);
    if (card) showAttack(layer, card);
    setText(layer, "lable_JNMS", "");  // `detailBntCallBack` adds the description of a skill here
    const int skillsOfCard = card ? static_cast<int>(card->skillDataArray.size()) : 0;
    for (int i = 0; i < skillCount; ++i) {
        hide(layer, format("Image_JN%d", i));
        setShown(layer, format("btn_JN%d", i), i < skillsOfCard);
        bindClick(layer, format("btn_JN%d", i), [this, i](Ref*) { detailBntCallBack(i); });
    }
    bindClick(layer, "btn_BS", {this, &Cardmoreinfolayer::changeCardCallBack});
    setShown(layer, "btn_BS", mode == OtherForm || (card && !card->change_id.empty()));
    return layer;
}

void Cardmoreinfolayer::detailBntCallBack(int skill) {
    Datahandle();  // a reply may have replaced the card
    if (!card || skill == shownSkill || skill >= static_cast<int>(card->skillDataArray.size())) return;
    shownSkill = skill;
    for (int i = 0; i < skillCount; ++i) setShown(panel, format("Image_JN%d", i), i == skill);
    const bool isMainSkill = skill == 0;
    setText(panel, "Text_JN", textOf(isMainSkill ? "key549" : "key548"));  // "Main skill", "Favour skill"
    const SkillData* data = card->skillDataArray[skill];
    const bool isLocked = isSkillLocked(skill);
    const bool canGainFavour = mode != OtherForm && !isBorrowed();
    setText(panel, "Text_JN_0", canGainFavour ? favourWords(skill) : "");  // how to unlock the skill
    setShown(panel, "Text_JN_0", isLocked);
    showDescription(*data, isMainSkill ? mainSkillStyle : favourSkillStyle, isLocked);
}

// True for the cards of an arena run and those that a challenge room lends, but not for their other forms.
bool Cardmoreinfolayer::isBorrowed() const {
    return mode != OtherForm && (mode == OfArena || lent);
}

// Checks whether a skill still has to be unlocked with favour. The main skill is never locked, nor is a
// borrowed card's skill that installs a trigger.
bool Cardmoreinfolayer::isSkillLocked(int skill) const {
    if (isBorrowed() && installsTrigger(card->skillDataArray[skill])) return false;
    return card->favor < skill;
}

void Cardmoreinfolayer::showDescription(const SkillData& skill, const std::string& style, bool isLocked) {
    Node* place = find(panel.get(), "lable_JNMS");
    if (!place) return;
    place->removeAllChildren();
    const int magic = card->getCurrentMagic(true);
    const std::string magicBonus = magic == 0 ? "" : format("+%d", magic);
    const std::string markup = toMarkup(skill.description, magicBonus, style);
    const Size area = place->getContentSize();
    // A locked skill ignores the styles and is grey.
    RichText* description = createRichText(markup, area, isLocked, lockedFontSize, lockedColour);
    description->setPosition(area.width / 2, area.height / 2);
    place->addChild(description, descriptionZ);
}

// Switches between the card and its other form.
void Cardmoreinfolayer::changeCardCallBack(Ref*) {
    if (firstForm) {
        cardNumber = firstForm->cardNumber;
        mode = firstForm->mode;
        firstForm.reset();
    } else if (card && mode != OtherForm) {
        firstForm = {.cardNumber = cardNumber, .mode = mode, .level = card->lv};
        cardNumber = std::atoi(card->change_id.c_str());
        mode = OtherForm;
    } else {
        return;
    }
    Datahandle();
    cardLayerCsb();
}
