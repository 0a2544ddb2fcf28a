#include "UI/HelpUILayer/DialogueLayer.h"

#include "CoreFight/Cards/CardBase.h"
#include "CoreFight/Guanka/GuankaManager.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "SceneManager.h"
#include "SystemManager.h"
#include "UI/ScreenTools.h"
#include "engine/draw/ColorLayer.h"
#include "engine/scene/Actions.h"
#include "engine/scene/Touch.h"
#include "engine/skeleton/Spine.h"
#include "engine/ui/ImageView.h"
#include "engine/ui/Text.h"

namespace {

constexpr float slideDistance = 800, nameWidth = 300;
constexpr Color4B night{0, 0, 0, 130};

}  // namespace

DialogueLayer* DialogueLayer::create() {
    return make<DialogueLayer>();
}

bool DialogueLayer::init() {
    if (!Layer::init()) return false;
    if (Layer* screen = SceneManager::getInctanse()->m_curLayer) screen->pause();
    root = addLayout(this, "juqing1.csb", 100);
    root->addChild(ColorLayer::create(night), -1);
    text = find<Text>(root, "Text_NR");
    textBox = find(root, "Image_DHBG");
    hero = speakerOf("Text_MZ", "Image_ZJ", "Image_MZBG", -slideDistance);
    npc = speakerOf("Text_MZ_0", "Image_NPC", "Image_MZBG_0", slideDistance);

    if (Spine* next = CREATE_COMMON_SPINE("interface_arrow", root, false, {0.5f, 0.5f})) {
        next->setLocalZOrder(10);
        next->setPosition(1220, 25);
        next->setAnimation(0, "animation", true);
        arrow = next;
    }
    swallowTouches(this)->onTouchBegan = [this](Touch*, Event*) {
        tapped();
        return true;
    };
    return true;
}

DialogueLayer::Speaker DialogueLayer::speakerOf(const char* name, const char* portrait, const char* plate,
                                                float entranceX) {
    Speaker speaker{
        find<Text>(root, name), find<ImageView>(root, portrait), find(root, plate), {}, entranceX};
    if (speaker.name) speaker.name->setString("");
    if (speaker.portrait) speaker.home = speaker.portrait->getPosition();
    return speaker;
}

void DialogueLayer::Speaker::show(bool shown) const {
    if (name) name->setVisible(shown);
    if (portrait) portrait->setVisible(shown);
    if (plate) plate->setVisible(shown);
}

void DialogueLayer::SetDialogueContent(const std::string& line, const std::string& cardId,
                                       const std::string& side) {
    if (!root || !text || !hero.name || !npc.name || !hero.portrait || !npc.portrait) return;
    if (line.empty()) {
        ready = true;
        root->setVisible(false);
        hero.name->setString("");
        npc.name->setString("");
        return;
    }
    hasNewLine = true;
    const bool heroSpeaks = side == "0";
    const Speaker& speaker = heroSpeaks ? hero : npc;
    const bool isFirst = speaker.name->getString().empty();
    (heroSpeaks ? npc : hero).show(false);
    for (const Speaker* one : {&hero, &npc})
        one->portrait->stopAllActions();  // the last line may still slide in
    if (heroSpeaks) {
        const Master* player = CGameData::getInstance()->myMaster;
        speaker.show(true);
        speaker.name->setString(player->name);
        fitText(speaker.name.get(), nameWidth);
        speaker.portrait->setPicture(player->picture == 0 ? "zhujue_01_1.png" : "zhujue_02_1.png");
    } else {
        nameCard(cardId);
    }
    ready = true;
    root->setVisible(true);
    text->setString(line);
    appear(speaker, isFirst);
}

// Shows the character who speaks. If the card does not exist, the line appears without a speaker.
void DialogueLayer::nameCard(const std::string& cardId) {
    const CardBase* card = CGameData::getInstance()->getTargetIndexCardBase(cardId);
    npc.show(card);
    if (!card) return;
    npc.name->setString(card->name);
    npc.portrait->setPicture(card->picture + "_card_cha.png");
}

void DialogueLayer::setWordsOpacity(const Speaker& speaker, int opacity) {
    const WeakPtr<Node> parts[] = {textBox, text.get(), arrow, speaker.name.get(), speaker.plate};
    for (Node* part : parts) {
        if (part) part->setOpacity(opacity);
    }
}

void DialogueLayer::appear(const Speaker& speaker, bool isFirst) {
    setWordsOpacity(speaker, isFirst ? 0 : 255);
    speaker.portrait->setPosition(speaker.home + Vec2(isFirst ? speaker.entranceX : 0, 0));
    if (!isFirst) return;
    ready = false;
    speaker.portrait->runAction(sequence(moveTo(0.5f, speaker.home),
                                         call([this, &speaker] { setWordsOpacity(speaker, 255); }),
                                         wait(0.5f), call([this] { ready = true; })));
}

void DialogueLayer::tapped() {
    if (closing || !ready) return;
    closing = true;
    hasNewLine = false;
    runAction(sequence(wait(0.2f), call([this] { closeOrStay(); })));
    GuankaBase* script = listener.get();
    listener = nullptr;  // before the call, because the script may set itself as listener again
    if (script) script->doNext();
}

void DialogueLayer::closeOrStay() {
    if (!hasNewLine) return SystemManager::getInstance()->DetachDialogue();
    closing = false;
}
