// The dialogue box for stories during a battle. It shows one line with its speaker. After a tap, the battle's
// script shows the next line, or the box closes.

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

constexpr Color4B night{0, 0, 0, 130};
constexpr const char* heroSide = "0";

}  // namespace

DialogueLayer* DialogueLayer::create() {
    return make<DialogueLayer>();
}

bool DialogueLayer::init() {
    if (!Layer::init()) return false;
    // The battle waits until `SystemManager::DetachDialogue` resumes it.
    if (Layer* screen = SceneManager::getInctanse()->m_curLayer) screen->pause();
    root = addLayout(this, "juqing1.csb", 100);
    root->addChild(ColorLayer::create(night), -1);
    text = find<Text>(root, "Text_NR");
    textBox = find(root, "Image_DHBG");
    constexpr float slideDistance = 800;
    hero = findSpeaker("Text_MZ", "Image_ZJ", "Image_MZBG", -slideDistance);
    npc = findSpeaker("Text_MZ_0", "Image_NPC", "Image_MZBG_0", slideDistance);
    arrow = playSpine("interface_arrow", root, {.place = Vec2(1220, 25), .z = 10, .loops = true});
    swallowTouches(this)->onTouchBegan = [this](Touch*, Event*) {
        tapped();
        return true;
    };
    return true;
}

DialogueLayer::Speaker DialogueLayer::findSpeaker(const char* name, const char* portrait, const char* plate,
                                                  float entranceX) {
    Speaker speaker{.name = find<Text>(root, name),
                    .portrait = find<ImageView>(root, portrait),
                    .plate = find(root, plate),
                    .entranceX = entranceX};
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
    mayContinue = true;  // set before the check, so that a tap closes even an incomplete box
    if (!text || !hero.name || !npc.name || !hero.portrait || !npc.portrait) return;
    root->setVisible(!line.empty());
    if (line.empty()) {
        // Both speakers slide in again with their next line.
        hero.isOnStage = false;
        npc.isOnStage = false;
        return;
    }
    if (answer == Answer::Awaited) answer = Answer::NewLine;  // so `continueOrClose` keeps the box open
    text->setString(line);
    for (const Speaker* one : {&hero, &npc}) {
        one->portrait->stopAllActions();  // the speaker of the last line may still be sliding in
        one->show(false);
    }
    Speaker& speaker = side == heroSide ? introduceHero() : introduceCard(cardId);
    setWordsOpacity(speaker, 255);
    speaker.portrait->setPosition(speaker.home);
    if (!speaker.isOnStage) slideIn(speaker);
}

DialogueLayer::Speaker& DialogueLayer::introduceHero() {
    const Master* player = CGameData::getInstance()->myMaster;
    hero.show(true);
    hero.name->setString(player->name);
    fitText(hero.name.get(), 300);
    hero.portrait->setPicture(player->picture == 0 ? "zhujue_01_1.png" : "zhujue_02_1.png");
    return hero;
}

// If the card does not exist, the line appears without a speaker.
DialogueLayer::Speaker& DialogueLayer::introduceCard(const std::string& cardId) {
    const CardBase* card = CGameData::getInstance()->getTargetIndexCardBase(cardId);
    if (!card) return npc;
    npc.show(true);
    npc.name->setString(card->name);
    npc.portrait->setPicture(card->picture + "_card_cha.png");
    return npc;
}

void DialogueLayer::setWordsOpacity(const Speaker& speaker, int opacity) {
    const std::initializer_list<Node*> parts{textBox, text, arrow, speaker.name, speaker.plate};
    for (Node* part : parts) {
        if (part) part->setOpacity(opacity);
    }
}

// Slides in the portrait and then shows the words. Until the player has had time to read them, a tap does
// nothing.
void DialogueLayer::slideIn(Speaker& speaker) {
    constexpr float slideSeconds = 0.5f, readingSeconds = 0.5f;
    speaker.isOnStage = true;
    mayContinue = false;
    setWordsOpacity(speaker, 0);
    speaker.portrait->setPosition(speaker.home + Vec2(speaker.entranceX, 0));
    speaker.portrait->runAction(sequence(moveTo(slideSeconds, speaker.home),
                                         call([this, &speaker] { setWordsOpacity(speaker, 255); }),
                                         wait(readingSeconds), call([this] { mayContinue = true; })));
}

// The script can answer a tap with another line. If it does not, the box closes.
void DialogueLayer::tapped() {
    if (answer != Answer::NotAsked || !mayContinue) return;
    constexpr float secondsForScript = 0.2f;  // a script may show the next line a little later
    answer = Answer::Awaited;
    callAfter(secondsForScript, [this] { continueOrClose(); });
    GuankaBase* script = listener.get();
    listener = nullptr;  // cleared before the call, because the script may set itself as listener again
    if (script) script->doNext();
}

void DialogueLayer::continueOrClose() {
    const bool hasNewLine = answer == Answer::NewLine;
    answer = Answer::NotAsked;
    if (!hasNewLine) SystemManager::getInstance()->DetachDialogue();
}
