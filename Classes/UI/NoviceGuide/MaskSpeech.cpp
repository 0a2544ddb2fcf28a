// The words of the tutorial's guide, on the mask. They appear in a box with the guide's portrait, or in a
// speech bubble next to the thing that they are about. Both exist in a left and a right version.

#include <algorithm>
#include <cstdlib>

#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "Tools/StringTools.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/scene/Actions.h"
#include "engine/ui/ImageView.h"
#include "engine/ui/Text.h"

namespace {

// Returns the portrait for the number of a speaker: 0 to 3 are the tutorial's characters, and any higher
// number is the player.
std::string portraitOf(const std::string& number) {
    constexpr int lastCharacter = 3, firstPlayer = 4, secondPlayer = 5;
    int person = std::max(std::atoi(number.c_str()), 0);
    if (person > lastCharacter) {
        person = CGameData::getInstance()->myMaster->picture == 0 ? firstPlayer : secondPlayer;
    }
    return format("pic_xinshoutouxiang0%d.png", person);
}

// Reads a position like "585,400".
std::optional<Vec2> placeFrom(const std::string& text) {
    const auto numbers = StringTools::splitString(text, ",");
    if (numbers.size() != 2 || numbers[0].empty() || numbers[1].empty()) return {};
    auto number = [&](size_t i) { return static_cast<float>(std::atoi(numbers[i].c_str())); };
    return Vec2(number(0), number(1));
}

const char* layoutOfBox(bool isRight) {
    return isRight ? "XinShouYinDao4.csb" : "XinShouYinDao1.csb";
}

const char* layoutOfBubble(bool isRight) {
    return isRight ? "XinShouYinDao2.csb" : "XinShouYinDao5.csb";
}

}  // namespace

// Shows a text from the table of the guide's texts:
// - "text|left|right" in a box. `left` or `right` is the number of the speaker's portrait.
// - "text$left$right" in a speech bubble. `left` or `right` is the position of the bubble.
// If all three parts are empty, the box or the bubble disappears. A text without a side is ignored.
void MaskLayer::SetDialogueContentForType(const std::string& spec) {
    const bool isBox = spec.find('|') != spec.npos;
    const bool isBubble = spec.find('$') != spec.npos;
    if (!isBox && !isBubble) return;
    auto parts = StringTools::splitString(spec, isBox ? "|" : "$");
    parts.resize(3);
    if (isBox) {
        SetDialogueContentNew(parts[0], parts[1], parts[2]);
    } else {
        SetDialogueContentNewForAirCell(parts[0], parts[1], parts[2]);
    }
}

void MaskLayer::SetDialogueContentNew(const std::string& text, const std::string& left,
                                      const std::string& right) {
    if (!openSpeech(Speech::Box, text, left, right)) return;
    const std::string& speaker = guideSpeakerRight ? right : left;  // `openSpeech` has chosen the side
    if (guidePortrait) guidePortrait->setPicture(portraitOf(speaker));
    setSpeech(text);
}

void MaskLayer::SetDialogueContentNewForAirCell(const std::string& text, const std::string& left,
                                                const std::string& right) {
    if (!openSpeech(Speech::Bubble, text, left, right)) return;
    setSpeech(text);
    Node* bubble = find(guideDialogue.get(), "Panel_4");
    if (!bubble) return;
    const std::string& position = guideSpeakerRight ? right : left;  // `openSpeech` has chosen the side
    if (const auto place = placeFrom(position)) bubble->setPosition(*place);
    bubble->setScale(0.1f);
    bubble->runAction(sequence(scaleTo(0.15f, 1.2f), scaleTo(0.1f, 1.f)));
}

// Opens the box or the bubble for a text, unless it is already open on this side. Returns false if there is
// nothing to show or no mask.
bool MaskLayer::openSpeech(Speech kind, const std::string& text, const std::string& left,
                           const std::string& right) {
    const bool hasSide = !left.empty() || !right.empty();
    if (!hasSide) {
        if (text.empty()) DetachDialogueNew();
        return false;
    }

    // If the table names a speaker on both sides, the words stay on the side of the previous text.
    const bool hasBothSides = !left.empty() && !right.empty();
    const bool isRight = hasBothSides ? guideSpeakerRight : !right.empty();
    const bool isBubble = kind == Speech::Bubble;
    if (isRight != guideSpeakerRight || isBubble != guideBubbleShown) DetachDialogueNew();
    guideSpeakerRight = isRight;
    guideBubbleShown = isBubble;
    if (!maskRoot) return false;
    if (guideDialogue) return true;

    constexpr int speechZ = 100;
    guideDialogue = addLayout(maskRoot, isBubble ? layoutOfBubble(isRight) : layoutOfBox(isRight), speechZ);
    guidePortrait = isBubble ? nullptr : find<ImageView>(guideDialogue.get(), "Image_TX");
    guideText = find<Text>(guideDialogue.get(), "Text_NR");
    return true;
}

void MaskLayer::setSpeech(std::string text) {
    // In the guide's texts, "name" stands for the player's name, even inside a longer word. So `tools/tables`
    // rejects texts with words like "names" or "tournament".
    StringTools::__replace(text, "name", CGameData::getInstance()->myMaster->name);
    if (guideText) guideText->setString(text);
    canClick = true;  // a tap can start the next step
}

// Moves the box or the speech bubble.
void MaskLayer::SetDialogueVecNew(Vec2 position) {
    if (guideDialogue) guideDialogue->setPosition(position);
}

void MaskLayer::DetachDialogueNew() {
    if (guideDialogue) guideDialogue->removeFromParent();
    guideDialogue = nullptr;
}
