// The pop-up for a city that the player can open for gold, or whose next stage they can conquer.
#include "UI/CityConstruction/CityConquer.h"

#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "SceneManager.h"
#include "UI/CityConstruction/CityTalk.h"
#include "UI/CityConstruction/CityTools.h"
#include "UI/NoviceGuide/FunctionGuide.h"
#include "UI/NoviceGuide/MaskLayer.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/draw/Sprite.h"

namespace {

constexpr int storyZ = 100000;

}  // namespace

CityConquer* CityConquer::create() {
    return make<CityConquer>();
}

bool CityConquer::init() {
    if (!Layer::init()) return false;
    swallowTouches(this);
    city = chosenCityOrLeave(this);
    if (!city) return true;  // the world map opens
    panel = find(addLayout(this, "kaicheng.csb"), "Panel_tujian");
    if (auto* totem = find<Sprite>(panel.get(), "sp_TT"))
        totem->setPicture(format("tuteng_%s.png", city->cityId));
    setText(panel, "Text_CSMC", city->name);
    showCityElements(panel, "Image_YS", city->types);
    bindQuietClick(panel, "btn_JS", [this](Ref*) { buyCity(); });  // has a sound of its own
    bindClick(panel, "btn_ZF", [this](Ref*) { startStage(); });
    bindQuietClick(panel, "btn_FH", [this](Ref*) { close(); });
    initConquerUI();
    return true;
}

void CityConquer::AcceptGuider(FunctionGuide* guider) {
    if (guider) guider->Init(this);
}

void CityConquer::initConquerUI() {
    auto* game = CGameData::getInstance();
    const int stages = game->getCurrentCityConquerNUm(city->cityId);
    setText(panel, "Text_QD0", format(textOf("key70"), city->curConquer, stages));  // "Conquest: %d of %d"
    const bool canBuy = city->status == CityStatus::Closed;
    const bool canFight = city->status == CityStatus::BeingConquered;
    if (!canBuy && !canFight) return;  // keeps the layout's own buttons
    for (const char* part : {"btn_JS", "Text_JB"}) setShown(panel, part, canBuy);
    if (canBuy) setText(panel, "Text_JB", std::to_string(game->OpenCityCostCoin(city)));
    setShown(panel, "btn_ZF", canFight);
}

// Pays for the city. The reply opens the road through it. If the server refuses, the player can try again.
void CityConquer::buyCity() {
    if (isLeaving) return;
    auto* game = CGameData::getInstance();
    const int coins = game->myMaster->coin;
    if (game->myMaster->lv < city->needUserLevel)
        return refuse(format(textOf("key71"), city->needUserLevel));  // "Reach level %d to open this city."
    if (coins < game->OpenCityCostCoin(city))
        return refuse(format(textOf("key72"), coins));  // "You have %d gold. This costs more."
    playSound("common_city_open.mp3");
    RequestData::getInstance()->send_WillConquerCityName(city->cityId);
}

void CityConquer::refuse(const std::string& reason) {
    playClick();
    CreateTIPLayer(reason);
}

void CityConquer::startStage() {
    if (isLeaving) return;
    isLeaving = true;
    // A guide may have pointed at the button.
    MaskLayer::getInstance()->DetachClickHand();
    MaskLayer::getInstance()->DetachMaskLayer();
    chooseStage(*city, city->curConquer, FightType::Conquest);
    getParent()->addChild(CityTalk::create(CityTalk::beforeFight), storyZ);
    removeFromParent();
}

void CityConquer::close() {
    if (isLeaving) return;
    isLeaving = true;
    closeBox(this, [this] {
        // This is either a pop-up or a screen of its own (`Stage::OpenCity`).
        if (SceneManager::getInctanse()->m_curLayer == this) {
            leaveForMap();
        } else {
            removeFromParent();
        }
    });
}
