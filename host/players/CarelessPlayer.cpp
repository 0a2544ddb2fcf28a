// Plays a battle through touches: mostly sensible moves, but also wrong ones and missed turns.
#include "host/players/CarelessPlayer.h"

#include <cmath>
#include <vector>

#include "CoreFight/Board/BoardRules.h"
#include "CoreFight/Board/SushiSprite.h"
#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Cards/GameMath.h"
#include "CoreFight/PlayLayer.h"
#include "Parse/Master.h"
#include "SystemManager.h"
#include "engine/ui/Button.h"
#include "host/Finger.h"
#include "host/players/MoveChooser.h"

namespace {

constexpr float shortestPause = 0.1f;
constexpr float longerThanTurn = 35;  // seconds; a turn in a duel takes at most 30
constexpr Vec2 besideTheBoard{20, 20};

int randomFrom(int low, int high) {
    return GameMath::getInstance()->getRand(low, high);
}

// Returns true with a probability of 1 / n.
bool oneIn(int n) {
    return randomFrom(0, n - 1) == 0;
}

// Returns a random card of either side, or null if both sides have lost all cards.
CardSprite* anyCard(const PlayLayer& battle) {
    std::vector<CardSprite*> cards;
    for (const Army* army : {battle.ownArmy, battle.enemyMaster->army}) {
        if (army) cards.insert(cards.end(), army->cards.begin(), army->cards.end());
    }
    if (cards.empty()) return nullptr;
    return cards[static_cast<size_t>(randomFrom(0, static_cast<int>(cards.size()) - 1))];
}

}  // namespace

void CarelessPlayer::act(PlayLayer& battle, float seconds) {
    secondsToNextTouch -= seconds;
    if (secondsToNextTouch > 0) return;
    secondsToNextTouch = shortestPause * static_cast<float>(randomFrom(1, 8));
    auto* system = SystemManager::getInstance();
    if (system->dialogue) return touch(besideTheBoard, besideTheBoard);  // continues the dialogue
    if (Node* settings = system->settingsLayer) return tap(find(settings, "btn_FH"));  // closes the settings
    if (battle.skillPanelLayer) {
        Button* castButton = battle.skillButton;
        const bool canCast = castButton && castButton->isVisible() && castButton->isEnabled();
        if (canCast && !oneIn(5)) return tap(castButton);
        return tap(find(battle.skillPanelLayer, "btn_skillFH"));  // closes the panel
    }
    if (PlayLayer::isDuel() && oneIn(100)) {
        secondsToNextTouch = longerThanTurn;
    } else if (oneIn(4)) {
        makeMistake(battle);
    } else {
        makeMove(battle);
    }
}

void CarelessPlayer::makeMistake(PlayLayer& battle) {
    // Of 9 mistakes, 1 opens the settings, 3 touch a card and 5 swap any two gems, whether or not they match.
    const int choice = randomFrom(0, 8);
    if (choice == 0) return tap(battle.settingButton);
    if (choice <= 3) return tap(anyCard(battle));
    const int row = randomFrom(0, board::side - 1), column = randomFrom(0, board::side - 2);
    const auto placeOnScreen = [&](int gemColumn) {
        return battle.positionOfItem(row, gemColumn) + battle.boardOffset;
    };
    touch(placeOnScreen(column), placeOnScreen(column + 1));
}

void CarelessPlayer::makeMove(PlayLayer& battle) {
    using Kind = MoveChooser::Move::Kind;
    const MoveChooser::Move move = MoveChooser::choose(battle);
    switch (move.kind) {
        case Kind::Wait: return;
        case Kind::Swap: return touch(middleOf(move.gem), middleOf(move.otherGem));
        case Kind::Cast:
        case Kind::PickCard: return tap(move.card);
        case Kind::PickGem: return tap(move.gem);
    }
}

void CarelessPlayer::touch(Vec2 from, Vec2 to) {
    Finger::flick({from, to});
    // Updates the hash of all touches, which shows whether two runs with the same seed are identical.
    constexpr uint64_t fnvPrime = 1099511628211;
    for (float coordinate : {from.x, from.y, to.x, to.y})
        touchHash = touchHash * fnvPrime + static_cast<uint64_t>(std::lround(coordinate)) + 1;
}

void CarelessPlayer::tap(Node* node) {
    if (node)  // some buttons are not always on the screen
        touch(middleOf(node), middleOf(node));
}
