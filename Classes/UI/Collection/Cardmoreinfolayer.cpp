#include "UI/Collection/Cardmoreinfolayer.h"

#include <algorithm>

#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "Tools/ParseEncryption.h"
#include "UI/CardFace.h"
#include "UI/Collection/watchmoreleyer.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/base/NotificationCenter.h"
#include "engine/draw/ClippingNode.h"
#include "engine/draw/ColorLayer.h"
#include "engine/draw/DrawNode.h"
#include "engine/scene/Actions.h"
#include "engine/scene/Touch.h"
#include "engine/skeleton/Spine.h"
#include "engine/ui/Text.h"
#include "engine/ui/Widget.h"

namespace {

constexpr Rect faceArea{78, 180, 320, 540};
constexpr Color3B nameOfHighest{94, 42, 0};
constexpr Color4B edgeOfHighest{255, 226, 150, 255};
constexpr float idleTabY = 100, openTabY = 85;
struct TabLook {
    const char* name;     // in the names of its widgets
    const char* caption;  // a text key
};
constexpr TabLook tabLooks[] = {
    {"XQ", "key541"},  // Details
    {"SJ", "key542"},  // LevelUp
    {"FJ", "key543"},  // Decompose
    {"JJ", "key544"},  // Advance
};
constexpr int pauseTag = 1;

// The ornaments "Image_TIEL0" to "Image_TIEL9": two for each tab, and the last two for the button at the
// bottom.
constexpr int ornamentsPerTab = 2, tabOrnaments = 8, ornaments = 10;

// What the pop-up shows in a mode.
struct Parts {
    bool isOwnCard = false;  // otherwise, the pop-up creates a card to look at
    int tabs = 0;            // the first ones are visible
    bool hasButton = false;
    bool hasMoney = false;  // the player's gold and hero souls

    bool hasTab(int tab) const { return tab < tabs; }
};

Parts partsOf(int mode) {
    switch (mode) {
        case Cardmoreinfolayer::OfHandbook: return {.isOwnCard = true, .tabs = 4, .hasMoney = true};
        case Cardmoreinfolayer::ToSummon: return {.isOwnCard = true, .hasButton = true, .hasMoney = true};
        case Cardmoreinfolayer::OfPicker:
            return {.isOwnCard = true, .tabs = 4, .hasButton = true, .hasMoney = true};
        case Cardmoreinfolayer::OfTeam:
            return {.isOwnCard = true, .tabs = 2, .hasButton = true, .hasMoney = true};
        case Cardmoreinfolayer::OtherForm: return {.hasMoney = true};
        default: return {};
    }
}

int copiesIn(const Army* army, const std::string& id) {
    return static_cast<int>(std::ranges::count(Master::slotIds(army), id));
}

}  // namespace

Cardmoreinfolayer* Cardmoreinfolayer::create(int cardNumber, int mode, Callback callback) {
    return make<Cardmoreinfolayer>(cardNumber, mode, callback);
}

bool Cardmoreinfolayer::init(int number, int openedFrom, Callback whenChanged) {
    if (!Layer::init()) return false;
    ParseEncryption::getInstance()->ParseIMG("fightRES1");
    cardNumber = firstNumber = number;
    mode = firstMode = openedFrom;
    callback = whenChanged;
    Datahandle();
    goOnWithGuide();
    auto* center = NotificationCenter::getInstance();
    center->addObserver(this, &Cardmoreinfolayer::callCardBack, "UpDateCardCallback");
    center->addObserver(this, &Cardmoreinfolayer::Updatacallback, "UpDateCardCall");
    center->addObserver(this, &Cardmoreinfolayer::removeMe, "removecardmore");
    center->addObserver(this, &Cardmoreinfolayer::refused, "cmd_connecterrornotback");
    cardLayerCsb();
    swallowTouches(this)->onTouchEnded = [this](Touch* touch, Event*) { touchEnded(touch->getLocation()); };
    return true;
}

// Continues the guide about cards. It explains the second tab, so it does not continue on a card without that
// tab.
void Cardmoreinfolayer::goOnWithGuide() {
    if (partsOf(mode).hasTab(LevelUp) && isCurrentGuide("cards")) continueGuide("cards");
}

// --- The card

void Cardmoreinfolayer::Datahandle() {
    const std::string id = cardIdOf(cardNumber);
    if (!partsOf(mode).isOwnCard) {
        if (CardSprite* made = makeCard(id)) card = made;
        return;
    }
    const auto& ownCards = CGameData::getInstance()->myMaster->cards;
    const auto own = std::ranges::find(ownCards, id, [](const CardSprite* one) { return one->id; });
    if (own != ownCards.end()) card = *own;
}

