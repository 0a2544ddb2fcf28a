// A pop-up with everything about one card. This file shows the card's picture and values and the player's
// money, and handles the server's replies. The tabs and the button at the bottom are in the other files in
// this folder.

#include "UI/Collection/Cardmoreinfolayer.h"

#include <utility>

#include "CoreFight/Cards/CardSprite.h"
#include "Parse/CGameData.h"
#include "Tools/ParseEncryption.h"
#include "UI/CardFace.h"
#include "UI/Collection/CardPopupParts.h"
#include "UI/Collection/watchmoreleyer.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/base/NotificationCenter.h"
#include "engine/draw/ColorLayer.h"
#include "engine/scene/Actions.h"
#include "engine/scene/Touch.h"
#include "engine/skeleton/Spine.h"
#include "engine/ui/Text.h"
#include "engine/ui/Widget.h"

namespace {

constexpr Rect faceArea{78, 180, 320, 540};
constexpr int pauseTag = 1;

}  // namespace

Cardmoreinfolayer* Cardmoreinfolayer::create(int cardNumber, int mode, Callback callback) {
    return make<Cardmoreinfolayer>(cardNumber, mode, callback);
}

bool Cardmoreinfolayer::init(int number, int openedFrom, Callback whenChanged) {
    if (!Layer::init()) return false;
    ParseEncryption::getInstance()->ParseIMG("fightRES1");
    cardNumber = number;
    mode = openedFrom;
    callback = whenChanged;
    Datahandle();  // finds `card`
    goOnWithGuide();
    auto* center = NotificationCenter::getInstance();
    // The first message follows a summoning, the second one a level-up or a release of copies.
    center->addObserver(this, &Cardmoreinfolayer::callCardBack, "UpDateCardCallback");
    center->addObserver(this, &Cardmoreinfolayer::Updatacallback, "UpDateCardCall");
    center->addObserver(this, &Cardmoreinfolayer::removeMe, "removecardmore");
    center->addObserver(this, &Cardmoreinfolayer::refused, "cmd_connecterrornotback");
    cardLayerCsb();
    swallowTouches(this)->onTouchEnded = [this](Touch* touch, Event*) { touchEnded(touch->getLocation()); };
    return true;
}

// --- The frame

void Cardmoreinfolayer::cardLayerCsb() {
    removeAllChildren();
    effects.clear();
    tab = shownSkill = none;
    addChild(ColorLayer::create({0, 0, 0, 200}));
    Node* root = addLayout(this, "shengji.csb");
    setMidNode(root);  // fades as it closes
    addFace(root);
    bindClick(root, "btn_skillFH", [this](Ref*) { exitLayer({this, &Cardmoreinfolayer::exitCb}); });
    for (const char* unused : {"btn_Left", "btn_Right"}) hide(root, unused);
    addMoney(root);

    // Without tabs, there is room for the card's story.
    const CardPopupParts parts = CardPopupParts::of(mode);
    const CardBase* definition = CGameData::getInstance()->getTargetIndexCardBase(cardIdOf(cardNumber));
    setText(root, "Text_MS", definition && parts.tabs == 0 ? definition->description : "");
    addOrnaments(root);
    addTabs(root);
    addBottom(root);
    chooseNowLayer(Details);
}

// "Image_TIEL0" to "Image_TIEL7" are two ornaments for each tab. The last two ornaments belong to the button
// at the bottom.
void Cardmoreinfolayer::addOrnaments(Node* root) {
    const CardPopupParts parts = CardPopupParts::of(mode);
    for (int i = 0; i < 2 * tabCount; ++i) setShown(root, format("Image_TIEL%d", i), parts.hasTab(i / 2));
    for (const char* ornament : {"Image_TIEL8", "Image_TIEL9"}) setShown(root, ornament, parts.hasButton);
}

void Cardmoreinfolayer::addMoney(Node* root) {
    const bool hasMoney = CardPopupParts::of(mode).hasMoney;
    for (const char* part : {"btn_QJ", "btn_HJ", "Text_M", "Text_H", "sp_M", "sp_H"}) {
        setShown(root, part, hasMoney);
    }
    if (!hasMoney) return;
    setMoneyText(find<Text>(root, "Text_M"));
    setHeroSoulText(find<Text>(root, "Text_H"));
    bindClick(root, "btn_QJ", [](Ref*) { openShop(ShopTab::Gold); });
    bindClick(root, "btn_HJ", [](Ref*) { openShop(ShopTab::Souls); });
}

