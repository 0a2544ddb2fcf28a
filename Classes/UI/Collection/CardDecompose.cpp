// The third tab of a card's pop-up: releasing copies for hero souls.
#include <algorithm>
#include <array>
#include <string>

#include "CoreFight/Cards/CardSprite.h"
#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "Tools/AudioManager.h"
#include "Tools/MultiLanguageTools.h"
#include "UI/Collection/Cardmoreinfolayer.h"
#include "UI/HelpUILayer/TIPLayer.h"
#include "UI/ScreenTools.h"
#include "engine/base/Format.h"
#include "engine/base/NotificationCenter.h"
#include "engine/scene/Actions.h"
#include "engine/skeleton/Spine.h"

namespace {

constexpr Vec2 onCard{245, 450}, onScreen{667, 375};
constexpr float lastCopySeconds = 3;

// What the player can release.
enum Option {
    OneCopy,               // one copy of this card
    AllButOne,             // all copies of this card except one
    AllButOneOfEveryCard,  // the same, for every card
    optionCount
};
constexpr const char* optionNames[optionCount] = {"dismiss_one", "keep_one",
                                                  "all_keep_one"};  // for the server

}  // namespace

Node* Cardmoreinfolayer::decomposeCard() {
    Node* layer = Node::create();
    addLayout(layer, "fenjiejiemian.csb");
    for (auto [text, key] :
         {std::pair("Text_SJ", "key791"), std::pair("Text_XX1", "key792"), std::pair("Text_XX2", "key793")}) {
        setText(layer, text, textOf(key));
    }
    for (int option = 0; option < optionCount; ++option) {
        bindClick(layer, format("btn_YH%d", option + 1), [this, option](Ref*) { judgeDecompose(option); });
        setShown(layer, format("Image_WFFJ%d", option), false);
    }
    return layer;
}

// Returns how many copies of a card `AllButOneOfEveryCard` releases. The server keeps the copies that teams
// need, but only one copy of the card in this pop-up.
int Cardmoreinfolayer::spareCopies(const CardSprite* own) const {
    const int kept = own->id == card->id ? 1 : std::max(1, copiesInTeams(own->id));
    return std::max(0, own->num - kept);
}

// Returns the hero souls for each `Option`.
std::array<int, 3> Cardmoreinfolayer::getAddNum() const {
    if (!card) return {0, 0, 0};
    const auto& prices = CGameData::getInstance()->dismissProductHeroSoul;
    int soulsForAll = 0;
    for (const CardSprite* own : CGameData::getInstance()->myMaster->cards)
        soulsForAll += spareCopies(own) * std::max(0, priceOf(own, prices));
    const int soulsPerCopy = card->num > 0 ? std::max(0, priceOf(card, prices)) : 0;
    return {soulsPerCopy, (card->num - 1) * soulsPerCopy, soulsForAll};
}

void Cardmoreinfolayer::showSouls() {
    const std::array<int, 3> souls = getAddNum();
    for (int option = 0; option < optionCount; ++option) {
        const int gain = souls[static_cast<size_t>(option)];
        setShown(panel, format("btn_YH%d", option + 1), gain > 0);
        setShown(panel, format("Image_WFFJ%d", option), gain <= 0);
        setText(panel, format("Text_FJ%d", option), std::to_string(gain));
        setShown(panel, format("Text_FJ%d", option), gain > 0);
        Node *words = find(panel.get(), format("Text_XX%d", option + 1)),
             *button = find(panel.get(), format("btn_YH%d", option + 1));
        if (gain <= 0 && words && button) words->setPositionY(button->getPositionY());
    }
    if (card && card->num == 1) setText(panel, "Text_XX1", translated("Your last copy of this card"));
}

// Returns the question that the player has to confirm before this release. Returns "" if the release is
// harmless, because no team needs the copies and some remain.
std::string Cardmoreinfolayer::questionBefore(int option) const {
    const auto* game = CGameData::getInstance();
    const bool takesFromTeam = option == OneCopy ? card->num - 1 < copiesInUse : copiesInUse > 1;
    std::string question;
    if (option == OneCopy && card->num == 1) {
        question = format(textOf("key833"), card->name, priceOf(card, game->summonCoe));
    } else if (option == AllButOneOfEveryCard) {
        int copies = 0;
        for (const CardSprite* own : game->myMaster->cards) copies += spareCopies(own);
        question = format(textOf("key834"), copies, getAddNum()[AllButOneOfEveryCard]);
    } else {
        return takesFromTeam ? textOf("key553") : "";
    }
    return takesFromTeam ? question + " " + textOf(option == OneCopy ? "key836" : "key835") : question;
}

void Cardmoreinfolayer::judgeDecompose(int option) {
    removeAllEffect();
    if (!card || areButtonsPaused) return;
    decomposeOption = option;
    const std::string question = questionBefore(option);
    if (question.empty()) return DecomposeCardCallBack(nullptr);
    CreateTIPLayer(question, {this, &Cardmoreinfolayer::DecomposeCardCallBack}, TIPLayer::CancelAndOk,
                   nullptr);
}

void Cardmoreinfolayer::DecomposeCardCallBack(Ref*) {
    areButtonsPaused = true;
    if (card) RequestData::getInstance()->send_descompeCard(optionNames[decomposeOption], card->id);
}

void Cardmoreinfolayer::setDecomPose() {
    pauseButtons(readingSeconds);
    AudioManager::getInstance()->PlaySound("common_card_decomposition.mp3", false);
    decomPoseEffect();
    setCardInfo();
    if (tab == Decompose) showSouls();
}

void Cardmoreinfolayer::decomPoseEffect() {
    removeAllEffect();
    playEffect("interfacedecomposition01_1", onScreen);
    if (!panel) return;
    panel->runAction(sequence(wait(0.1f), call([this] {
                                  for (int light = 0; light < 2; ++light)
                                      playEffect("interfacedecomposition02_1", onScreen);
                              }),
                              wait(0.1f),
                              call([this] { playEffect("interfacedecomposition04_1", onScreen); })));
}

// Runs when the player has released the last copy. The card fades out, then the pop-up closes.
void Cardmoreinfolayer::setDecomPoseIsNumZero() {
    setShown(this, "btn_skillFH", false);
    post("hideHandbookBackBtn", TextObject::create("0"));
    setDecomPose();
    Node* touchBlocker = Node::create();
    swallowTouches(touchBlocker);
    addChild(touchBlocker, 1);
    if (face) fadeOutAction(face, 1.5f);
    if (Spine* dust = playEffect("interface_carddissipate", onCard)) dust->setScale(4 / 3.f);
    runAction(sequence(wait(lastCopySeconds), call([this] {
                           const RefPtr<Cardmoreinfolayer> held = this;
                           post("hideHandbookBackBtn", TextObject::create("1"));
                           removeFromParent();
                       })));
}
