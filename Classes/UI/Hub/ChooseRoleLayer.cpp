// The screen on which a new player chooses a portrait and a name.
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

constexpr const char* pictureSheets[] = {"denglu1", "denglu2"};  // only loaded while this screen is open
constexpr int diceTag = 0, firstPortraitTag = 1;
constexpr int longestName = 15;        // in code points; the server rejects longer names
constexpr Vec2 slideDistance{250, 0};  // of a portrait that slides in or out
constexpr float slideSeconds = 0.1f, smallScale = 0.2f, arrivalSeconds = 0.8f;

// The light effects. Their numbers are also the tags of the animations.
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
    float scale = 1;
    bool loops = true;
};
constexpr Effect allEffects[] = {
    {Dice, "interface_login_main02", {-8, 74}},
    {.kind = Arrival, .spine = "interface_login_main03", .place = {667, 0}, .loops = false},
    {Ground, "interface_login_main04", {667, 0}},
    {Mist, "interface_login_main05", {667, 40}},
    {Embers, "interface_login_main06", {667, 20}},
    {.kind = ManGlow, .spine = "interface_login_nan03", .place = {125, 435}, .scale = 5},
    {WomanGlow, "interface_login_nv01", {340, 385}},
    {ManHand, "interface_login_nan02", {125, 565}},
    {ManHead, "interface_login_nan01", {320, 690}},
    {.kind = WomanHead, .spine = "interface_login_nv02", .place = {348, 559}, .scale = 0.6f},
    {WomanHand, "interface_login_nv02", {403, 435}},
};

// The portraits, with their buttons and selection marks. The server receives the index of the chosen
// portrait.
struct Portrait {
    const char *picture, *button, *mark;
    RoleEffect effects[3];
};
constexpr Portrait portraits[] = {
    {"zhujue_01.png", "btn_WOMAN", "Image_YX1", {WomanGlow, WomanHead, WomanHand}},
    {"zhujue_02.png", "btn_MAN", "Image_YX2", {ManGlow, ManHead, ManHand}}};
constexpr int firstPortrait = 0;

int codePointCount(const std::string& utf8) {
    constexpr auto isStart = [](char byte) { return (static_cast<unsigned char>(byte) & 0xC0) != 0x80; };
    return static_cast<int>(std::ranges::count_if(utf8, isStart));
}

}  // namespace

ChooseRoleLayer* ChooseRoleLayer::create() {
    return make<ChooseRoleLayer>();
}

ChooseRoleLayer::~ChooseRoleLayer() {
    for (const char* sheet : pictureSheets) ParseEncryption::getInstance()->removeplist(sheet);
}

bool ChooseRoleLayer::init() {
    if (!Layer::init()) return false;
    AudioManager::getInstance()->PlayBackgroundMusic("bgm_login.mp3");
    for (const char* sheet : pictureSheets) ParseEncryption::getInstance()->ParseIMG(sheet, false, false);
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
    addPortraitButtons(panel);
    if (portraitImage) {
        portraitImage->setPicture(portraits[firstPortrait].picture);
        portraitHome = portraitImage->getPosition();
    }
    roleEffectShow(firstPortrait);
    choose(firstPortrait);
    addNameBox();
    bindClick(panel, "btn_KSLC", {this, &ChooseRoleLayer::chooseOverBack});
    bindQuietClick(panel, "btn_FH", [this](Ref* sender) { callBack(sender); });
}

