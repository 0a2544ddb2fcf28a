// The story box of the tutorial's mask. It shows a dialogue between two speakers, one on each side. Each
// speaker slides in with their first line.

#include "CoreFight/Cards/CardBase.h"
#include "Parse/CGameData.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "UI/ScreenTools.h"
#include "engine/scene/Actions.h"
#include "engine/skeleton/Spine.h"
#include "engine/ui/ImageView.h"
#include "engine/ui/Text.h"

namespace {

constexpr size_t left = 0, right = 1;  // indices into `speakers`

void leaveStage(MaskLayer::Speaker& speaker) {
    speaker.isOnStage = false;
    if (speaker.portrait) speaker.portrait->stopAllActions();  // it may still be sliding in
}

}  // namespace

void MaskLayer::AttachDialogue() {
    if (!maskRoot) return;
    DetachDialogue();
    constexpr int dialogueZ = 100;
    storyDialogue = addLayout(maskRoot, "juqing1.csb", dialogueZ);
    Node* panel = find(storyDialogue.get(), "Panel_tujian");
    storyText = find<Text>(panel, "Text_NR");
    storyBackground = find<ImageView>(panel, "Image_DHBG");

    constexpr Vec2 outsideLeft{-800, 0}, outsideRight{800, 0};
    speakers[left] = {.portrait = find<ImageView>(panel, "Image_ZJ"),
                      .plate = find<ImageView>(panel, "Image_MZBG"),
                      .name = find<Text>(panel, "Text_MZ"),
                      .entrance = outsideLeft};
    speakers[right] = {.portrait = find<ImageView>(panel, "Image_NPC"),
                       .plate = find<ImageView>(panel, "Image_MZBG_0"),
                       .name = find<Text>(panel, "Text_MZ_0"),
                       .entrance = outsideRight};
    for (Speaker& speaker : speakers) {
        if (speaker.name) speaker.name->setString("");
        if (speaker.portrait) speaker.home = speaker.portrait->getPosition();
    }
    constexpr Vec2 arrowPlace{1220, 25};
    playSpine("interface_arrow", storyDialogue, {.place = arrowPlace, .z = 10, .loops = true});
}

void MaskLayer::DetachDialogue() {
    if (storyDialogue) storyDialogue->removeFromParent();
    storyDialogue = nullptr;
}

void MaskLayer::SetDialogueVec(Vec2 position) {
    if (storyDialogue) storyDialogue->setPosition(position);
}

// Shows a line. Pass the id of the speaking card for its side, and an empty id for the other side. An empty
// line hides the box and both speakers.
void MaskLayer::SetDialogueContent(const std::string& text, const std::string& leftCardId,
                                   const std::string& rightCardId) {
    if (!storyDialogue) return;
    canClick = true;
    storyDialogue->setVisible(!text.empty());
    if (text.empty()) {
        for (Speaker& speaker : speakers) leaveStage(speaker);
        return;
    }
    if (storyText) storyText->setString(text);
    showSpeaker(speakers[left], leftCardId);
    showSpeaker(speakers[right], rightCardId);
}

// Shows the speaker with the name and the portrait of a card. Without a card, hides the speaker.
void MaskLayer::showSpeaker(Speaker& speaker, const std::string& cardId) {
    if (!speaker.portrait || !speaker.name || !speaker.plate) return;
    const bool speaks = !cardId.empty();
    speaker.portrait->setVisible(speaks);
    speaker.plate->setVisible(speaks);
    speaker.name->setVisible(speaks);
    if (!speaks) return;
    if (const CardBase* card = CGameData::getInstance()->getTargetIndexCardBase(cardId)) {
        speaker.name->setString(card->name);
        speaker.portrait->setPicture(card->picture + "_card_cha.png");
        const bool isLeft = &speaker == &speakers[left];
        speaker.portrait->setFlippedX(isLeft);  // so that the speakers face each other
    }
    if (!speaker.isOnStage) return slideIn(speaker);
    speaker.portrait->setPosition(speaker.home);
    showWords(speaker, 255);
}

// Slides in the portrait and then shows the words. Until the player has had time to read them, a tap does
// nothing.
void MaskLayer::slideIn(Speaker& speaker) {
    constexpr float slideSeconds = 0.5f, readingSeconds = 0.5f;
    speaker.isOnStage = true;
    canClick = false;
    showWords(speaker, 0);
    speaker.portrait->setPosition(speaker.home + speaker.entrance);
    speaker.portrait->runAction(sequence(moveTo(slideSeconds, speaker.home),
                                         call([this, &speaker] { showWords(speaker, 255); }),
                                         wait(readingSeconds), call([this] { canClick = true; })));
}

// Sets the opacity of the line and of the speaker's name.
void MaskLayer::showWords(const Speaker& speaker, int opacity) {
    const std::initializer_list<Node*> parts{storyBackground, storyText, speaker.name, speaker.plate};
    for (Node* part : parts) {
        if (part) part->setOpacity(opacity);
    }
}
