// The player's data in the hub: the header, and the panel that opens with a tap on the portrait.
#include <algorithm>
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
#include "engine/skeleton/Spine.h"
#include "engine/ui/Text.h"

namespace {

constexpr float nameWidth = 195, panelNameWidth = 330;
constexpr float longNameWidth = 150;  // wider names use the small font size
constexpr float nameFontSize = 26, smallNameFontSize = 20;
constexpr Vec2 panelPlace{259, 96};

}  // namespace

void mainlayer::addHeader() {
    auto* game = CGameData::getInstance();
    Master* player = game->myMaster;
    player->topfullExp = game->getCurrentUserMaxExp(player->lv);  // only read by apps that use the library
    setText(panel, "Text_LV1", textOf("key705"));                 // "Lv."
    setText(panel, "Text_LV", std::to_string(player->lv));
    for (const char* unused : {"Text_VIP", "Text_VIPN", "LoadingBar_1"}) setShown(panel, unused, false);
    for (const char* countdown : {"Text_SJWB", "Image_SJZ", "Image_SJBG"}) setShown(panel, countdown, false);
    if (Node* frame = find(panel.get(), "Image_ZX")) frame->setLocalZOrder(5);
    setPicture(panel, "Image_ZJ", portraitOfPlayer("icon_touxiang0%d.png", player->picture));
    if (auto* name = find<Text>(panel.get(), "Text_ZJMC")) {
        name->setString(player->name);
        const float width = Label::measure(player->name, Label::defaultFont, nameFontSize).width;
        if (width > longNameWidth) name->setFontSize(smallNameFontSize);
        fitText(name, nameWidth);
    }
    if (Node* place = find(find(panel.get(), "touxiangkuang"), "Node_1")) {
        auto* bar = RadialProgress::create(Sprite::create("pic_zhujiemianjindutiao.png"));
        bar->setPercentage(expOfLevel().percent());
        bar->setRotation(-180);
        place->addChild(bar);
    }
    setMoneyText(find<Text>(panel.get(), "Text_M"));
    setDiamondText(find<Text>(panel.get(), "Text_H"));
    staminaText = find<Text>(panel.get(), "Text_TI");
    updateStamina(0);
    addChestClock();
}

// Adds the clock that runs while a chest counts down.
void mainlayer::addChestClock() {
    Node* place = find(panel.get(), "Image_SJZ");
    if (!place) return;
    Spine* clock = CREATE_COMMON_SPINE("interface_clockswalk_0", place->getParent(), false, {0, 0});
    chestClock = clock;
    if (!clock) return;
    clock->setPosition(place->getPosition());
    clock->setScale(0.5f);
    clock->setVisible(false);
    clock->setAnimation(0, "animation", true);
}

// --- The panel

void mainlayer::userInfoShow(Ref*) {
    playClick();
    if (playerPanel || isIgnoringClicks) return;
    ignoreClicksBriefly();
    Node* dim = ColorLayer::create({0, 0, 0, 200});
    playerPanel = dim;
    addChild(dim, popupZ);
    Node* page = addLayout(dim, "zhujuexiangqing0.csb");
    page->setPosition(panelPlace);

    const Master* player = CGameData::getInstance()->myMaster;
    setPicture(page, "Image_ZJ", portraitOfPlayer("zhujue_0%d.png", player->picture));
    fitText(setText(page, "Text_MC", player->name), panelNameWidth);
    setText(page, "Text_DJ", std::to_string(player->lv));
    setText(page, "Text_JY", expOfLevel().words());
    setText(page, "Text_ID", GuestKey::alias(player->uid));
    constexpr std::pair<const char*, const char*> captions[] = {{"Text_ZJXX", "key700"},      // "Lamplighter"
                                                                {"Text_2_0_1", "key701"},     // "Stamina:"
                                                                {"Text_2_0", "key702"},       // "Experience:"
                                                                {"Text_2_0_0", "key703"},     // "Next point:"
                                                                {"Text_2_0_1_1", "key704"}};  // "Full in:"
    for (const auto& [widget, key] : captions) setText(page, widget, textOf(key));
    const bool isAtHighestLevel = expOfLevel().needed == 0;
    setShown(page, "Text_2_0", !isAtHighestLevel);
    bindQuietClick(page, "btn_FH", [this](Ref* sender) { userInfoBntShow(sender); });
    showStaminaTimes();
    swallowTouches(dim);
}

// Despite its name, closes the panel.
void mainlayer::userInfoBntShow(Ref*) {
    Node* closing = std::exchange(playerPanel, nullptr);
    if (closing) closeBox(closing, [closing] { closing->removeFromParent(); });
}

void mainlayer::showStaminaTimes() {
    if (!playerPanel) return;
    auto* game = CGameData::getInstance();
    const int now = game->myMaster->stamina + game->getNowStaminaRev();
    const bool isFull = now >= game->myMaster->maxStamina;
    setText(playerPanel, "Text_TL", format("%d/%d", now, game->myMaster->maxStamina));
    setText(playerPanel, "Text_HFSJ",
            isFull ? textOf("key601") : clockWords(game->getNowOneStaminaRevTime()));  // "Full"
    setText(playerPanel, "Text_QBHF", clockWords(game->getNowStaminaRevTime()));
    setShown(playerPanel, "Text_QBHF", !isFull);
    setShown(playerPanel, "Text_2_0_1_1", !isFull);
}
