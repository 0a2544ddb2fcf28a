// The mask's texts: the story box with two speakers, and the guide's own box or speech bubble.
#include <cstdlib>

#include "CoreFight/Cards/CardBase.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "Tools/StringTools.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "UI/ScreenTools.h"
#include "UI/UIBaseLayer.h"
#include "engine/base/Format.h"
#include "engine/scene/Actions.h"
#include "engine/skeleton/Spine.h"
#include "engine/ui/ImageView.h"
#include "engine/ui/Text.h"

namespace {

constexpr int dialogueZ = 100;
constexpr Vec2 outside{800, 0}, arrowPlace{1220, 25}, middle{0.5f, 0.5f};

void setOpacity(std::initializer_list<Node*> nodes, int opacity) {
    for (Node* node : nodes) {
        if (node) node->setOpacity(opacity);
    }
}

// The tutorial's texts use the word "name" only as a placeholder.
std::string insertPlayerName(std::string text) {
    StringTools::__replace(text, "name", CGameData::getInstance()->myMaster->name);
    return text;
}

// Returns the portrait of a speaker. Numbers up to 3 are tutorial characters, higher ones the player.
std::string portraitOf(const std::string& number) {
    int person = std::atoi(number.c_str());
    if (person > 3) person = CGameData::getInstance()->myMaster->picture == 0 ? 4 : 5;
    return format("pic_xinshoutouxiang0%d.png", std::max(person, 0));
}

}  // namespace

// --- The story box

void MaskLayer::AttachDialogue() {
    if (!maskRoot) return;
    DetachDialogue();
    storyDialogue = addLayout(maskRoot, "juqing1.csb", dialogueZ);
    Node* panel = find(storyDialogue.get(), "Panel_tujian");
    storyText = find<Text>(panel, "Text_NR");
    storyBackground = find<ImageView>(panel, "Image_DHBG");
    speakers[0] = {find<ImageView>(panel, "Image_ZJ"), find<ImageView>(panel, "Image_MZBG"),
                   find<Text>(panel, "Text_MZ"), outside * -1};
    speakers[1] = {find<ImageView>(panel, "Image_NPC"), find<ImageView>(panel, "Image_MZBG_0"),
                   find<Text>(panel, "Text_MZ_0"), outside};
    for (Speaker& speaker : speakers) {
        if (speaker.name) speaker.name->setString("");
        if (speaker.portrait) speaker.home = speaker.portrait->getPosition();
    }
    if (Spine* arrow = CREATE_COMMON_SPINE("interface_arrow", storyDialogue, false, middle)) {
        arrow->setPosition(arrowPlace);
        arrow->setLocalZOrder(10);
        arrow->setAnimation(0, "animation", true);
    }
}

void MaskLayer::DetachDialogue() {
    if (storyDialogue) storyDialogue->removeFromParent();
    storyDialogue = nullptr;
}

void MaskLayer::SetDialogueVec(Vec2 position) {
    if (storyDialogue) storyDialogue->setPosition(position);
}

void MaskLayer::SetDialogueContent(const std::string& text, const std::string& leftCardId,
                                   const std::string& rightCardId) {
    if (!storyDialogue) return;
    canClick = true;
    storyDialogue->setVisible(!text.empty());
    if (text.empty()) {
        for (Speaker& speaker : speakers) {
            if (speaker.name) speaker.name->setString("");
        }
        return;
    }
    if (storyText) storyText->setString(text);
    introduce(speakers[0], leftCardId);
    introduce(speakers[1], rightCardId);
}

// Shows the speaker if `cardId` is not empty. A new speaker slides in first, and the player cannot tap the
// line away until then.
void MaskLayer::introduce(Speaker& speaker, const std::string& cardId) {
    if (!speaker.portrait || !speaker.name || !speaker.plate) return;
    const bool isNew = speaker.name->getString().empty(), speaks = !cardId.empty();
    if (isNew) speaker.portrait->stopAllActions();  // it may still be sliding in from the last dialogue
    for (Node* part : {static_cast<Node*>(speaker.portrait), static_cast<Node*>(speaker.plate),
                       static_cast<Node*>(speaker.name)}) {
        part->setVisible(speaks);
    }
    if (!speaks) return;
    if (const CardBase* card = CGameData::getInstance()->getTargetIndexCardBase(cardId)) {
        speaker.name->setString(card->name);
        speaker.portrait->setPicture(card->picture + "_card_cha.png");
        speaker.portrait->setFlippedX(&speaker == &speakers[0]);  // the speakers face each other
    }
    auto showWords = [this, &speaker](int opacity) {
        setOpacity({storyBackground, storyText, speaker.name, speaker.plate}, opacity);
    };
    showWords(isNew ? 0 : 255);
    speaker.portrait->setPosition(isNew ? speaker.home + speaker.entrance : speaker.home);
    if (!isNew) return;
    canClick = false;
    speaker.portrait->runAction(sequence(moveTo(0.5f, speaker.home), call([showWords] { showWords(255); }),
                                         wait(0.5f), call([this] { canClick = true; })));
}

