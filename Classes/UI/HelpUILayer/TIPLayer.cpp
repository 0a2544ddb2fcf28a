#include "UI/HelpUILayer/TIPLayer.h"

#include <array>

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

enum Type { Tip, CancelAndOk, Ok, OkThatStays, BuyStamina, NoDiamonds, Update };
enum ButtonTag { Cancel = 0, Confirm = 1, ConfirmThatStays = 3 };

constexpr Vec2 centre{667, 375};
constexpr Color3B tooDear{255, 1, 1};
constexpr std::array<const char*, 7> layouts{"weikaifang.csb",  "tanchuang.csb",  "weikaifang0.csb",
                                             "weikaifang0.csb", "goumaitili.csb", "zuanshibuzu.csb",
                                             "tanchuang1.csb"};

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
    auto* dim = ColorLayer::create({0, 0, 0, 100});
    addChild(dim);

    m_csbNode = Layouts::load(layouts[static_cast<size_t>(m_tipType)]);
    Node* panel = find(m_csbNode, "Panel_CARD");
    switch (m_tipType) {
        case Tip:
            setText(panel, "Text_1", text);
            dim->setVisible(false);
            closeItself(text);
            break;
        case CancelAndOk:
            setText(panel, "Text_1", text);
            bindButton("btn_QX", Cancel, "key_L4");
            bindButton("btn_QD", Confirm, "key_L5");
            break;
        case Ok:
        case OkThatStays:
            setText(panel, "Text_1", text);
            bindButton("btn_QX", m_tipType == Ok ? Confirm : ConfirmThatStays, "key_L5");
            break;
        case BuyStamina: showStaminaOffer(); break;
        case NoDiamonds:
            setText(panel, "Text_DJ", textOf("key573"));
            setText(panel, "Text_1", textOf("key574"));
            setText(panel, "Text_17", textOf("key575"));
            break;
        case Update:
            setText(panel, "Text_1", text);
            setText(panel, "Text_DJ_0", localText("key_L3"));
            m_priceText = find<Text>(panel, "Text_DJ");
            bindButton("btn_QX", Cancel, "key_L4");
            bindButton("btn_QD", Confirm, "key_L5");
            if (auto* cancel = find(panel, "btn_QX")) cancel->setVisible(false);
            break;
    }
    if (m_tipType == BuyStamina || m_tipType == NoDiamonds) {
        bindButton("btn_FH", Cancel, nullptr);
        bindButton("btn_GM", Confirm, nullptr);
    }

    m_csbNode->setAnchorPoint({0.5f, 0.5f});
    m_csbNode->setPosition(centre);
    addChild(m_csbNode);
    m_csbNode->setScale(0.1f);
    m_csbNode->runAction(sequence(scaleTo(0.15f, 0.5f), scaleTo(0.1f, 1.1f), scaleTo(0.1f, 1.f)));
    swallowTouches(this);
    return true;
}

// A title without a key belongs to the layout.
void TIPLayer::bindButton(const char* name, int tag, const char* titleKey) {
    auto* button = dynamic_cast<Button*>(bindClick(m_csbNode, name, {this, &TIPLayer::menuCallback}, tag));
    if (!button) return;
    button->setPressedActionEnabled(true);
    if (titleKey) button->setTitleText(localText(titleKey));
}

void TIPLayer::showStaminaOffer() {
    const auto* game = CGameData::getInstance();
    const auto& prices = game->buyStaminaCostDiamond;
    const auto bought = static_cast<size_t>(std::max(0, game->myMaster->buyStaminaCnt));
    setText(m_csbNode, "Text_1", textOf("key571"));
    setText(m_csbNode, "Text_17", textOf("key572"));
    setText(m_csbNode, "Text_DJ", std::to_string(game->buyStaminaReturnStamina));
    setText(m_csbNode, "Text_XYCS", std::to_string(prices.size() - std::min(bought, prices.size())));
    if (bought >= prices.size()) {
        log("assertion: jni/../../Classes/UI/HelpUILayer/TIPLayer function:%s line:%d", "init", 141);
        setText(m_csbNode, "Text_DB", "");
        return;
    }
    auto* price = dynamic_cast<Text*>(setText(m_csbNode, "Text_DB", std::to_string(prices[bought])));
    if (price && game->myMaster->diamond < prices[bought]) price->setTextColor(tooDear);
}

// A tip has a ground as wide as its words, and needs no button.
void TIPLayer::closeItself(const std::string& text) {
    float height = 0;
    if (Node* ground = find(m_csbNode, "Image_BG")) {
        height = ground->getContentSize().height;
        ground->setVisible(false);
    }
    auto* ground = NineSlice::create("pic_tips.png");
    float width = Label::measure(text, Label::defaultFont, 50).width + 300;
    ground->setPreferredSize({static_cast<float>(static_cast<int>(width)), height});
    if (Node* place = find(m_csbNode, "Node_1")) place->addChild(ground);

    runAction(sequence(wait(1.1f), call([this] {
                           for (Node* child : m_csbNode->getChildren()) child->runAction(fadeOut(0.2f));
                       }),
                       wait(0.2f), removeSelf()));
}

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
    if (m_okCallback) m_quitCallback(this);  // a box without an OK target calls nobody
}

void TIPLayer::setTextInfo(float megabytes) {
    if (m_priceText) m_priceText->setString(format(localText("key_L1"), megabytes));
}

void TIPLayer::close(std::function<void()> done) {
    if (std::exchange(m_isClosing, true)) return;  // a second tap finds the box on its way out
    m_csbNode->runAction(sequence(scaleTo(0.1f, 1.2f), scaleTo(0.1f, 1.f), call([this] {
                                      for (Node* child : m_csbNode->getChildren())
                                          child->runAction(fadeOut(0.1f));
                                  }),
                                  wait(0.1f), call([this, done = std::move(done)] {
                                      RefPtr<TIPLayer> alive(
                                          this);  // whoever is called may take the box away
                                      done();
                                  })));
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

void TIPLayer::onExit() {
    Layer::onExit();
    if (auto handler = std::exchange(left, nullptr)) handler();
}
