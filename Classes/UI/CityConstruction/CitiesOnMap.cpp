// The cities on the world map. Closed cities show a lock, and the one that the player is conquering shows
// crossed swords. The player's capital has an emblem and a daily chest.
#include <algorithm>

#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "UI/CityConstruction/CityAssemble.h"
#include "UI/CityConstruction/CityTools.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/draw/Sprite.h"
#include "engine/ui/Widget.h"

namespace {

constexpr int cityPlaces = 17;  // on the map
constexpr Vec2 arrowAboveLock{0, 110};
constexpr int signZ = 100;
constexpr int opaque = 255, translucent = 150;

Vec2 centreOf(Node* node) {
    return {node->getContentSize().width / 2, node->getContentSize().height / 2};
}

Node* addSignHolder(Node* button) {
    Node* holder = Node::create();
    holder->setPosition(centreOf(button));
    button->addChild(holder, signZ);
    return holder;
}

}  // namespace

// True if all cities before this one are conquered and the player's level is high enough to open it.
bool CityAssemble::isNextToOpen(int city) {
    auto* game = CGameData::getInstance();
    for (int earlier = 0; earlier < city; ++earlier) {
        const CurentCityData* data = game->getTargetIndexCurentCityData(earlier);
        if (!data || data->status < CityStatus::Conquered) return false;
    }
    const CurentCityData* data = game->getTargetIndexCurentCityData(city);
    return data && data->status == CityStatus::Closed && data->needUserLevel <= game->myMaster->lv;
}

void CityAssemble::addCities() {
    const int count = std::clamp(CGameData::getInstance()->cityNum, 0, cityPlaces);
    for (int city = 0; city < cityPlaces; ++city) {
        auto* button = find<Widget>(mapPanel.get(), format("btn_WK%d", city));
        if (button) button->setTouchEnabled(false);  // `checkClickCity` handles taps
        if (city >= count) continue;
        cities.push_back({button, button ? addSignHolder(button) : nullptr});
        if (button) showCity(city);
    }
    addTapHint();
}

// Shows the state of a city. A closed city is invisible except for its lock. A city that the player is
// conquering is translucent, with crossed swords.
void CityAssemble::showCity(int city) {
    const auto& [button, signHolder] = cities[static_cast<size_t>(city)];
    button->setTag(city);
    auto* game = CGameData::getInstance();
    const CurentCityData* data = game->getTargetIndexCurentCityData(city);
    if (!data) return;
    setText(mapPanel, format("Text_%d", city), data->name);
    if (data->status >= CityStatus::Conquered) {
        button->setOpacity(opaque);
    } else if (data->status == CityStatus::BeingConquered) {
        button->setOpacity(translucent);
        signHolder->addChild(Sprite::create("icon_zhengfu.png"));
    } else {
        button->setOpacity(0);
        signHolder->addChild(Sprite::create("icon_suocheng.png"));
    }
    if (isNextToOpen(city)) {  // its lock looks like all other locks, so an arrow points at it
        Node* arrow = createStageArrow();
        arrow->setPosition(arrowAboveLock);
        signHolder->addChild(arrow);
    }
    if (data->cityId == game->capitalCity) showCapital(city, *data);
}

void CityAssemble::showCapital(int city, const CurentCityData& data) {
    Node* button = cities[static_cast<size_t>(city)].button;
    Node* emblem = addLayout(button, "SeZhiZC.csb");
    emblem->setPosition(centreOf(button));
    setPicture(emblem, "Image_TT", format("tuteng_%s.png", data.cityId));
    constexpr Vec2 roomForEmblem{0, 10};
    for (const char* sign : {"Text_%d", "Image_%d"}) {  // the name and its background
        if (Node* part = find(mapPanel.get(), format(sign, city)))
            part->setPosition(part->getPosition() - roomForEmblem);
    }
    capital = button;
    addCapitalChest(nullptr);
}

// Adds the capital's daily chest if the player has not opened it yet.
void CityAssemble::addCapitalChest(Ref*) {
    if (!capital || capitalChest || !CGameData::getInstance()->capitalAwardPending) return;
    capitalChest = addLayout(capital, "JingGongA.csb");
    capitalChest->setPosition(centreOf(capital));
    bindClick(capitalChest, "btn_ZF", [](Ref*) { RequestData::getInstance()->send_getMainCityAward(); });
}

// Until the player has conquered the first city, an animation invites them to tap on it.
void CityAssemble::addTapHint() {
    const CurentCityData* first = CGameData::getInstance()->getTargetIndexCurentCityData(0);
    if (!first || first->status > CityStatus::BeingConquered) return;
    playSpine("interface_clickguid", find(mapPanel.get(), "FileNode_TX"), {.isLight = true, .loops = true});
}

// The player has received the capital's daily award, so its chest disappears.
void CityAssemble::mainCityAwardShow(Ref*) {
    if (!capitalChest) return;
    CGameData::getInstance()->capitalAwardPending = false;
    capitalChest->removeFromParent();
}
