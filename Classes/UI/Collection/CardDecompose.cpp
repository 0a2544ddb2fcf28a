// The third tab of a card's screen: spare copies become souls.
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
// The copy on show, all but one of them, all but one of every card.
constexpr const char* wishes[] = {"dismiss_one", "keep_one", "all_keep_one"};

}  // namespace

Node* Cardmoreinfolayer::decomposeCard() {
    Node* layer = Node::create();
    addLayout(layer, "fenjiejiemian.csb");
    for (auto [text, key] :
         {std::pair("Text_SJ", "key791"), std::pair("Text_XX1", "key792"), std::pair("Text_XX2", "key793")}) {
        setText(layer, text, textOf(key));
    }
    for (int option = 0; option < static_cast<int>(std::size(wishes)); ++option) {
        bindClick(layer, format("btn_YH%d", option + 1), [this, option](Ref*) { judgeDecompose(option); });
        setShown(layer, format("Image_WFFJ%d", option), false);
    }
    return layer;
}

// How many copies the third wish releases: as the server has it, teams keep theirs but of the card on show.
int Cardmoreinfolayer::spareCopies(const CardSprite* own) const {
    const int kept = own->id == card->id ? 1 : std::max(1, copiesInTeams(own->id));
    return std::max(0, own->num - kept);
}

// The souls for each wish.
std::array<int, 3> Cardmoreinfolayer::getAddNum() const {
    if (!card) return {0, 0, 0};
    const auto& prices = CGameData::getInstance()->dismissProductHeroSoul;
    int ofAll = 0;
    for (const CardSprite* own : CGameData::getInstance()->myMaster->cards)
        ofAll += spareCopies(own) * std::max(0, priceOf(own, prices));
    const int souls = card->num > 0 ? std::max(0, priceOf(card, prices)) : 0;
    return {souls, (card->num - 1) * souls, ofAll};
}

void Cardmoreinfolayer::showSouls() {
    const std::array<int, 3> souls = getAddNum();
    for (int option = 0; option < static_cast<int>(souls.size()); ++option) {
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

// What cannot be taken back, or takes from a team, is asked for. "" when nobody would mind.
std::string Cardmoreinfolayer::questionBefore(int option) const {
    const auto* game = CGameData::getInstance();
    const bool takesFromTeam = option == 0 ? card->num - 1 < copiesInUse : copiesInUse > 1;
    std::string question;
    if (option == 0 && card->num == 1) {
        question = format(textOf("key833"), card->name, priceOf(card, game->summonCoe));
    } else if (option == 2) {
        int copies = 0;
        for (const CardSprite* own : game->myMaster->cards) copies += spareCopies(own);
        question = format(textOf("key834"), copies, getAddNum()[2]);
    } else {
        return takesFromTeam ? textOf("key553") : "";
    }
    return takesFromTeam ? question + " " + textOf(option == 0 ? "key836" : "key835") : question;
}

void Cardmoreinfolayer::judgeDecompose(int option) {
    removeAllEffect();
    if (!card || isResting) return;
    decomposeOption = option;
    const std::string question = questionBefore(option);
    if (question.empty()) return DecomposeCardCallBack(nullptr);
    CreateTIPLayer(question, {this, &Cardmoreinfolayer::DecomposeCardCallBack}, TIPLayer::CancelAndOk,
                   nullptr);
}

void Cardmoreinfolayer::DecomposeCardCallBack(Ref*) {
    isResting = true;
    if (card) RequestData::getInstance()->send_descompeCard(wishes[decomposeOption], card->id);
}

void Cardmoreinfolayer::setDecomPose() {
    restFor(timeToRead);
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

// Nothing is left to show: the card fades, and the screen with it.
void Cardmoreinfolayer::setDecomPoseIsNumZero() {
    setShown(this, "btn_skillFH", false);
    post("hideHandbookBackBtn", TextObject::create("0"));
    setDecomPose();
    Node* cover = Node::create();
    swallowTouches(cover);
    addChild(cover, 1);
    if (face) fadeOutAction(face, 1.5f);
    if (Spine* dust = playEffect("interface_carddissipate", onCard)) dust->setScale(4 / 3.f);
    runAction(sequence(wait(lastCopySeconds), call([this] {
                           const RefPtr<Cardmoreinfolayer> held = this;
                           post("hideHandbookBackBtn", TextObject::create("1"));
                           removeFromParent();
                       })));
}