// Creates a card to look at. If the player has had this card before, it has their level, favour and copies;
// some modes replace level and favour.
CardSprite* Cardmoreinfolayer::makeCard(const std::string& id) const {
    auto* game = CGameData::getInstance();
    const CardBase* definition = game->getTargetIndexCardBase(id);
    constexpr bool isOwnSide = true;
    CardSprite* made = definition ? CardSprite::create(id, isOwnSide) : nullptr;
    if (!made) return nullptr;
    made->setCardBase(definition);
    made->lv = 1;
    if (const CardData* own = game->myMaster->getMyTargetIndexCardBase(id)) {
        made->num = own->num;
        made->lv = std::max(own->lv, 1);
        made->favor = own->favor;
    }
    if (mode == OfArena) {
        made->lv = game->arenaCardLv;
        made->favor = game->arenaCardFavor;
    } else if (mode == OtherForm) {
        if (card) made->lv = card->lv;
    } else if (lent) {
        made->lv = lent->lv;
        made->favor = lent->favor;
    }
    constexpr bool withCityBonus = false;
    made->initDatafromLv(withCityBonus);
    return made;
}

void Cardmoreinfolayer::showLent(CardSprite* lentCard) {
    lent = lentCard;
    Datahandle();
    cardLayerCsb();
}

void Cardmoreinfolayer::countCopiesInUse() {
    const std::string id = cardIdOf(cardNumber);
    copiesInUse = copiesInTeams(id);
    const auto& special = CGameData::getInstance()->specialMaster;
    if (special) copiesInUse = std::max(copiesInUse, copiesIn(special->army, id));
}

// Returns the most copies in any of the player's own teams.
int Cardmoreinfolayer::copiesInTeams(const std::string& id) {
    const Master* player = CGameData::getInstance()->myMaster;
    int most = copiesIn(player->cityWarArmy, id);
    for (const Army* team : player->teams) most = std::max(most, copiesIn(team, id));
    return most;
}

// --- The frame

void Cardmoreinfolayer::cardLayerCsb() {
    removeAllChildren();
    effects.clear();
    tab = shownSkill = -1;
    addChild(ColorLayer::create({0, 0, 0, 200}));
    Node* root = addLayout(this, "shengji.csb");
    setMidNode(root);  // fades as it closes
    addFace(root);
    countCopiesInUse();
    bindClick(root, "btn_skillFH", [this](Ref*) { exitLayer({this, &Cardmoreinfolayer::exitCb}); });
    for (const char* side : {"btn_Left", "btn_Right"}) setShown(root, side, false);
    addMoney(root);

    // Without tabs, there is room for the card's story.
    const Parts parts = partsOf(mode);
    const CardBase* definition = CGameData::getInstance()->getTargetIndexCardBase(cardIdOf(cardNumber));
    setText(root, "Text_MS", definition && parts.tabs == 0 ? definition->description : "");
    for (int i = 0; i < ornaments; ++i) {
        const bool isShown = i < tabOrnaments ? i < parts.tabs * ornamentsPerTab : parts.hasButton;
        setShown(root, format("Image_TIEL%d", i), isShown);
    }
    addTabs(root);
    addBottom(root);
    chooseNowLayer(Details);
}

void Cardmoreinfolayer::addMoney(Node* root) {
    const bool hasMoney = partsOf(mode).hasMoney;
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
    setShown(layout, "Image_JL", false);
    if (!card) return;
    CardFace::ofOwned(card).show(layout);
    if (mode == OtherForm || mode == OfArena || lent) {
        for (const char* copies : {"sp_NUM", "sp_NUM0", "Image_NUMBG"}) setShown(layout, copies, false);
    }
    if (isMaxLevel()) showGoldenFace();
    const CurentCityData* city = CGameData::getInstance()->getTargetIndexCurentCityData(card->camp);
    if (city) setText(root, "Text_ZY", city->name);
    setPicture(root, "Image_JQ", format("tuteng_%d.png", card->camp));
}

void Cardmoreinfolayer::setCardInfo() {
    if (card && face) CardFace::ofOwned(card).showValues(face);
}

void Cardmoreinfolayer::showGoldenFace() {
    if (!face) return;
    setPicture(face, "bnt_BG", "pic_kapai1.png");
    setShown(face, "Image_JL", true);
    if (auto* name = find<Text>(face.get(), "lable_NAME")) {
        name->setTextColor(nameOfHighest);
        name->enableOutline(edgeOfHighest, 1);
    }
}

void Cardmoreinfolayer::addTabs(Node* root) {
    auto* shape = DrawNode::create();
    shape->drawPolygon({{410, 170}, {1110, 170}, {1110, 700}, {410, 700}}, {255, 255, 255, 255});
    auto* window = ClippingNode::create(shape);
    root->addChild(window);
    tabArea = window;

    for (int i = 0; i < tabCount; ++i) {
        const std::string name = tabLooks[i].name, caption = textOf(tabLooks[i].caption);
        const auto place = static_cast<size_t>(i);
        setText(root, "Text_" + name, caption);
        setText(root, "Text_" + name + "2", caption);
        tabButtons[place] = bindClick(root, "btn_" + name, [this, i](Ref*) { pressTab(i); });
        tabMarks[place] = find(root, "Image_" + name);
        setShown(root, "btn_" + name, partsOf(mode).hasTab(i));
    }
}

