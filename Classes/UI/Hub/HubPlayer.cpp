// The player's data in the hub. The header always shows the most important values, and a tap on the portrait
// opens a pop-up with the rest.
#include <utility>

#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "Tools/GuestKey.h"
#include "UI/Hub/mainlayer.h"
#include "UI/LevelExp.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/draw/ColorLayer.h"
#include "engine/draw/Label.h"
#include "engine/draw/RadialProgress.h"
#include "engine/draw/Sprite.h"
#include "engine/scene/Actions.h"
#include "engine/ui/Text.h"

namespace {

constexpr float nameWidth = 195, popupNameWidth = 330;
constexpr float smallFontFrom = 150;  // names that are wider than this use the small font size
constexpr float nameFontSize = 26, smallNameFontSize = 20;
constexpr Vec2 popupPlace{259, 96};
constexpr float staminaWidth = 86;
constexpr const char *expCaption = "Text_2_0", *fullInCaption = "Text_2_0_1_1";

// Returns the player's stamina, including the points regained since the last reply.
int currentStamina() {
    auto* game = CGameData::getInstance();
    return game->myMaster->stamina + game->getNowStaminaRev();
}

std::string staminaWords() {
    return format("%d/%d", currentStamina(), CGameData::getInstance()->myMaster->maxStamina);
}

// --- The header

// Shows a long name in a smaller font, and squeezes it if it is still too wide.
void showName(Node* panel) {
    auto* name = find<Text>(panel, "Text_ZJMC");
    if (!name) return;
    const std::string& words = CGameData::getInstance()->myMaster->name;
    name->setString(words);
    const float width = Label::measure(words, Label::defaultFont, nameFontSize).width;
    if (width > smallFontFrom) name->setFontSize(smallNameFontSize);
    fitText(name, nameWidth);
}

// Adds a ring around the portrait, which fills with the experience for the next level.
void addExpRing(Node* panel) {
    Node* place = find(find(panel, "touxiangkuang"), "Node_1");
    if (!place) return;
    auto* bar = RadialProgress::create(Sprite::create("pic_zhujiemianjindutiao.png"));
    bar->setPercentage(expOfLevel().percent());
    bar->setRotation(-180);
    place->addChild(bar);
}

// --- The pop-up with the details

// Shows the time until the next point of stamina and the time until the stamina is full.
void showStaminaTimes(Node* popup) {
    auto* game = CGameData::getInstance();
    const bool isFull = currentStamina() >= game->myMaster->maxStamina;
    const int secondsUntilNextPoint = game->getNowOneStaminaRevTime();
    const int secondsUntilFull = game->getNowStaminaRevTime();
    const std::string full = textOf("key601");  // "Full"
    setText(popup, "Text_TL", staminaWords());
    setText(popup, "Text_HFSJ", isFull ? full : clockWords(secondsUntilNextPoint));
    setText(popup, "Text_QBHF", clockWords(secondsUntilFull));
    setShown(popup, "Text_QBHF", !isFull);
    setShown(popup, fullInCaption, !isFull);
}

void fillPlayerPopup(Node* page) {
    const Master* player = CGameData::getInstance()->myMaster;
    setPicture(page, "Image_ZJ", portraitOfPlayer("zhujue_0%d.png", player->picture));
    fitText(setText(page, "Text_MC", player->name), popupNameWidth);
    setText(page, "Text_DJ", std::to_string(player->lv));
    setText(page, "Text_ID", GuestKey::alias(player->uid));
    setText(page, "Text_ZJXX", textOf("key700"));    // "Lamplighter"
    setText(page, "Text_2_0_1", textOf("key701"));   // "Stamina:"
    setText(page, "Text_2_0_0", textOf("key703"));   // "Next point:"
    setText(page, fullInCaption, textOf("key704"));  // "Full in:"

    const auto exp = expOfLevel();
    const bool isAtHighestLevel = exp.needed == 0;
    setText(page, expCaption, textOf("key702"));  // "Experience:"
    setText(page, "Text_JY", exp.words());        // empty at the highest level
    setShown(page, expCaption, !isAtHighestLevel);
    showStaminaTimes(page);
}

}  // namespace

void mainlayer::addHeader() {
    auto* game = CGameData::getInstance();
    Master* player = game->myMaster;
    player->topfullExp = game->getCurrentUserMaxExp(player->lv);  // only read by apps that embed the game
    setText(panel, "Text_LV1", textOf("key705"));                 // "Lv."
    setText(panel, "Text_LV", std::to_string(player->lv));
    for (const char* unused : {"Text_VIP", "Text_VIPN", "LoadingBar_1"}) hide(panel, unused);
    if (Node* frame = find(panel.get(), "Image_ZX")) frame->setLocalZOrder(5);
    setPicture(panel, "Image_ZJ", portraitOfPlayer("icon_touxiang0%d.png", player->picture));
    showName(panel);
    addExpRing(panel);
    setMoneyText(find<Text>(panel.get(), "Text_M"));
    setDiamondText(find<Text>(panel.get(), "Text_H"));
    staminaText = find<Text>(panel.get(), "Text_TI");
    updateStamina();
}

// Updates the stamina once a second, because the player regains some over time.
void mainlayer::updateStamina(float) {
    if (staminaText) {
        staminaText->setString(staminaWords());
        fitText(staminaText, staminaWidth);
    }
    if (playerPopup) showStaminaTimes(playerPopup);
}

// --- The pop-up with the details

void mainlayer::userInfoShow(Ref*) {
    playClick();
    if (playerPopup || isIgnoringClicks) return;
    ignoreClicksBriefly();
    Node* dim = ColorLayer::create({0, 0, 0, 200});
    playerPopup = dim;
    addChild(dim, popupZ);
    Node* page = addLayout(dim, "zhujuexiangqing0.csb");
    page->setPosition(popupPlace);
    bindQuietClick(page, "btn_FH", [this](Ref* sender) { userInfoBntShow(sender); });
    fillPlayerPopup(page);
    swallowTouches(dim);
}

// Despite its name, closes the pop-up.
void mainlayer::userInfoBntShow(Ref*) {
    Node* closing = std::exchange(playerPopup, nullptr);
    if (closing) closeBox(closing, [closing] { closing->removeFromParent(); });
}
