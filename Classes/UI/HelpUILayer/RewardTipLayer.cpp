// A box with a row of rewards. If the player has just received them, the box opens with flashes and a sound.

#include "UI/HelpUILayer/RewardTipLayer.h"

#include <algorithm>

#include "UI/ScreenTools.h"
#include "engine/scene/Actions.h"

namespace {

constexpr size_t maxPlaces = 8;

}  // namespace

RewardTipLayer* RewardTipLayer::create(const std::vector<itemMap>& items, Style style, Vec2 burstPlace) {
    return make<RewardTipLayer>(items, style, burstPlace);
}

RewardTipLayer* RewardTipLayer::create(const std::vector<itemMap>& items, bool celebrates) {
    return create(items, celebrates ? Celebrates : OnlyShows);
}

bool RewardTipLayer::init(const std::vector<itemMap>& items, Style style, Vec2 burstPlace) {
    if (items.empty() || !Layer::init()) return false;
    openLayout("tanchuanTips.csb");
    SetTitle(textOf("key567"));                       // "Rewards"
    setText(m_csbNode, "Text_17", textOf("key568"));  // "OK"
    bindButton("btn_FH", Cancel);                     // invisible, and as large as the screen
    bindButton("btn_GM", Confirm);
    layOut(items);
    if (style == Celebrates) celebrate(burstPlace);
    return true;
}

void RewardTipLayer::SetTitle(const std::string& title) {
    setText(m_csbNode, "Text_1", title);
}

// Arranges the items symmetrically around "Node_1". For each row length up to `maxPlaces`, the layout has a
// node that marks the place of the first item: "Node_3" is for a row of three. Longer rows are squeezed into
// the width of `maxPlaces` items.
void RewardTipLayer::layOut(const std::vector<itemMap>& items) {
    Node* middle = find(m_csbNode, "Node_1");
    Node* first = find(m_csbNode, "Node_" + std::to_string(std::min(items.size(), maxPlaces)));
    if (!middle || !first) return;
    const float width = 2 * (middle->getPositionX() - first->getPositionX());
    const float step = items.size() > 1 ? width / static_cast<float>(items.size() - 1) : 0;
    Vec2 place = first->getPosition();
    for (const itemMap& item : items) {
        Node* cell = addLayout(m_csbNode, "jiangliTC.csb");
        cell->setPosition(place);
        place.x += step;
        showItem(cell, item);
    }
}

// Lights flash, then the box pops up, and then it glows.
void RewardTipLayer::celebrate(Vec2 burstPlace) {
    playSound("common_get_reward.mp3");
    for (const char* flash : {"interfacetanchuangjiangli03_1", "interfacetanchuangjiangli04_1",
                              "interfacetanchuangjiangli05_1"}) {
        playSpine(flash, this, {.place = burstPlace, .isLight = true, .anchor = {0, 0}});
    }
    m_csbNode->setScale(0);
    m_csbNode->runAction(sequence(wait(0.45f), scaleTo(0.1f, 1.1f), scaleTo(0.05f, 1.f)));
    m_csbNode->callAfter(0.5f, [this] {
        for (const char* glow : {"interfacetanchuangjiangli01_1", "interfacetanchuangjiangli02_1"}) {
            playSpine(glow, this, {.isLight = true, .loops = true, .anchor = {0, 0}});
        }
    });
}
