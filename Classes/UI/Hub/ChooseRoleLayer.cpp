#include "UI/Hub/ChooseRoleLayer.h"

#include <algorithm>
#include <cstring>

#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "SceneManager.h"
#include "Tools/AudioManager.h"
#include "Tools/ParseEncryption.h"
#include "UI/ScreenTools.h"
#include "engine/scene/Actions.h"
#include "engine/skeleton/Spine.h"
#include "engine/ui/Button.h"
#include "engine/ui/ImageView.h"

namespace {

enum Portrait { Woman, Man };
constexpr const char* portraits[] = {"zhujue_01.png", "zhujue_02.png"};
constexpr const char* portraitButtons[] = {"btn_WOMAN", "btn_MAN"};
constexpr const char* portraitMarks[] = {"Image_YX1", "Image_YX2"};
constexpr int diceTag = 0, firstPortraitTag = 1;
constexpr int longestName = 15;        // in characters; the server accepts no longer names
constexpr Vec2 slideDistance{250, 0};  // of a portrait that comes or leaves

enum RoleEffect {
    Dice = 1,
    Arrival,
    Ground,
    Mist,
    Embers,
    ManGlow,
    WomanGlow,
    ManHand,
    ManHead,
    WomanHead,
    WomanHand
};

struct Effect {
    RoleEffect kind;
    const char* spine;
    Vec2 place;
    bool loops = true;
    float scale = 1;
};
constexpr Effect allEffects[] = {
    {Dice, "interface_login_main02", {-8, 74}},
    {Arrival, "interface_login_main03", {667, 0}, false},
    {Ground, "interface_login_main04", {667, 0}},
    {Mist, "interface_login_main05", {667, 40}},
    {Embers, "interface_login_main06", {667, 20}},
    {ManGlow, "interface_login_nan03", {125, 435}, true, 5},
    {WomanGlow, "interface_login_nv01", {340, 385}},
    {ManHand, "interface_login_nan02", {125, 565}},
    {ManHead, "interface_login_nan01", {320, 690}},
    {WomanHead, "interface_login_nv02", {348, 559}, true, 0.6f},  // the hand's effect, but smaller
    {WomanHand, "interface_login_nv02", {403, 435}},
};

}  // namespace

int utf8CharCount(const char* text) {
    int characters = 0;
    for (; *text; ++text) characters += (static_cast<unsigned char>(*text) & 0xC0) != 0x80;
    return characters / 2;  // `chooseOverBack` takes this into account
}

ChooseRoleLayer* ChooseRoleLayer::create() {
    return make<ChooseRoleLayer>();
}

ChooseRoleLayer::~ChooseRoleLayer() {
    for (const char* sheet : {"denglu1", "denglu2"}) ParseEncryption::getInstance()->removeplist(sheet);
}

bool ChooseRoleLayer::init() {
    if (!Layer::init()) return false;
    AudioManager::getInstance()->PlayBackgroundMusic("bgm_login.mp3");
    for (const char* sheet : {"denglu1", "denglu2"}) {
        ParseEncryption::getInstance()->ParseIMG(sheet, false, false);
    }
    initCsb();
    return true;
}

void ChooseRoleLayer::initCsb() {
    Node* layout = addLayout(this, "xuanzejuese.csb");
    Node* panel = find(layout, "Panel_tujian");
    setText(panel, "Text_KSLC", textOf("key589"));  // "I do!"
    effectHolder = find(layout, "Node_1");
    portraitImage = find<ImageView>(panel, "Image_JSRWH");
    if (Node* dice = bindClick(panel, "btn_SJ", {this, &ChooseRoleLayer::chooseRoleBack}, diceTag)) {
        effectShow(Dice, dice);
    }
    effectShow(Mist, layout);
    effectShow(Embers, layout);
    effectShow(Ground, effectHolder);
    for (int i = 0; i < 2; ++i) {
        Widget* button = bindClick(panel, portraitButtons[i], {this, &ChooseRoleLayer::chooseRoleBack},
                                   firstPortraitTag + i);
        if (auto* face = dynamic_cast<Button*>(button)) face->setPressedActionEnabled(false);
        marks[static_cast<size_t>(i)] = find(panel, portraitMarks[i]);
    }
    if (portraitImage) {
        portraitImage->setPicture(portraits[Woman]);
        portraitHome = portraitImage->getPosition();
    }
    roleEffectShow(Woman);
    choose(Woman);
    addNameBox();
    bindClick(panel, "btn_KSLC", {this, &ChooseRoleLayer::chooseOverBack});
    bindQuietClick(panel, "btn_FH", [this](Ref* sender) { callBack(sender); });
}

void ChooseRoleLayer::addNameBox() {
    EditBox* box = EditBox::create({265, 45}, "touming.png");
    box->setPosition(610, 67);
    box->setFont("msyh.ttf", 28);
    box->setFontColor({87, 188, 255, 255});
    box->setPlaceHolder(textOf("key590"));  // "Your name"
    box->setPlaceholderFont("msyh.ttf", 28);
    box->setMaxLength(/*characters=*/longestName, /*codePoints=*/longestName);
    box->setDelegate(this);
    addChild(box);
    nameBox = box;
    suggestName();
}

