// Shows the cards from a pack. They fly out of the pack face down, the player turns over each one, and then
// confirms.

#include "UI/Draws/showCardslayer.h"

#include <iterator>

#include "Parse/CGameData.h"
#include "Tools/ParseEncryption.h"
#include "UI/Draws/GachaCard.h"
#include "UI/ScreenTools.h"
#include "engine/base/NotificationCenter.h"
#include "engine/draw/ColorLayer.h"
#include "engine/scene/Actions.h"
#include "engine/ui/Button.h"

namespace {

constexpr Vec2 packPlace{895, 335}, panelShift{48, 60};
// Left, right, middle. The server draws at most three cards.
constexpr Vec2 cardPlaces[] = {{270, 405}, {1070, 405}, {670, 405}};
constexpr float secondsBetweenCards = 0.1f, flightSeconds = 0.2f, landingSeconds = 0.1f;

}  // namespace

showCardslayer* showCardslayer::create() {
    return make<showCardslayer>();
}

bool showCardslayer::init() {
    if (!Layer::init()) return false;
    swallowTouches(this);
    ParseEncryption::getInstance()->ParseIMG("fightRES1");
    drawn = CGameData::getInstance()->gachaCards;
    if (drawn.empty()) {
        runAction(call([this] {
            post("removeeffectofgacha");
            leave();
        }));
        return true;
    }
    flash();
    for (size_t card = 0; card < drawn.size(); ++card) addBack(card);
    addConfirm();
    constexpr float secondsUntilReady = 0.6f;  // by then, the three cards of a pack have landed
    callAfter(secondsUntilReady, [this] { phase = Phase::Turning; });
    callAfter(0.5f, continueDrawGuide);  // the guide explains the cards
    return true;
}

void showCardslayer::flash() {
    auto* white = ColorLayer::create({255, 255, 255, 0});
    white->runAction(sequence(fadeTo(0.05f, 200), wait(0.05f), hide()));
    addChild(white);
    auto* dark = ColorLayer::create({0, 0, 0, 0});
    dark->runAction(sequence(wait(0.1f), fadeTo(0.5f, 200)));
    addChild(dark);
}

// Adds a card, face down. It flies from the pack to its place, a little later than the previous one.
void showCardslayer::addBack(size_t index) {
    auto* back = Button::create("kapaiback.png");
    back->setTag(static_cast<int>(index));
    back->setScale(0.2f);
    back->setPosition(packPlace);
    back->setTouchEnabled(true);
    back->onClick([this](Ref* sender) { Cardscallback(sender); });
    addChild(back, cardZ);
    effectShow(BackGlows, back);
    const Vec2 place = index < std::size(cardPlaces) ? cardPlaces[index] : packPlace;
    auto* swell = sequence(scaleTo(flightSeconds, 1.2f), scaleTo(landingSeconds, 1.f));
    back->runAction(sequence(wait(secondsBetweenCards * static_cast<float>(index)),
                             together(easeIn(moveTo(flightSeconds, place), 3), swell)));
}

void showCardslayer::addConfirm() {
    confirm = addLayout(this, "Queding.csb", 10);
    confirm->setVisible(false);
    setText(confirm, "Text_QD", textOf("key503"));  // "OK"
    const Widget* button = keepSize(bindClick(confirm, "btn_ZF", {this, &showCardslayer::closelayer}));
    if (button) confirm->setPosition(667 - button->getContentSize().width / 2, 5);
}

// --- Turning

// Runs when the player taps a card that is face down.
void showCardslayer::Cardscallback(Ref* sender) {
    if (phase != Phase::Turning) return;
    playClick();
    auto* back = static_cast<Widget*>(sender);
    back->setTouchEnabled(false);
    back->setScale(1.2f);
    const Card card = createCard(drawn[static_cast<size_t>(back->getTag())]);
    addFace(card.face, back->getPosition());
    showEffect(card, {.place = back->getPosition()});
    turnOver(back, card.face);
    const bool isLast = faces.size() == drawn.size();
    if (isLast) showButton(confirm, 0.5f);
}

// Adds the front of a card, which `turnOver` makes visible.
void showCardslayer::addFace(Node* face, Vec2 place) {
    face->setVisible(false);
    face->setPosition(place);
    face->setScale(1.2f);
    if (Node* panel = find(face, "Panel_1")) panel->setPosition(panel->getPosition() + panelShift);
    addChild(face, cardZ);
    faces.emplace_back(face);
}

void showCardslayer::turnOver(Node* back, Node* face) {
    auto showFace = [face] {
        face->setVisible(true);
        face->runAction(sequence(orbit(0.1f, 270, 90), scaleTo(0.1f, 1.f)));
        continueDrawGuide();
    };
    back->runAction(sequence(easeIn(orbit(0.2f, 0, 90), 5), hide(), call(showFace)));
}

// --- Leaving

void showCardslayer::closelayer(Ref*) {
    const bool areAllTurned = faces.size() == drawn.size();
    if (phase != Phase::Turning || !areAllTurned) return;
    phase = Phase::Closing;
    post("removeeffectofgacha");
    for (const auto& face : faces) {
        if (face) dissolve(face, face->getPosition());
    }
    endReveal(confirm);
    callAfter(1, [this] { leave(); });
}

void showCardslayer::leave() {
    const RefPtr<showCardslayer> held = this;  // the callback may delete this layer
    UICallbackTarget();
    removeFromParent();
    if (!drawn.empty()) continueDrawGuide();
}
