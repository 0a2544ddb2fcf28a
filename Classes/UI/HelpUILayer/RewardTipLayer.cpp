#include "UI/HelpUILayer/RewardTipLayer.h"

#include <algorithm>

#include "Tools/AudioManager.h"
#include "UI/ScreenTools.h"
#include "UI/UIBaseLayer.h"
#include "engine/scene/Actions.h"
#include "engine/skeleton/Spine.h"

namespace {

constexpr size_t maxPlaces = 8;

}  // namespace

RewardTipLayer* RewardTipLayer::create(const std::vector<itemMap>& items, bool celebrate, Vec2 burst) {
    return make<RewardTipLayer>(items, celebrate, burst);
}

bool RewardTipLayer::init(const std::vector<itemMap>& items, bool celebrate, Vec2 burst) {
    if (items.empty() || !Layer::init()) return false;
    openLayout("tanchuanTips.csb");
    SetTitle(textOf("key567"));
    setText(m_csbNode, "Text_17", textOf("key568"));
    bindButton("btn_FH", Cancel);
    bindButton("btn_GM", Confirm);
    layOut(items);
    if (celebrate) celebrateThem(burst);
    return true;
}

void RewardTipLayer::SetTitle(const std::string& title) {
    setText(m_csbNode, "Text_1", title);
}

// Arranges the items symmetrically around "Node_1". The layout contains a node for the first item of every
// row with up to `maxPlaces` items: "Node_3" is for a row of three. Longer rows are as wide as the longest.
void RewardTipLayer::layOut(const std::vector<itemMap>& items) {
    Node* middle = find(m_csbNode, "Node_1");
    Node* first = find(m_csbNode, "Node_" + std::to_string(std::min(items.size(), maxPlaces)));
    if (!middle || !first) return;
    float width = 2 * (middle->getPositionX() - first->getPositionX());
    float step = items.size() > 1 ? width / static_cast<float>(items.size() - 1) : 0;
    Vec2 place = first->getPosition();
    for (const itemMap& item : items) {
        Node* cell = addLayout(m_csbNode, "jiangliTC.csb");
        cell->setPosition(place);
        place.x += step;
        showItem(cell, item);
    }
}

void RewardTipLayer::celebrateThem(Vec2 burst) {
    AudioManager::getInstance()->PlaySound("common_get_reward.mp3", false);
    for (const char* light : {"interfacetanchuangjiangli03_1", "interfacetanchuangjiangli04_1",
                              "interfacetanchuangjiangli05_1"}) {
        if (Spine* played = play(light)) played->setPosition(burst);
    }
    m_csbNode->setScale(0);
    m_csbNode->runAction(sequence(wait(0.45f), scaleTo(0.1f, 1.1f), scaleTo(0.05f, 1.f)));
    m_csbNode->runAction(sequence(wait(0.5f), call([this] {
                                      play("interfacetanchuangjiangli01_1", Loop);
                                      play("interfacetanchuangjiangli02_1", Loop);
                                  })));
}

Spine* RewardTipLayer::play(const char* name, Repeat repeat) {
    Spine* light = CREATE_COMMON_SPINE(name, this, true, {0, 0});
    if (light) light->setAnimation(0, "animation", repeat == Loop);
    return light;
}
