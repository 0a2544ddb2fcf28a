// Reveals the cards that the player has just won, one after the other. For each card, the screen becomes
// dark, the card turns over, and the button "OK" appears. When the player taps it, the card dissolves, and
// the next one follows.

#include "UI/Draws/GetNewCardLayer.h"

#include "Tools/ParseEncryption.h"
#include "UI/CardFace.h"
#include "UI/ScreenTools.h"
#include "engine/base/NotificationCenter.h"
#include "engine/draw/ColorLayer.h"
#include "engine/draw/Sprite.h"
#include "engine/scene/Actions.h"
#include "engine/ui/Widget.h"

namespace {

constexpr Vec2 backPlace{161.25f, 245.25f}, facePlace{209, 305.5f}, lightOnCard{-50, -70};

// The steps of `turnOver` before the card turns, in seconds. The light effects start with the turn.
constexpr int swings = 4;
constexpr float halfSwing = 0.1f, afterFlash = 0.5f, swelling = 0.3f, shrinking = 0.2f, beforeTurn = 0.2f;
constexpr float secondsUntilTurn = 2 * halfSwing * swings + afterFlash + swelling + shrinking + beforeTurn;

}  // namespace

GetNewCardLayer* GetNewCardLayer::create(const std::vector<itemMap>& cards, Source source) {
    return make<GetNewCardLayer>(cards, source);
}

GetNewCardLayer* GetNewCardLayer::create(const std::vector<itemMap>& cards, bool isAward) {
    return create(cards, isAward ? Award : Summoned);
}

// Reveals the cards above the list of all other items. The player closes the list last, and `seen` then runs.
void GetNewCardLayer::showAward(UIBaseLayer* screen, const std::vector<itemMap>& award, Callback seen) {
    std::vector<itemMap> cards, others;
    for (const itemMap& item : award) {
        std::vector<itemMap>& list = isCard(item.name) ? cards : others;
        list.push_back(item);
    }
    if (!others.empty()) screen->CreateTIPLayer(others, seen);
    if (cards.empty()) return;
    auto* reveal = create(cards, Award);
    if (others.empty()) reveal->ADDUITarget(seen);
    screen->addChild(reveal, messageBoxZ + 1);  // above the list
}

bool GetNewCardLayer::init(const std::vector<itemMap>& newCards, Source cardSource) {
    if (newCards.empty() || !Layer::init()) return false;
    cards = newCards;
    source = cardSource;
    ParseEncryption::getInstance()->ParseIMG("fightRES1");

    Node* layout = addLayout(this, "HuoDeNew.csb");
    // "A card for you!" or "Your call was answered!"
    setText(layout, "Text_JS", textOf(source == Award ? "key569" : "key570"));
    setText(layout, "Text_YS", textOf("key568"));  // "OK"
    if (Node* place = find(layout, "FileNode_5")) origin = place->getPosition();
    dimmer = ColorLayer::create({0, 0, 0, 0});
    addChild(dimmer, 1);
    button = bindClick(layout, "btn_GM", {this, &GetNewCardLayer::menuCallback}, 0);
    if (button) button->setVisible(false);
    swallowTouches(this);
    addCard();
    return true;
}

// Adds the first of `cards`, face down, and turns it over.
void GetNewCardLayer::addCard() {
    dimmer->runAction(sequence(fadeTo(1, 230), wait(0.1f), fadeTo(0.3f, 0)));
    Sprite* back = Sprite::create("kapaiback.png");
    back->setPosition(origin + backPlace);
    addChild(back, cardZ);

    const Card newCard = createCard(cards.front().name);
    card = newCard.face;
    CardFace::hideCopies(card);
    card->setPosition(origin + facePlace);
    card->setVisible(false);
    card->setScale(1.2f);
    addChild(card, cardZ);

    showEffect(newCard,
               {.place = origin + backPlace, .secondsToFace = secondsUntilTurn, .lightPlace = lightOnCard});
    turnOver(back);
}

// The card, face down, turns to and fro, flashes, swells twice and turns over.
void GetNewCardLayer::turnOver(Node* back) {
    auto turnToAndFro = repeat(sequence(scaleTo(halfSwing, -0.2f, 1), scaleTo(halfSwing, 1, 1)), swings);
    auto flash = call([this] { burst({BackBurstsBehind, BackBursts}, origin + backPlace); });
    auto swellAndShrink = sequence(scaleTo(swelling, 1.3f), scaleTo(shrinking, 1));
    auto swell = scaleTo(0.15f, 1.3f);
    auto turnAway = easeIn(orbit(0.2f, 0, 90), 3);
    auto showFace = call([this] {
        if (card) card->runAction(sequence(show(), orbit(0.1f, 270, 90), scaleTo(0.1f, 1)));
        constexpr float secondsToLookAtCard = 0.65f;
        showButton(button, secondsToLookAtCard);
    });
    back->runAction(sequence(turnToAndFro, flash, wait(afterFlash), swellAndShrink, wait(beforeTurn), swell,
                             turnAway, showFace, removeSelf()));
}

// Runs when the player taps "OK". The card dissolves, and the next one follows.
void GetNewCardLayer::menuCallback(Ref*) {
    if (!button || !button->isVisible()) return;
    dissolve(card, origin + backPlace);
    endReveal(button);
    constexpr float secondsUntilNextCard = 1;  // the old card is still dissolving then
    callAfter(secondsUntilNextCard, [this] { next(); });
}

void GetNewCardLayer::next() {
    cards.erase(cards.begin());
    if (!cards.empty()) return addCard();
    const RefPtr<GetNewCardLayer> held = this;         // the callbacks may remove the screen that contains it
    if (source == Award) post("cmd_showuserlevelup");  // the screen after a victory waits for this
    if (source == Summoned) post("removecardmore");    // closes the pop-up of the summoned card
    UICallbackTarget();
    removeFromParent();
}
