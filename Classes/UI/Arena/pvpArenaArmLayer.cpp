// The draft of an arena run. Each turn offers three cards, and the player picks one of them for the team.

#include "UI/Arena/pvpArenaArmLayer.h"

#include <algorithm>

#include "CoreFight/Cards/CardSprite.h"
#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "Parse/Json.h"
#include "SceneManager.h"
#include "Tools/AudioManager.h"
#include "Tools/ParseEncryption.h"
#include "UI/CardFace.h"
#include "UI/Collection/Cardmoreinfolayer.h"
#include "UI/NoviceGuide/FunctionGuide.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/base/NotificationCenter.h"
#include "engine/scene/Actions.h"
#include "engine/scene/Touch.h"
#include "engine/skeleton/Spine.h"
#include "engine/ui/Layouts.h"

namespace {

constexpr float screenWidth = 1334, screenTop = 750;
constexpr Vec2 buttonPlace{70, -80};
constexpr int detailsZ = 10001;

// Nodes in the layout that mark places
constexpr const char *bannerNode = "ProjectNode_7", *teamNode = "ProjectNode_5";
constexpr int firstOfferNode = 11;  // "ProjectNode_11" marks the first offered card

// The layout of an offered card, relative to its lower left corner
constexpr Size faceSize{322, 491};
constexpr Vec2 faceCentre{161.25f, 245.625f};
constexpr Vec2 smallCardPlace{25, 250};  // where the card for the team appears

constexpr float secondsUntilCardAppears = 0.7f;
constexpr float secondsBeforeFlight = 1.7f;  // from the reply until the card flies to the team

// The effects that turn an offered card into a card for the team
constexpr struct {
    float startSeconds;
    const char* name;
    Vec2 place;  // on the offered card
    float scale;
} effects[] = {{0.45f, "interface_cardgointobattle_01", {166, 336}, 1.2f},
               {0.55f, "interface_cardgointobattle_02", {161, 334}, 1},
               {secondsUntilCardAppears, "interface_cardgointobattle_03", {161, 336}, 1}};

// In the arena, all cards have the same level and favour.
CardSprite* makeCard(const std::string& id) {
    auto* game = CGameData::getInstance();
    const CardBase* definition = game->getCardBaseById(id);
    constexpr bool isOwnSide = true, hasCityBonus = false, showsEnergy = false;
    CardSprite* card = definition ? CardSprite::create(id, isOwnSide) : nullptr;
    if (!card) return nullptr;
    card->setCardBase(definition);
    card->lv = game->arenaCardLv;
    card->favor = game->arenaCardFavor;
    card->initDatafromLv(hasCityBonus);
    card->updateCardDataUI();
    card->createCostSP(showsEnergy);
    card->setAnchorPoint({0, 0});
    return card;
}

}  // namespace

pvpArenaArmLayer* pvpArenaArmLayer::create() {
    return make<pvpArenaArmLayer>();
}

bool pvpArenaArmLayer::init() {
    if (!Layer::init()) return false;
    ParseEncryption::getInstance()->ParseIMG("fightRES1");
    turn = std::max(CGameData::getInstance()->arenaStep, 1) - 1;
    initCsb();
    getAllCard();
    getNowCard();
    deal();
    setListen();
    auto* center = NotificationCenter::getInstance();
    center->addObserver(this, &pvpArenaArmLayer::cardAction, "cmd_pvparenarefushcard");
    center->addObserver(this, &pvpArenaArmLayer::refused, "cmd_connecterrornotback");
    return true;
}

void pvpArenaArmLayer::AcceptGuider(FunctionGuide* guider) {
    if (guider) guider->Init(this);
}

void pvpArenaArmLayer::setListen() {
    swallowTouches(this)->onTouchEnded = [this](Touch* touch, Event*) { touchEnded(touch->getLocation()); };
}

void pvpArenaArmLayer::initCsb() {
    Node* ground = addBackground("Xuanka.csb");
    addBanner(ground);
    addTeam(ground);
    for (int i = 0; i < offerCount; ++i) {
        Node* slot = find(ground, format("ProjectNode_%d", firstOfferNode + i));
        if (slot) offers[i] = {.slot = slot, .place = slot->getPosition()};
    }
    Node* bar = addLayout(this, "JJCSKS.csb");
    bindClick(bar, "btn_FH", [this](Ref*) {
        if (phase == Phase::Choosing) exitLayer({this, &pvpArenaArmLayer::exitCb});
    });
    dropTopBar(bar);
}

void pvpArenaArmLayer::addBanner(Node* ground) {
    if (const Node* anchor = find(ground, bannerNode)) bannerPlace = anchor->getPosition();
    banner = addLayout(this, "JJCSKS1.csb", 1);       // above the shade of the top bar
    setText(banner, "Text_QXZKP", textOf("key778"));  // "Choose a card"
    setText(banner, "Text_TX", textOf("key779"));     // "Tap a card to see its details"
    showTurn();
    showBanner();
}

