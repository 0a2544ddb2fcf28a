// The entrance of the Elite Arena, where the player pays for a run with a ticket or with gold.

#include "UI/Arena/pvpEnterLayer.h"

#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "SceneManager.h"
#include "UI/HelpUILayer/ExplainLayer.h"
#include "UI/NoviceGuide/FunctionGuide.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/base/NotificationCenter.h"
#include "engine/scene/Actions.h"

namespace {

constexpr int rulesZ = 100000;
constexpr float screenWidth = 1334, leftOfScreen = -450;

int tickets() {
    return CGameData::getInstance()->allItems.arenaTicketItem;
}

// The player only pays gold if they have no ticket.
bool hasTicket() {
    return tickets() > 0;
}

void showPrice(Node* button, const std::string& price, const char* currency) {
    setText(button, "Text_JB", price);
    setPicture(button, "Image_JB", CGameData::getInstance()->getImageFromName({currency, 0, ""}).name);
}

}  // namespace

pvpEnterLayer* pvpEnterLayer::create() {
    return make<pvpEnterLayer>();
}

bool pvpEnterLayer::init() {
    if (!Layer::init()) return false;
    initCsb();
    swallowTouches(this);
    // This message starts a run without a tap on "Pay". The server still charges for it.
    NotificationCenter::getInstance()->addObserver(this, &pvpEnterLayer::nextCb, "cmd_newbiebestarenaenter");
    return true;
}

void pvpEnterLayer::AcceptGuider(FunctionGuide* guider) {
    if (guider) guider->Init(this);
}

void pvpEnterLayer::initCsb() {
    Node* background = addLayout(this, "Menpiao1.csb");
    addPrice(markedPosition(background, "ProjectNode_9"));
    addBars();
}

void pvpEnterLayer::addPrice(Vec2 place) {
    Node* panel = addLayout(this, "JJCMP.csb");
    rightShow(panel, {screenWidth, place.y}, place);
    Node* button = bindClick(panel, "btn_GM", {this, &pvpEnterLayer::menuCallback}, Pay);
    if (hasTicket()) {
        showPrice(button, format("1/%d", tickets()), "arenaticket_item");
    } else {
        showPrice(button, std::to_string(CGameData::getInstance()->openArenaCoin), "coin");
    }
}

void pvpEnterLayer::addBars() {
    Node* top = addLayout(this, "JJCMPS.csb");
    bindClick(top, "btn_FH", {this, &pvpEnterLayer::menuCallback}, Back);
    bindClick(top, "btn_SM", {this, &pvpEnterLayer::menuCallback}, Rules);
    bindClick(top, "btn_TL", [](Ref*) { openShop(ShopTab::Diamonds); });  // diamonds buy gold and tickets
    setText(top, "Text_MP", std::to_string(tickets()));
    setText(top, "Text_TL", std::to_string(CGameData::getInstance()->myMaster->coin));
    dropTopBar(top);

    Node* bottom = addLayout(this, "JJCMPX.csb");
    setText(bottom, "Text_1", textOf("key776"));  // "An arena ticket or gold opens a new run."
    setText(bottom, "Text_2", textOf("key777"));  // "Choose four cards, then fight until your second defeat."
    downShow(bottom, {0, -108}, {0, 0});
}

// Slides the panel in from the right. It later leaves to the left, so `exitLayer` must treat it as the left
// panel.
void pvpEnterLayer::rightShow(Node* node, Vec2 from, Vec2 to) {
    setLeftNode(node);
    m_leftPos = {leftOfScreen, from.y};
    node->setPosition(from);
    node->runAction(moveTo(0.15f, to));
}

void pvpEnterLayer::menuCallback(Ref* sender) {
    switch (static_cast<Node*>(sender)->getTag()) {
        case Back: exitLayer({this, &pvpEnterLayer::exitCb}); break;
        case Rules: addChild(ExplainLayer::create(ExplainLayer::Arena), rulesZ); break;
        case Pay: pay(); break;
        default: break;
    }
}

void pvpEnterLayer::pay() {
    const auto* game = CGameData::getInstance();
    const int gold = game->myMaster->coin;
    if (hasTicket() || gold >= game->openArenaCoin) {
        exitLayer({this, &pvpEnterLayer::nextCb});
    } else {
        CreateTIPLayer(format(translated("金币不足!"), gold));  // "You have %d gold. This costs more."
    }
}

void pvpEnterLayer::exitCb(Ref*) {
    if (isCurrentGuide("arena_pvp")) SceneManager::getInctanse()->endThisNewBieGuide();
    SceneManager::getInctanse()->RunScece(Stage::ArenaEntrance);
}

void pvpEnterLayer::nextCb(Ref*) {
    RequestData::getInstance()->send_newArena("pvp");
}
