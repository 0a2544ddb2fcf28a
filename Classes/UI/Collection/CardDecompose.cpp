// The third tab of a card's pop-up: releasing copies of cards for hero souls. The player can release
// one copy of this card, all copies except one, or the spare copies of all cards.

#include <algorithm>
#include <array>
#include <string>

#include "CoreFight/Cards/CardSprite.h"
#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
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

void showHandbooksBackButton(bool isShown) {
    post("hideHandbookBackBtn", TextObject::create(isShown ? "1" : "0"));
}

// The widgets for one of the three choices. The layout counts some of them from 1 and the others from 0.
struct ReleaseWidgets {
    std::string button, words;
    std::string gain;              // the hero souls that the player gets
    std::string nothingToRelease;  // a picture
};
ReleaseWidgets widgetsOf(int choice) {
    return {.button = format("btn_YH%d", choice + 1),
            .words = format("Text_XX%d", choice + 1),
            .gain = format("Text_FJ%d", choice),
            .nothingToRelease = format("Image_WFFJ%d", choice)};
}

}  // namespace

// --- The tab

// Creates the tab. `showSouls` then fills it in.
Node* Cardmoreinfolayer::decomposeCard() {
    Node* layer = Node::create();
    addLayout(layer, "fenjiejiemian.csb");
    setText(layer, "Text_SJ", textOf("key791"));  // explains that copies become souls
    // The layout already contains the words for `AllButOneOfEveryCard`.
    setText(layer, widgetsOf(OneCopy).words, textOf("key792"));    // "One copy of this card"
    setText(layer, widgetsOf(AllButOne).words, textOf("key793"));  // "All copies of this card but one"
    for (const Release choice : {OneCopy, AllButOne, AllButOneOfEveryCard}) {
        const ReleaseWidgets names = widgetsOf(choice);
        bindClick(layer, names.button, [this, choice](Ref*) { judgeDecompose(choice); });
        hide(layer, names.nothingToRelease);
    }
    return layer;
}

// Shows how many hero souls the player gets for each choice.
void Cardmoreinfolayer::showSouls() {
    const auto souls = getAddNum();
    for (const Release choice : {OneCopy, AllButOne, AllButOneOfEveryCard}) {
        const ReleaseWidgets names = widgetsOf(choice);
        const bool isPossible = souls[choice] > 0;
        setText(panel, names.gain, std::to_string(souls[choice]));
        setShown(panel, names.gain, isPossible);
        setShown(panel, names.nothingToRelease, !isPossible);
        Node* button = find(panel.get(), names.button);
        Node* words = find(panel.get(), names.words);
        if (button) button->setVisible(isPossible);
        // The words take the place of the hidden button. They never have to move back, because the player
        // cannot get new copies while the tab is open.
        if (!isPossible && words && button) words->setPositionY(button->getPositionY());
    }
    if (card && card->num == 1)
        setText(panel, widgetsOf(OneCopy).words, translated("Your last copy of this card"));
}

// --- What the player can release

// Returns how many copies of a card the server releases for `AllButOneOfEveryCard`. It keeps as many copies
// as the teams need, but only one of the card in this pop-up.
int Cardmoreinfolayer::spareCopies(const CardSprite* own) const {
    const int kept = own->id == card->id ? 1 : std::max(1, copiesNeededByTeams(own->id));
    return std::max(0, own->num - kept);
}

// Returns the hero souls that the player gets for each choice.
std::array<int, Cardmoreinfolayer::releaseCount> Cardmoreinfolayer::getAddNum() const {
    std::array<int, releaseCount> souls{};
    if (!card) return souls;
    const auto* game = CGameData::getInstance();
    const auto soulsPerCopy = [game](const CardSprite* own) {
        return priceOf(own, game->dismissProductHeroSoul).value_or(0);
    };
    souls[OneCopy] = card->num > 0 ? soulsPerCopy(card) : 0;
    souls[AllButOne] = (card->num - 1) * souls[OneCopy];
    for (const CardSprite* own : game->myMaster->cards) {
        souls[AllButOneOfEveryCard] += spareCopies(own) * soulsPerCopy(own);
    }
    return souls;
}

