#include "UI/HelpUILayer/TIPLayer.h"

#include <array>
#include <utility>
#include <vector>

#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "Tools/LocalMultiLanguage.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/draw/ColorLayer.h"
#include "engine/draw/Label.h"
#include "engine/draw/NineSlice.h"
#include "engine/scene/Actions.h"
#include "engine/ui/Button.h"
#include "engine/ui/Layouts.h"
#include "engine/ui/Text.h"

namespace {

constexpr Vec2 centre{667, 375};
constexpr int dimness = 100;
constexpr Color3B tooDear{255, 1, 1};

enum ButtonTag { Cancel = 0, Confirm = 1, ConfirmThatStays = 3 };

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

    auto* dim = ColorLayer::create({0, 0, 0, 0});
    dim->setVisible(m_tipType != Tip);
    dim->runAction(fadeTo(0.15f, dimness));
    addChild(dim);
    m_dim = dim;

    m_csbNode = Layouts::load(kind.layout);
    m_csbNode->setAnchorPoint({0.5f, 0.5f});
    m_csbNode->setPosition(centre);
    addChild(m_csbNode);
    showWords(text);
    for (const BoxButton& button : kind.buttons) bindButton(button.name, button.tag, button.titleKey);

    m_csbNode->setScale(0.1f);
    m_csbNode->runAction(sequence(scaleTo(0.15f, 0.5f), scaleTo(0.1f, 1.1f), scaleTo(0.1f, 1.f)));
    if (m_tipType == Tip) {
        runAction(sequence(wait(1.1f), call([this] { fadeAway(0.2f); }), wait(0.2f), removeSelf()));
    }
    swallowTouches(this);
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

void TIPLayer::bindButton(const char* name, int tag, const char* titleKey) {
    auto* button = dynamic_cast<Button*>(bindClick(m_csbNode, name, {this, &TIPLayer::menuCallback}, tag));
    if (!button) return;
    button->setPressedActionEnabled(true);
    if (titleKey) button->setTitleText(localText(titleKey));
}

void TIPLayer::setTextInfo(float megabytes) {
    if (m_priceText) m_priceText->setString(format(localText("key_L1"), megabytes));
}

// --- Callbacks and closing

void TIPLayer::ADDUITarget(Callback callback) {
    if (callback) m_okCallback = callback;
}

void TIPLayer::ADDUIQuitTarget(Callback callback) {
    if (callback) m_quitCallback = callback;
}

void TIPLayer::UICallbackTarget() {
    m_okCallback(this);
}

void TIPLayer::UICallQuitbackTarget() {
    if (m_okCallback) m_quitCallback(this);
}

void TIPLayer::menuCallback(Ref* sender) {
    switch (static_cast<Node*>(sender)->getTag()) {
        case Cancel:
            close([this] {
                UICallQuitbackTarget();
                removeFromParent();
            });
            break;
        case Confirm:
            close([this] {
                UICallbackTarget();
                removeFromParent();
            });
            break;
        case 2:
        case ConfirmThatStays: close([this] { UICallbackTarget(); }); break;
        default: break;
    }
}

void TIPLayer::close(std::function<void()> done) {
    if (std::exchange(m_isClosing, true)) return;  // a second tap finds the box on its way out
    m_csbNode->runAction(sequence(scaleTo(0.1f, 1.2f), scaleTo(0.1f, 1.f), call([this] { fadeAway(0.1f); }),
                                  wait(0.1f), call([this, done = std::move(done)] {
                                      RefPtr<TIPLayer> alive(this);  // the callback may take the box away
                                      done();
                                  })));
}

void TIPLayer::fadeAway(float seconds) {
    m_dim->runAction(fadeOut(seconds));
    for (Node* child : m_csbNode->getChildren()) child->runAction(fadeOut(seconds));
}

void TIPLayer::onExit() {
    Layer::onExit();
    if (auto handler = std::exchange(left, nullptr)) handler();
}
