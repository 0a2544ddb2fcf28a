// The first tab of a card's screen: how it fights, and its skills in words.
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

constexpr int skills = 4, favours = 3, wordsZ = 10000, size = 25;
constexpr const char *ofMainSkill = "#255,255,255,25#", *ofFavourSkill = "#255,224,99,25#",
                     *ofMagic = "#54,163,255,25#";
constexpr Color3B locked{131, 131, 131};

// Every "#" of a skill's words stands for the card's magic.
std::string inColours(const std::string& words, const std::string& magic, const std::string& base) {
    std::string text;
    size_t from = 0;
    for (size_t mark = words.find('#'); mark != words.npos; mark = words.find('#', from)) {
        text += words.substr(from, mark - from) + base + magic + ofMagic;
        from = mark + 1;
    }
    return text + words.substr(from) + base;
}

bool waitsForEvent(const SkillData* skill) {
    return std::ranges::any_of(
        skill->rows, [](const SkillCoreData* row) { return row->logicStage == Logic::InstallTrigger; });
}

}  // namespace

Node* Cardmoreinfolayer::detailCard() {
    Node* layer = Node::create();
    addLayout(layer, "xiangqing.csb");
    for (auto [text, key] :
         {std::pair("Text_FLZ", "key657"), std::pair("Text_JJJS", "key658"), std::pair("Text_GJFS", "key659"),
          std::pair("Text_JN_1", "key660"), std::pair("Text_BS", "key656")}) {
        setText(layer, text, textOf(key));
    }
    const int favour = card ? card->favor : 0;
    for (int i = 0; i < favours; ++i) setShown(layer, format("Image_H%d", i), i >= favour);
    setText(layer, "lable_JNMS", "");
    const int known = card ? static_cast<int>(card->skillDataArray.size()) : 0;
    for (int i = 0; i < skills; ++i) {
        setShown(layer, format("Image_JN%d", i), false);
        setShown(layer, format("btn_JN%d", i), i < known);
        bindClick(layer, format("btn_JN%d", i), [this, i](Ref*) { detailBntCallBack(i); });
    }
    bindClick(layer, "btn_BS", {this, &Cardmoreinfolayer::changeCardCallBack});
    setShown(layer, "btn_BS", mode == OtherForm || (card && !card->change_id.empty()));
    if (!card) return layer;

    const std::string way = textOf(card->attack_ani.empty() ? "key546" : "key547");
    const std::string weapon =
        CGameData::getInstance()->getLanguageFromConfig("attack_types", card->attack_type, "");
    setText(layer, "Text_GJFS1", way + translated("、") + weapon);
    setText(layer, "Text_LAN", std::to_string(card->getCurrentMagic(true)));
    return layer;
}

void Cardmoreinfolayer::detailBntCallBack(int skill) {
    Datahandle();
    if (!card || skill == shownSkill || skill >= static_cast<int>(card->skillDataArray.size())) return;
    shownSkill = skill;
    for (int i = 0; i < skills; ++i) setShown(panel, format("Image_JN%d", i), i == skill);
    setText(panel, "Text_JN", textOf(skill == 0 ? "key549" : "key548"));
    // Whoever is drafted or lent knows what waits for an event, and learns nothing more. Another form knows
    // its main skill alone.
    const bool isOther = mode == OtherForm, isGuest = !isOther && (mode == OfArena || lent);
    const SkillData* data = card->skillDataArray[static_cast<size_t>(skill)];
    const bool isLocked = card->favor < skill && !(isGuest && waitsForEvent(data));
    setText(panel, "Text_JN_0", isGuest || isOther ? "" : favourWords(skill));
    setShown(panel, "Text_JN_0", isLocked);

    Node* room = find(panel.get(), "lable_JNMS");
    if (!room) return;
    room->removeAllChildren();
    const int bonus = card->getCurrentMagic(true);
    const std::string magic = bonus == 0 ? "" : format("+%d", bonus);
    const Size area = room->getContentSize();
    RichText* words =
        createRichText(inColours(data->description, magic, skill == 0 ? ofMainSkill : ofFavourSkill), area,
                       isLocked, size, locked);
    words->setPosition(area.width / 2, area.height / 2);
    room->addChild(words, wordsZ);
}

// There and back.
void Cardmoreinfolayer::changeCardCallBack(Ref*) {
    const bool isOther = mode == OtherForm;
    if (!isOther && !card) return;
    cardNumber = isOther ? numberAtFirst : std::atoi(card->change_id.c_str());
    mode = isOther ? modeAtFirst : int{OtherForm};
    Datahandle();
    cardLayerCsb();
}