// Returns the question that the player has to confirm before they release these copies. Returns "" if this is
// harmless, because no team needs the copies and some remain.
std::string Cardmoreinfolayer::questionBefore(Release chosen) const {
    const auto* game = CGameData::getInstance();
    const int copiesLeft = chosen == OneCopy ? card->num - 1 : 1;  // of the card in this pop-up
    const bool takesFromTeam = copiesLeft < copiesInUse();
    if (copiesLeft == 0) {
        // "You will lose your last copy of %s! Summoning this hero again costs %d gold."
        const std::string question =
            format(textOf("key833"), card->name, priceOf(card, game->summonCoe).value_or(0));
        // "This hero is in one of your teams."
        return takesFromTeam ? question + " " + textOf("key836") : question;
    }
    if (chosen == AllButOneOfEveryCard) {
        int copies = 0;
        for (const CardSprite* own : game->myMaster->cards) copies += spareCopies(own);
        // "Release all spare copies (%d) for %d souls? ..."
        const std::string question = format(textOf("key834"), copies, getAddNum()[AllButOneOfEveryCard]);
        // "Some of these copies are in one of your teams."
        return takesFromTeam ? question + " " + textOf("key835") : question;
    }
    return takesFromTeam ? textOf("key553") : "";  // "Some of these copies are in one of your teams. ..."
}

// --- Releasing copies

// Runs when the player has tapped one of the buttons.
void Cardmoreinfolayer::judgeDecompose(Release chosen) {
    removeAllEffect();
    if (!card || trade != Trade::Ready) return;
    chosenRelease = chosen;
    const std::string question = questionBefore(chosen);
    if (question.empty()) return DecomposeCardCallBack(nullptr);
    CreateTIPLayer(question, {this, &Cardmoreinfolayer::DecomposeCardCallBack}, TIPLayer::CancelAndOk);
}

// Asks the server to release the copies.
void Cardmoreinfolayer::DecomposeCardCallBack(Ref*) {
    if (!card) return;
    trade = Trade::ReleaseSent;  // until `setDecomPose` shows the result, or until `refused`
    constexpr const char* namesForServer[releaseCount] = {"dismiss_one", "keep_one", "all_keep_one"};
    RequestData::getInstance()->send_descompeCard(namesForServer[chosenRelease], card->id);
}

// Runs when the server has exchanged the copies for souls.
void Cardmoreinfolayer::setDecomPose() {
    showResultFor(readingSeconds);
    playSound("common_card_decomposition.mp3");
    decomPoseEffect();
    setCardInfo();
    if (tab == Decompose) showSouls();
}

void Cardmoreinfolayer::decomPoseEffect() {
    removeAllEffect();
    playEffect("interfacedecomposition01_1", onScreen);
    if (!panel) return;
    auto flash = [this] {
        // The effect adds light, so two of them at the same time are twice as bright.
        for (int light = 0; light < 2; ++light) playEffect("interfacedecomposition02_1", onScreen);
    };
    auto fade = [this] { playEffect("interfacedecomposition04_1", onScreen); };
    panel->runAction(sequence(wait(0.1f), call(flash), wait(0.1f), call(fade)));
}

// Runs when the player has released the last copy. The card fades out, then the pop-up closes.
void Cardmoreinfolayer::setDecomPoseIsNumZero() {
    hide(this, "btn_skillFH");
    showHandbooksBackButton(false);
    setDecomPose();
    Node* touchBlocker = Node::create();
    swallowTouches(touchBlocker);
    addChild(touchBlocker, 1);
    if (face) fadeOutAction(face, 1.5f);
    if (Spine* dust = playEffect("interface_carddissipate", onCard)) dust->setScale(4 / 3.f);
    callAfter(lastCopySeconds, [this] {
        showHandbooksBackButton(true);
        removeFromParent();
    });
}