void ChooseRoleLayer::addPortraitButtons(Node* panel) {
    static_assert(std::size(portraits) == std::tuple_size_v<decltype(marks)>);
    for (size_t i = 0; i < marks.size(); ++i) {
        const int tag = firstPortraitTag + static_cast<int>(i);
        Widget* button = bindClick(panel, portraits[i].button, {this, &ChooseRoleLayer::chooseRoleBack}, tag);
        if (auto* face = dynamic_cast<Button*>(button)) face->setPressedActionEnabled(false);
        marks[i] = find(panel, portraits[i].mark);
    }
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

// Handles the buttons of both portraits, and the dice, which suggest a name.
void ChooseRoleLayer::chooseRoleBack(Ref* sender) {
    const int tag = static_cast<Node*>(sender)->getTag();
    if (tag == diceTag) return suggestName();
    changePortrait(tag - firstPortraitTag);
}

void ChooseRoleLayer::changePortrait(int portrait) {
    if (portrait == chosen || !portraitImage) return;
    choose(portrait);
    slideInChosen();
    playArrival();
}

void ChooseRoleLayer::choose(int portrait) {
    chosen = portrait;
    for (size_t i = 0; i < marks.size(); ++i) {
        if (marks[i]) marks[i]->setVisible(static_cast<int>(i) == portrait);
    }
}

// The old portrait slides out to the right, then the new one slides in from the left. A tap during the
// animation restarts it.
void ChooseRoleLayer::slideInChosen() {
    portraitImage->stopAllActions();
    portraitImage->setPosition(portraitHome);
    portraitImage->setOpacity(255);
    portraitImage->setScale(1);
    auto* slideOut = together(fadeOut(slideSeconds), scaleTo(slideSeconds, smallScale),
                              moveTo(slideSeconds, portraitHome + slideDistance));
    auto* slideIn =
        together(fadeIn(slideSeconds), scaleTo(slideSeconds, 1), moveTo(slideSeconds, portraitHome));
    portraitImage->runAction(sequence(slideOut, call([this] { prepareToSlideIn(); }), slideIn));
}

// Shows the new portrait, still small and transparent, on the left.
void ChooseRoleLayer::prepareToSlideIn() {
    portraitImage->setPicture(portraits[chosen].picture);
    portraitImage->setScale(smallScale);
    portraitImage->setOpacity(0);
    portraitImage->setPosition(portraitHome - slideDistance);
    roleEffectShow(chosen);
}

// Plays a flash for the new portrait. The flash replaces the light on the ground for a moment.
void ChooseRoleLayer::playArrival() {
    removeEffect(Ground);
    removeEffect(Arrival);
    const auto endFlash = [this] {
        removeEffect(Arrival);
        effectShow(Ground, effectHolder);
    };
    Spine* flash = effectShow(Arrival, effectHolder);
    if (!flash) return endFlash();
    flash->callAfter(arrivalSeconds, endFlash);  // does not run if another flash has replaced this one
}

// --- The light effects

// Replaces the effects of the old portrait with those of the new one.
void ChooseRoleLayer::roleEffectShow(int portrait) {
    for (const Portrait& one : portraits) {
        for (const RoleEffect effect : one.effects) removeEffect(effect);
    }
    for (const RoleEffect effect : portraits[portrait].effects) effectShow(effect, portraitImage);
}

Spine* ChooseRoleLayer::effectShow(int kind, Node* parent) {
    const auto* effect = std::ranges::find(allEffects, kind, &Effect::kind);
    if (effect == std::end(allEffects) || !parent) return nullptr;
    Spine* spine =
        playSpine(effect->spine, parent,
                  {.place = effect->place, .scale = effect->scale, .isLight = true, .loops = effect->loops});
    if (!spine) return nullptr;
    spine->setTag(kind);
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
    const bool isTooLong = codePointCount(name) > longestName;
    if (isTooLong) return CreateTIPLayer(textOf("key592"));  // "This name is too long: 15 letters at most."
    CGameData::getInstance()->isNewPlayer = false;
    RequestData::getInstance()->send_chooseRoleOk(name, chosen);
}

// Returns to the login screen.
void ChooseRoleLayer::callBack(Ref*) {
    SceneManager::getInctanse()->RunScece(Stage::Login);
}

// Returns half the number of code points, as expected by the apps that use the game as a library.
int utf8CharCount(const char* text) {
    return codePointCount(text) / 2;
}