void Cardmoreinfolayer::addFace(Node* root) {
    Node* place = find(root, "FileNode_kapai0");
    Node* layout = place ? addLayout(place, "shengji_L.csb") : nullptr;
    face = layout;
    hide(layout, "Image_JL");
    if (!card) return;
    CardFace::ofOwned(card).show(layout);
    const bool hasCopies = CardPopupParts::of(mode).hasCopies && !lent;
    if (!hasCopies) CardFace::hideCopies(layout);
    if (isMaxLevel()) showGoldenFace();
    const CurentCityData* city = CGameData::getInstance()->getTargetIndexCurentCityData(card->camp);
    if (city) setText(root, "Text_ZY", city->name);
    setPicture(root, "Image_JQ", format("tuteng_%d.png", card->camp));
}

void Cardmoreinfolayer::setCardInfo() {
    if (card && face) CardFace::ofOwned(card).showValues(face);
}

// Marks a card that has reached the highest level.
void Cardmoreinfolayer::showGoldenFace() {
    if (!face) return;
    constexpr Color3B brown{94, 42, 0};
    constexpr Color4B gold{255, 226, 150, 255};
    setPicture(face, "bnt_BG", "pic_kapai1.png");
    setShown(face, "Image_JL", true);
    if (auto* name = find<Text>(face.get(), "lable_NAME")) {
        name->setTextColor(brown);
        name->enableOutline(gold, 1);
    }
}

// --- Effects above the card, until the next tap on a button

Spine* Cardmoreinfolayer::playEffect(const std::string& name, Vec2 place) {
    Spine* effect = CREATE_CARD_SPINE(name, this);
    if (!effect) return nullptr;
    effect->setPosition(place);
    effect->playOnce("animation");
    effects.emplace_back(effect);
    return effect;
}

void Cardmoreinfolayer::removeAllEffect() {
    for (const WeakPtr<Spine>& effect : std::exchange(effects, {})) {
        if (effect) effect->removeFromParent();
    }
}

// --- Touches and replies

void Cardmoreinfolayer::touchEnded(Vec2 place) {
    if (faceArea.contains(place)) {
        if (canOpenPicture && mode != OtherForm) addChild(watchmoreleyer::create(cardNumber));
    } else if (mode == ToSummon) {
        removeFromParent();  // without the callback, because nothing has changed
    }
}

// Closes the pop-up. If a handbook has opened it, the handbook redraws its cards.
void Cardmoreinfolayer::exitCb(Ref*) {
    const RefPtr<Cardmoreinfolayer> held = this;  // the callback may remove the screen that contains it
    const int openedFrom = firstForm ? firstForm->mode : mode;
    if (openedFrom == OfHandbook || openedFrom == ToSummon) callback(nullptr);
    if (openedFrom == OfPicker) post("Updatehandbook");
    removeFromParent();
}

// `GetNewCardLayer` has shown the card that the player has summoned here.
void Cardmoreinfolayer::removeMe(Ref*) {
    removeFromParent();
}

// The server has refused a request, so the player can try again.
void Cardmoreinfolayer::refused(Ref*) {
    endPause();
}

// The server has levelled up the card or released copies.
void Cardmoreinfolayer::Updatacallback(Ref*) {
    const RefPtr<Cardmoreinfolayer> held = this;  // the callback may remove the screen that contains it
    Datahandle();
    const bool canHaveSentRequest = card && CardPopupParts::of(mode).hasTab(LevelUp);
    if (!canHaveSentRequest) return;  // the reply belongs to another pop-up
    callback(nullptr);
    const bool isTeamOpen = mode == OfPicker || mode == OfTeam;
    const bool canTabChangeCard = tab == LevelUp || tab == Decompose;
    // Updates this card in the team.
    if (isTeamOpen && canTabChangeCard) post("afterdesupdatearm", card.get());
    if (card->num <= 0) return setDecomPoseIsNumZero();
    if (tab == LevelUp) setLevelUp();
    if (tab == Decompose) setDecomPose();
}

// --- The pause after a level-up or a release, so that the player can read the new values

void Cardmoreinfolayer::showResultFor(float seconds) {
    trade = Trade::ShowingResult;
    showTrade();
    stopActionByTag(pauseTag);
    Action* end = sequence(wait(seconds), call([this] { endPause(); }));
    end->setTag(pauseTag);
    runAction(end);
}

void Cardmoreinfolayer::endPause() {
    trade = Trade::Ready;
    showTrade();
    stopActionByTag(pauseTag);
}

// Darkens the level-up button while the tab shows a result, but not while it waits for a reply.
void Cardmoreinfolayer::showTrade() {
    auto* levelUp = findIfAny<Widget>(panel.get(), "btn_SJ");
    if (levelUp) levelUp->setBright(trade != Trade::ShowingResult);
}