void pvpArenaArmLayer::showBanner() {
    if (!banner) return;
    banner->setPosition(bannerPlace.x, screenTop);
    banner->runAction(moveTo(0.25f, bannerPlace));
}

void pvpArenaArmLayer::showTurn() {
    setText(banner, "Text_TURN", format("%d/%d", turn + 1, turnCount));
}

void pvpArenaArmLayer::addTeam(Node* ground) {
    if (const Node* anchor = find(ground, teamNode)) teamPlace = anchor->getPosition();
    Node* panel = addLayout(this, "JJCSKYB.csb");
    setText(panel, "Text_YXKP", textOf("key780"));  // "Your team"
    for (int i = 0; i < turnCount; ++i) team[i].slot = find(panel, format("ProjectNode_%d", 1 + i));
    leftShow(panel, {-320, teamPlace.y}, teamPlace);
}

// --- The cards

// Creates a small version of each card on offer in all turns. It stays hidden while the player sees the large
// face (`cardShow`), and flies to the team when they pick the card.
void pvpArenaArmLayer::getAllCard() {
    for (const auto& ids : CGameData::getInstance()->arenaCardPool) {
        Cards& cards = pool.emplace_back();
        for (const std::string& id : ids) {
            CardSprite* card = makeCard(id);
            if (card && cards.size() < offerCount) cards.emplace_back(card);
        }
    }
}

// Returns the id of the card picked in each turn, or "" for turns that are still to come.
std::vector<std::string>& pvpArenaArmLayer::pickedIds() {
    auto& ids = CGameData::getInstance()->arenaSelectedCards;
    if (ids.size() < turnCount) ids.resize(turnCount);
    return ids;
}

// Shows the team, which consists of the cards that the player has picked in earlier turns.
void pvpArenaArmLayer::getNowCard() {
    const auto& ids = pickedIds();
    for (int i = 0; i < turnCount; ++i) {
        auto& [slot, card] = team[i];
        if (!ids[i].empty()) card = makeCard(ids[i]);
        if (card && slot) slot->addChild(card);
    }
}

// Shows the cards that are on offer in this turn.
void pvpArenaArmLayer::deal() {
    const Cards cards = turn < std::ssize(pool) ? pool[turn] : Cards();
    for (int i = 0; i < offerCount; ++i) {
        offers[i].card = i < std::ssize(cards) ? cards[i] : nullptr;
        showOffer(i);
    }
}

// Shows a card with its button. The cards slide in one after the other.
void pvpArenaArmLayer::showOffer(int index) {
    Offer& offer = offers[index];
    Node* slot = offer.slot;
    if (!slot) return;
    slot->removeAllChildren();  // the old face and button
    slot->stopAllActions();
    if (!offer.card) return;
    slot->setPosition(screenWidth, offer.place.y);
    slot->runAction(sequence(wait(0.1f * static_cast<float>(index)), easeIn(moveTo(0.15f, offer.place), 3)));
    offer.face = cardShow(offer.card);
    slot->addChild(offer.face);
    offer.button = addLayout(slot, "SZAN.csb");
    offer.button->setPosition(buttonPlace);
    bindClick(offer.button, "btn_SZ", {this, &pvpArenaArmLayer::menuCallback}, index);
}

// Checks whether the cards are still sliding in. The player has to see all of them before they pick one.
bool pvpArenaArmLayer::isDealing() const {
    return std::ranges::any_of(offers, [](const Offer& offer) { return offer.slot && offer.slot->isBusy(); });
}

Node* pvpArenaArmLayer::cardShow(CardSprite* card) const {
    Node* face = Layouts::load("kapai_0.csb");
    CardFace::ofOwned(card).show(find(face, "Panel_1"));
    CardFace::hideCopies(face);
    return face;
}

// --- Picking
//
// A tap on a card's button sends the pick to the server. After the reply, the offered cards dissolve, and the
// picked one flies to the team. There, the next turn starts.

void pvpArenaArmLayer::menuCallback(Ref* pickButton) {
    if (phase != Phase::Choosing || m_isExiting || isDealing()) return;
    phase = Phase::Requesting;
    picked = static_cast<size_t>(static_cast<Node*>(pickButton)->getTag());
    cardUpArmAndupdate(offers[picked].card);
}

void pvpArenaArmLayer::cardUpArmAndupdate(CardSprite* card) {
    const char* kind = ArenaOpponent::arenaKind(CGameData::getInstance()->arenaSubMode);
    RequestData::getInstance()->send_selectCard(turn + 1, card->id, kind);
}