void Cardmoreinfolayer::pressTab(int chosen) {
    removeAllEffect();
    isLevelUpRequested = false;
    resumeButtons();
    chooseNowLayer(chosen);
    if (chosen == LevelUp || chosen == Decompose) lastActionTag = chosen;
    if (chosen == LevelUp) goOnWithGuide();
}

void Cardmoreinfolayer::chooseNowLayer(int chosen) {
    if (chosen == tab || !tabArea) return;
    tab = chosen;
    shownSkill = -1;
    setCardInfo();  // the old panel shows the new values after a delay, and may not get to it
    if (isMaxLevel()) showGoldenFace();
    for (int i = 0; i < tabCount; ++i) {
        const auto place = static_cast<size_t>(i);
        Node *button = tabButtons[place], *mark = tabMarks[place];
        if (mark) mark->setVisible(i == tab && button && button->isVisible());
        if (!button) continue;
        button->stopAllActions();
        button->setPositionY(idleTabY);
        if (i == tab) button->runAction(moveTo(0.1f, {button->getPositionX(), openTabY}));
    }
    if (panel) panel->removeFromParent();
    panel = createPanel();
    const Node* home = find(tabArea->getParent(), tab == Details ? "FileNode_xiangqing" : "FileNode_fenjie");
    if (home) panel->setPosition(home->getPosition());
    tabArea->addChild(panel.get());
    if (tab == Details) detailBntCallBack(0);
    if (tab == LevelUp) setLevelUp();
    if (tab == Decompose) showSouls();
}

Node* Cardmoreinfolayer::createPanel() {
    switch (tab) {
        case LevelUp: return levelUpCard();
        case Decompose: return decomposeCard();
        case Advance: {  // a text that says that cards cannot do this yet
            Node* layer = Node::create();
            addLayout(layer, "jinjie.csb");
            return layer;
        }
        default: return detailCard();
    }
}

// --- Effects above the card. The next tap on a button removes them.

Spine* Cardmoreinfolayer::playEffect(const std::string& name, Vec2 place) {
    Spine* effect = CREATE_CARD_SPINE(name, this, {0.5f, 0.5f});
    if (!effect) return nullptr;
    effect->setPosition(place);
    effect->setAnimation(0, "animation", false);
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
        removeFromParent();
    }
}

void Cardmoreinfolayer::exitCb(Ref*) {
    const RefPtr<Cardmoreinfolayer> held = this;  // the callback may remove the screen below
    // In these three modes, a handbook is below, which has to draw its cards again.
    if (firstMode == OfHandbook || firstMode == ToSummon) callback(nullptr);
    if (firstMode == OfPicker) post("Updatehandbook");
    removeFromParent();
}

// `GetNewCardLayer` has shown the card that the player has summoned here.
void Cardmoreinfolayer::removeMe(Ref*) {
    removeFromParent();
}

// The server has refused a request, so the player can try again.
void Cardmoreinfolayer::refused(Ref*) {
    isLevelUpRequested = false;
    resumeButtons();
}

// The server has levelled up the card or released copies.
void Cardmoreinfolayer::Updatacallback(Ref*) {
    const RefPtr<Cardmoreinfolayer> held = this;  // the callback may remove the screen below
    Datahandle();
    if (!card || !partsOf(mode).hasTab(LevelUp)) return;  // another pop-up has sent the request
    callback(nullptr);
    const bool isAboveTeam = mode == OfPicker || mode == OfTeam;
    if (isAboveTeam) post("afterdesupdatearm", card.get());  // the team may contain this card
    countCopiesInUse();
    if (card->num <= 0) return setDecomPoseIsNumZero();
    if (tab == LevelUp) setLevelUp();
    if (tab == Decompose) setDecomPose();
}

// --- The pause after a level-up or a release

void Cardmoreinfolayer::pauseButtons(float seconds) {
    areButtonsPaused = true;
    showPause();
    stopActionByTag(pauseTag);
    Action* end = sequence(wait(seconds), call([this] { resumeButtons(); }));
    end->setTag(pauseTag);
    runAction(end);
}

void Cardmoreinfolayer::resumeButtons() {
    areButtonsPaused = false;
    showPause();
    stopActionByTag(pauseTag);
}

void Cardmoreinfolayer::showPause() {
    if (auto* levelUp = findIfAny<Widget>(panel.get(), "btn_SJ")) levelUp->setBright(!areButtonsPaused);
}
