#include "UI/HelpUILayer/TIPLayer.h"

#include <algorithm>
#include <array>
#include <vector>

#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "Tools/LocalMultiLanguage.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/draw/Label.h"
#include "engine/draw/NineSlice.h"
#include "engine/scene/Actions.h"
#include "engine/scene/Touch.h"
#include "engine/ui/Button.h"
#include "engine/ui/Text.h"

namespace {

constexpr Color3B tooDear{255, 1, 1};
// So long a tip also covers what lies below. A longer one is in nobody's way after that.
constexpr float tipSeconds = 1.1f, tipFades = 0.2f;
constexpr float lettersPerSecond = 20;

// A title without a key belongs to the layout.
struct BoxButton {
    const char* name;
    int tag;
    const char* titleKey;
};
struct BoxKind {
    const char* layout;
    std::vector<BoxButton> buttons;
};

const std::array<BoxKind, 7>& kinds() {
    using enum BoxLayer::ButtonTag;
    static const std::array<BoxKind, 7> byType{{
        {"weikaifang.csb", {}},
        {"tanchuang.csb", {{"btn_QX", Cancel, "key_L4"}, {"btn_QD", Confirm, "key_L5"}}},
        {"weikaifang0.csb", {{"btn_QX", Confirm, "key_L5"}}},
        {"weikaifang0.csb", {{"btn_QX", ConfirmThatStays, "key_L5"}}},
        {"goumaitili.csb", {{"btn_FH", Cancel, nullptr}, {"btn_GM", Confirm, nullptr}}},
        {"zuanshibuzu.csb", {{"btn_FH", Cancel, nullptr}, {"btn_GM", Confirm, nullptr}}},
        {"tanchuang1.csb", {{"btn_QX", Cancel, "key_L4"}, {"btn_QD", Confirm, "key_L5"}}},
    }};
    return byType;
}

std::string localText(const char* key) {
    return LocalMultiLanguage::getInstance()->ConvertByLanguage(key);
}

}  // namespace

TIPLayer* TIPLayer::create(const std::string& text, int type) {
    return make<TIPLayer>(text, type);
}

bool TIPLayer::init(const std::string& text, int type) {
    if (!Layer::init()) return false;
    m_tipType = type >= Tip && type <= Update ? type : int{Ok};
    const BoxKind& kind = kinds()[static_cast<size_t>(m_tipType)];

    openLayout(kind.layout)->setPassing(m_tipType == Tip);
    showWords(text);
    for (const BoxButton& one : kind.buttons) {
        Button* button = bindButton(one.name, one.tag);
        if (button && one.titleKey) button->setTitleText(localText(one.titleKey));
    }

    m_csbNode->setScale(0.1f);
    m_csbNode->runAction(sequence(scaleTo(0.15f, 0.5f), scaleTo(0.1f, 1.1f), scaleTo(0.1f, 1.f)));
    if (m_tipType == Tip) {
        m_dim->setVisible(false);
        runAction(sequence(wait(tipSeconds + tipFades), call([this] {
                               for (Ref* touches : RefVector<Ref>(getListeners())) removeListener(touches);
                           })));
        const float read = std::max(tipSeconds, static_cast<float>(text.size()) / lettersPerSecond);
        runAction(sequence(wait(read), call([this] { fadeAway(tipFades); }), wait(tipFades), removeSelf()));
    }
    return true;
}

void TIPLayer::showWords(const std::string& text) {
    switch (m_tipType) {
        case BuyStamina: return showStaminaOffer();
        case NoDiamonds:
            setText(m_csbNode, "Text_DJ", textOf("key573"));
            setText(m_csbNode, "Text_1", textOf("key574"));
            setText(m_csbNode, "Text_17", textOf("key575"));
            return;
        case Update:
            setText(m_csbNode, "Text_DJ_0", localText("key_L3"));
            m_priceText = dynamic_cast<Text*>(setText(m_csbNode, "Text_DJ", ""));
            if (Node* cancel = find(m_csbNode, "btn_QX")) cancel->setVisible(false);
            break;
        case Tip: layStripUnder(text); break;
        default: break;
    }
    setText(m_csbNode, "Text_1", text);
}

void TIPLayer::showStaminaOffer() {
    const auto* game = CGameData::getInstance();
    const auto prices = game->staminaPricesLeft();
    setText(m_csbNode, "Text_1", textOf("key571"));
    setText(m_csbNode, "Text_17", textOf("key572"));
    setText(m_csbNode, "Text_DJ", std::to_string(game->buyStaminaReturnStamina));
    setText(m_csbNode, "Text_XYCS", std::to_string(prices.size()));
    auto* price = find<Text>(m_csbNode, "Text_DB");
    if (prices.empty()) {
        log("%s function:%s line:%d", "jni/../../Classes/UI/HelpUILayer/TIPLayer", "init", 141);
        if (price) price->setVisible(false);
    } else if (price) {
        price->setString(std::to_string(prices.front()));
        if (game->myMaster->diamond < prices.front()) price->setTextColor(tooDear);
    }
}

// A tip lies on a strip that is wider than its words.
void TIPLayer::layStripUnder(const std::string& text) {
    Node* ground = find(m_csbNode, "Image_BG");
    Node* place = find(m_csbNode, "Node_1");
    if (!ground || !place) return;
    ground->setVisible(false);
    int width = static_cast<int>(Label::measure(text, Label::defaultFont, 50).width + 300);
    auto* strip = NineSlice::create("pic_tips.png");
    strip->setPreferredSize({static_cast<float>(width), ground->getContentSize().height});
    place->addChild(strip);
}

void TIPLayer::setTextInfo(float megabytes) {
    if (m_priceText) m_priceText->setString(format(localText("key_L1"), megabytes));
}