// --- The guide's box or speech bubble

// Shows "text|left|right" in a box, where `left` or `right` is the number of the speaker's portrait, and
// "text$left$right" in a speech bubble, where `left` or `right` is its position.
void MaskLayer::SetDialogueContentForType(const std::string& spec) {
    const bool isBox = spec.find('|') != spec.npos;
    if (!isBox && spec.find('$') == spec.npos) return;
    auto parts = StringTools::splitString(spec, isBox ? "|" : "$");
    parts.resize(3);
    if (isBox) {
        SetDialogueContentNew(parts[0], parts[1], parts[2]);
    } else {
        SetDialogueContentNewForAirCell(parts[0], parts[1], parts[2]);
    }
}

// Removes the old box if the new text needs a different one. False if there is nothing to show. If both sides
// have a speaker, the box stays on its side.
bool MaskLayer::prepareSpeech(const std::string& text, const std::string& left, const std::string& right,
                              bool isBubble) {
    if (left.empty() && right.empty()) {
        if (text.empty()) DetachDialogueNew();
        return false;
    }
    const bool isRight = left.empty() || (!right.empty() && guideSpeakerRight);
    const bool needsOtherBox = isRight != guideSpeakerRight || isBubble != guideBubbleShown;
    guideSpeakerRight = isRight;
    guideBubbleShown = isBubble;
    if (needsOtherBox) DetachDialogueNew();
    return maskRoot;
}

void MaskLayer::SetDialogueContentNew(const std::string& text, const std::string& left,
                                      const std::string& right) {
    if (!prepareSpeech(text, left, right, false)) return;
    if (!guideDialogue) {
        guideDialogue =
            addLayout(maskRoot, guideSpeakerRight ? "XinShouYinDao4.csb" : "XinShouYinDao1.csb", dialogueZ);
        guidePortrait = find<ImageView>(guideDialogue.get(), "Image_TX");
        guideText = find<Text>(guideDialogue.get(), "Text_NR");
    }
    if (guidePortrait) guidePortrait->setPicture(portraitOf(guideSpeakerRight ? right : left));
    if (guideText) guideText->setString(insertPlayerName(text));
    canClick = true;
}

void MaskLayer::SetDialogueContentNewForAirCell(const std::string& text, const std::string& left,
                                                const std::string& right) {
    if (!prepareSpeech(text, left, right, true)) return;
    if (!guideDialogue) {
        guideDialogue =
            addLayout(maskRoot, guideSpeakerRight ? "XinShouYinDao2.csb" : "XinShouYinDao5.csb", dialogueZ);
        guidePortrait = nullptr;
        guideText = find<Text>(guideDialogue.get(), "Text_NR");
    }
    Node* bubble = find(guideDialogue.get(), "Panel_4");
    const auto place = StringTools::splitString(guideSpeakerRight ? right : left, ",");
    if (!bubble) return;
    bubble->setScale(0.1f);
    bubble->runAction(sequence(scaleTo(0.15f, 1.2f), scaleTo(0.1f, 1.f)));
    if (place.size() != 2 || place[0].empty() || place[1].empty()) return;
    bubble->setPosition(static_cast<float>(std::atoi(place[0].c_str())),
                        static_cast<float>(std::atoi(place[1].c_str())));
    if (guideText) guideText->setString(insertPlayerName(text));
    canClick = true;
}

void MaskLayer::SetDialogueVecNew(Vec2 position) {
    if (guideDialogue) guideDialogue->setPosition(position);
}

void MaskLayer::DetachDialogueNew() {
    if (guideDialogue) guideDialogue->removeFromParent();
    guideDialogue = nullptr;
}
