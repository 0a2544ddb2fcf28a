// The game's message boxes: short tips that disappear by themselves, questions, and offers to buy something.

#include "UI/HelpUILayer/TIPLayer.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "Tools/LocalMultiLanguage.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/draw/Label.h"
#include "engine/draw/NineSlice.h"
#include "engine/scene/Actions.h"
#include "engine/scene/Touch.h"
#include "engine/ui/Button.h"
#include "engine/ui/Text.h"

namespace {

struct BoxButton {
    const char* name;
    int tag;
    const char* titleKey;  // null if the layout already contains the title
};
struct BoxKind {
    const char* layout;
    std::vector<BoxButton> buttons;
};

BoxKind kindOf(int type) {
    using enum BoxLayer::ButtonTag;
    // The titles are "Cancel" (key_L4) and "OK" (key_L5).
    const BoxButton cancel{"btn_QX", Cancel, "key_L4"}, ok{"btn_QD", Confirm, "key_L5"};
    const std::vector<BoxButton> offer{{"btn_FH", Cancel, nullptr}, {"btn_GM", Confirm, nullptr}};
    switch (type) {
        case TIPLayer::Tip: return {"weikaifang.csb", {}};
        case TIPLayer::CancelAndOk: return {"tanchuang.csb", {cancel, ok}};
        case TIPLayer::OkThatStays:
            return {"weikaifang0.csb", {{"btn_QX", ConfirmWithoutRemoving, "key_L5"}}};
        case TIPLayer::BuyStamina: return {"goumaitili.csb", offer};
        case TIPLayer::NoDiamonds: return {"zuanshibuzu.csb", offer};
        case TIPLayer::Update: return {"tanchuang1.csb", {cancel, ok}};
        case TIPLayer::Ok:
        default: return {"weikaifang0.csb", {{"btn_QX", Confirm, "key_L5"}}};
    }
}

// Returns a text that is part of the installed game. Message boxes can open before the other texts have been
// downloaded.
std::string localText(const char* key) {
    return LocalMultiLanguage::getInstance()->ConvertByLanguage(key);
}

}  // namespace

TIPLayer* TIPLayer::create(const std::string& text, int type) {
    return make<TIPLayer>(text, type);
}

bool TIPLayer::init(const std::string& text, int type) {
    if (!Layer::init()) return false;
    m_tipType = type;
    const BoxKind kind = kindOf(type);
    // A tip blocks the first tap, but a quick second tap reaches the button below, because the tip is
    // temporary.
    TouchListener* touchBlocker = openLayout(kind.layout);
    touchBlocker->setTemporary(type == Tip);
    showWords(text);
    for (const BoxButton& one : kind.buttons) {
        Button* button = bindButton(one.name, one.tag);
        if (button && one.titleKey) button->setTitleText(localText(one.titleKey));
    }

    m_csbNode->setScale(0.1f);
    m_csbNode->runAction(sequence(scaleTo(0.15f, 0.5f), scaleTo(0.1f, 1.1f), scaleTo(0.1f, 1.f)));
    if (type == Tip) disappearAfterReading(text);
    return true;
}

// Removes a tip when the player has had time to read it. Long tips stay visible for longer, but all tips
// block touches for the same time.
void TIPLayer::disappearAfterReading(const std::string& text) {
    constexpr float shortestSeconds = 1.1f, fadeSeconds = 0.2f;
    constexpr float blockingSeconds = shortestSeconds + fadeSeconds;  // until a short tip has disappeared
    constexpr float bytesPerSecond = 20;  // reading speed; a Chinese character takes as long as three letters
    m_dim->setVisible(false);
    callAfter(blockingSeconds, [this] {  // the screen may have added listeners, too (`TokenShop`)
        for (Ref* listener : RefVector<Ref>(getListeners())) removeListener(listener);
    });
    const float readingSeconds = std::max(shortestSeconds, static_cast<float>(text.size()) / bytesPerSecond);
    runAction(sequence(wait(readingSeconds), call([this] { fadeAway(fadeSeconds); }), wait(fadeSeconds),
                       removeSelf()));
}

void TIPLayer::showWords(const std::string& text) {
    if (m_tipType == BuyStamina) return showStaminaOffer();
    if (m_tipType == NoDiamonds) return showDiamondOffer();
    setText(m_csbNode, "Text_1", text);
    if (m_tipType == Update) showDownload();
    if (m_tipType == Tip) addBackground(text);
}

void TIPLayer::showDiamondOffer() {
    setText(m_csbNode, "Text_DJ", textOf("key573"));  // "More diamonds needed"
    setText(m_csbNode, "Text_1", textOf("key574"));   // "This costs more diamonds than you have."
    setText(m_csbNode, "Text_17", textOf("key575"));  // "Would you like to visit the shop?"
}

// The download cannot be cancelled. `setTextInfo` shows its size.
void TIPLayer::showDownload() {
    setText(m_csbNode, "Text_DJ_0", localText("key_L3"));  // "Download size:"
    m_priceText = dynamic_cast<Text*>(setText(m_csbNode, "Text_DJ", ""));
    hide(m_csbNode, "btn_QX");  // "Cancel"; apps that use the game as a library can show it again
}

void TIPLayer::showStaminaOffer() {
    const auto* game = CGameData::getInstance();
    const auto prices = game->staminaPricesLeft();
    setText(m_csbNode, "Text_1", textOf("key571"));   // "Stamina per purchase:"
    setText(m_csbNode, "Text_17", textOf("key572"));  // "Purchases left today:"
    setText(m_csbNode, "Text_DJ", std::to_string(game->buyStaminaReturnStamina));
    setText(m_csbNode, "Text_XYCS", std::to_string(prices.size()));

    auto* price = find<Text>(m_csbNode, "Text_DB");
    if (!price) return;
    if (prices.empty()) return price->setVisible(false);  // no stamina is for sale
    price->setString(std::to_string(prices.front()));
    constexpr Color3B tooExpensive{255, 1, 1};
    if (game->myMaster->diamond < prices.front()) price->setTextColor(tooExpensive);
}

// Adds a background that is wider than the text.
void TIPLayer::addBackground(const std::string& text) {
    Node* ground = find(m_csbNode, "Image_BG");
    Node* place = find(m_csbNode, "Node_1");
    if (!ground || !place) return;
    ground->setVisible(false);
    constexpr float fontSize = 50, margin = 150;
    const float textWidth = Label::measure(text, Label::defaultFont, fontSize).width;
    auto* strip = NineSlice::create("pic_tips.png");
    strip->setPreferredSize({std::floor(textWidth + 2 * margin), ground->getContentSize().height});
    place->addChild(strip);
}

void TIPLayer::setTextInfo(float megabytes) {
    if (m_priceText) m_priceText->setString(format(localText("key_L1"), megabytes));  // "%.2f MB"
}