// Lets the player pick again if the server has refused the pick. Runs after any refused request, so it does
// nothing unless a pick is waiting for its reply.
void pvpArenaArmLayer::refused(Ref*) {
    if (phase == Phase::Requesting) phase = Phase::Choosing;
}

// The server has accepted the pick.
void pvpArenaArmLayer::cardAction(Ref*) {
    playSound("common_card_play.mp3");
    if (isCurrentGuide("arena_pve")) MaskLayer::getInstance()->MaskCallbackTarget();  // starts its next step
    if (phase != Phase::Requesting) return;
    phase = Phase::Joining;
    const Offer& offer = offers[picked];
    pickedIds()[turn] = offer.card->id;
    dissolveOffers();
    fly(offer.card, offer.place);
}

void pvpArenaArmLayer::dissolveOffers() {
    for (const Offer& offer : offers) {
        if (!offer.face) continue;
        playSpine("interface_carddissipate", this, {.place = offer.place + faceCentre, .isLight = true});
        fadeOutAction(offer.face, 0.2f);
        if (offer.button) offer.button->removeFromParent();
    }
}

// The offered card turns into a smaller one, which flies to the team.
void pvpArenaArmLayer::fly(CardSprite* card, Vec2 from) {
    card->updateCardDataUI();
    card->setPosition(from + smallCardPlace);
    card->setVisible(false);
    addChild(card);
    for (const auto& effect : effects) {
        const SpineLook look{.place = from + effect.place, .scale = effect.scale, .isLight = true};
        callAfter(effect.startSeconds, [this, look, &effect] { playSpine(effect.name, this, look); });
    }
    card->runAction(sequence(wait(secondsUntilCardAppears), show()));
    const Node* slot = team[turn].slot;
    const Vec2 place = slot ? teamPlace + slot->getPosition() : teamPlace;
    card->runAction(sequence(wait(secondsBeforeFlight), call([this] { removeFaces(); }), moveTo(0.15f, place),
                             wait(0.1f), call([this, card] { land(card); })));
}

void pvpArenaArmLayer::removeFaces() {
    for (const Offer& offer : offers) {
        if (offer.face) offer.face->removeFromParent();
    }
}

// Adds the card to the team and starts the next turn.
void pvpArenaArmLayer::land(CardSprite* card) {
    TeamMember& member = team[turn];
    member.card = card;        // keeps the card alive
    card->removeFromParent();  // from the screen
    card->setPosition(0, 0);
    if (member.slot) member.slot->addChild(card);
    ++turn;
    if (turn == turnCount) return judgeHasOk();
    showTurn();
    deal();
    phase = Phase::Choosing;
}

// --- Leaving

void pvpArenaArmLayer::judgeHasOk() {
    phase = Phase::Complete;
    callAfter(1, [this] { exitLayer({this, &pvpArenaArmLayer::exitToArm}); });
}

void pvpArenaArmLayer::exitToArm(Ref*) {
    SceneManager::getInctanse()->m_armyMode = ArmyMode::Arena;
    SceneManager::getInctanse()->RunScece(Stage::TeamFormation);
}

void pvpArenaArmLayer::exitCb(Ref*) {
    SceneManager::getInctanse()->RunScece(Stage::ArenaEntrance);
}

// Also removes the banner and the offered cards.
float pvpArenaArmLayer::slidePanelsOut() {
    constexpr Vec2 windUp{-20, 0};
    slideOutBar(getTopNode(), m_topPos);
    slideOutSidePanel(getLeftNode(), m_leftPos, windUp);
    if (banner) banner->setPosition(bannerPlace.x, screenTop);
    for (const Offer& offer : offers) {
        Node* slot = offer.slot;
        if (slot) slot->callAfter(0.1f, [this, slot] { fadeOutAction(slot, 0.3f); });
    }
    constexpr float seconds = 0.35f;  // then the cards have almost faded out
    return seconds;
}

void pvpArenaArmLayer::backEnter(Ref* sender) {
    UIBaseLayer::backEnter(sender);
    showBanner();
    deal();
}

// --- Looking at a card

void pvpArenaArmLayer::touchEnded(Vec2 place) {
    if (phase != Phase::Choosing || m_isExiting) return;
    for (const auto& [slot, card] : team) {
        if (!card || !slot) continue;
        if (Rect(slot->getPosition() + teamPlace, card->getContentSize()).contains(place)) {
            return openCard(card);
        }
    }
    for (const Offer& offer : offers) {
        if (offer.card && Rect(offer.place, faceSize).contains(place)) return openCard(offer.card);
    }
}

void pvpArenaArmLayer::openCard(const CardSprite* card) {
    playClick();
    auto* details = Cardmoreinfolayer::create(leadingNumber(card->id), Cardmoreinfolayer::OfArena, nullptr);
    if (!details) return;
    details->ADDUITarget({this, &pvpArenaArmLayer::backEnter});
    addChild(details, detailsZ);
}