void ChooseRoleLayer::suggestName() {
    const auto& names = CGameData::getInstance()->randomNames;
    if (!nameBox || names.empty()) return;
    if (nextSuggestion >= names.size()) nextSuggestion = 0;
    nameBox->closeKeyboard();
    nameBox->suggest(names[nextSuggestion]);
    ++nextSuggestion;
}

// --- The portrait

// Handles the dice, which suggest a name, and the buttons of both portraits.
void ChooseRoleLayer::chooseRoleBack(Ref* sender) {
    const int tag = static_cast<Node*>(sender)->getTag();
    if (tag == diceTag) return suggestName();
    const int portrait = tag - firstPortraitTag;
    if (portrait == chosen || !portraitImage) return;
    choose(portrait);
    slideInChosen();
    playArrival();
}

// The old portrait slides out to the right, then the new one slides in from the left. A tap during a change
// restarts the change.
void ChooseRoleLayer::slideInChosen() {
    portraitImage->stopAllActions();
    portraitImage->setPosition(portraitHome);
    portraitImage->setOpacity(255);
    portraitImage->setScale(1);
    portraitImage->runAction(
        sequence(together(fadeOut(0.1f), scaleTo(0.1f, 0.2f), moveTo(0.1f, portraitHome + slideDistance)),
                 call([this] { swapPortrait(chosen); }),
                 together(fadeIn(0.1f), scaleTo(0.1f, 1), moveTo(0.1f, portraitHome))));
}

// Replaces the effect on the ground for a moment.
void ChooseRoleLayer::playArrival() {
    removeEffect(Ground);
    removeEffect(Arrival);
    effectShow(Arrival, effectHolder);
    stopAllActions();  // the wait of the previous choice
    runAction(sequence(wait(0.8f), call([this] {
                           removeEffect(Arrival);
                           effectShow(Ground, effectHolder);
                       })));
}

void ChooseRoleLayer::choose(int portrait) {
    chosen = portrait;
    for (size_t i = 0; i < marks.size(); ++i) {
        if (marks[i]) marks[i]->setVisible(static_cast<int>(i) == portrait);
    }
}

void ChooseRoleLayer::swapPortrait(int portrait) {
    portraitImage->setPicture(portraits[portrait]);
    portraitImage->setScale(0.2f);
    portraitImage->setOpacity(0);
    roleEffectShow(portrait);
    portraitImage->setPosition(portraitHome - slideDistance);
}

void ChooseRoleLayer::roleEffectShow(int portrait) {
    const std::array<int, 3> woman{WomanGlow, WomanHead, WomanHand}, man{ManGlow, ManHand, ManHead};
    for (const auto& kinds : {woman, man}) {
        for (int kind : kinds) removeEffect(kind);
    }
    for (int kind : portrait == Woman ? woman : man) effectShow(kind, portraitImage);
}

Spine* ChooseRoleLayer::effectShow(int kind, Node* parent) {
    const auto* effect = std::ranges::find(allEffects, kind, &Effect::kind);
    if (effect == std::end(allEffects) || !parent) return nullptr;
    Spine* spine = CREATE_COMMON_SPINE(effect->spine, parent, true, {0.5f, 0.5f});
    if (!spine) return nullptr;
    spine->setPosition(effect->place);
    spine->setScale(effect->scale);
    spine->setTag(kind);
    spine->setAnimation(0, "animation", effect->loops);
    effects.emplace_back(spine);
    return spine;
}

void ChooseRoleLayer::removeEffect(int kind) {
    std::erase_if(effects, [kind](const WeakPtr<Spine>& effect) {
        if (!effect) return true;
        if (effect->getTag() != kind) return false;
        effect->removeFromParent();
        return true;
    });
}

// --- The name

std::string ChooseRoleLayer::changeInputString(const std::string& text) {
    std::string name = text;
    std::erase_if(name, [](char letter) { return std::strchr("\n\r\t ", letter) != nullptr; });
    return name;
}

void ChooseRoleLayer::editBoxReturn(EditBox* box) {
    box->setText(changeInputString(box->getText()));
}

void ChooseRoleLayer::chooseOverBack(Ref*) {
    const std::string name = nameBox ? changeInputString(nameBox->getText()) : "";
    if (name.empty()) return CreateTIPLayer(textOf("key591"));  // "Tell us your name first, Lamplighter."
    // Both sides are half of a length, rounded down. This finds every name that is too long only if the limit
    // is odd.
    static_assert(longestName % 2 == 1);
    const bool isTooLong = utf8CharCount(name.c_str()) > longestName / 2;
    if (isTooLong) return CreateTIPLayer(textOf("key592"));  // "This name is too long: 15 letters at most."
    CGameData::getInstance()->isNewPlayer = false;
    RequestData::getInstance()->send_chooseRoleOk(name, chosen);
}

void ChooseRoleLayer::callBack(Ref*) {
    RequestData::getInstance()->isLoaded = false;
    SceneManager::getInctanse()->RunScece(Stage::Login);
}
