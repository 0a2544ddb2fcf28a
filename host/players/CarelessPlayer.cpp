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

namespace {

constexpr float hurry = 0.1f, overslept = 35;  // seconds; a turn of a duel has 30
constexpr Vec2 besideTheBoard{20, 20};

int chance(int low, int high) {
    return GameMath::getInstance()->getRand(low, high);
}

}  // namespace

void CarelessPlayer::act(PlayLayer& battle, float seconds) {
    rest -= seconds;
    if (rest > 0) return;
    rest = hurry * static_cast<float>(chance(1, 8));
    auto* system = SystemManager::getInstance();
    if (system->dialogue) return touch(besideTheBoard, besideTheBoard);  // on to the next line
    if (Node* settings = system->settingsLayer) return tap(find(settings, "btn_FH"));
    if (battle.skillPanelLayer) {
        Button* cast = battle.skillButton;
        const bool isLit = cast && cast->isVisible() && cast->isEnabled();
        return tap(isLit && chance(0, 4) > 0 ? cast : find(battle.skillPanelLayer, "btn_skillFH"));
    }
    if (PlayLayer::isDuel() && chance(0, 99) == 0) {
        rest = overslept;
    } else if (chance(0, 3) == 0) {
        touchAnything(battle);
    } else {
        makeMove(battle);
    }
}

void CarelessPlayer::touchAnything(PlayLayer& battle) {
    std::vector<CardSprite*> cards;
    for (const Army* army : {battle.ownArmy, battle.enemyMaster->army}) {
        if (army) cards.insert(cards.end(), army->cards.begin(), army->cards.end());
    }
    switch (chance(0, 8)) {
        case 0: return tap(battle.settingButton);
        case 1:
        case 2:
        case 3:
            return cards.empty()
                       ? void()
                       : tap(cards[static_cast<size_t>(chance(0, static_cast<int>(cards.size()) - 1))]);
        default: break;
    }
    const int row = chance(0, 7), column = chance(0, 6);
    touch(battle.positionOfItem(row, column) + battle.boardOffset,
          battle.positionOfItem(row, column + 1) + battle.boardOffset);
}

void CarelessPlayer::makeMove(PlayLayer& battle) {
    const BattlePlayer::Move move = sense.next(battle);
    switch (move.deed) {
        case BattlePlayer::Deed::Wait: return;
        case BattlePlayer::Deed::Swap: return touch(middleOf(move.gem), middleOf(move.other));
        case BattlePlayer::Deed::Cast:
        case BattlePlayer::Deed::PickCard: return tap(move.card);
        case BattlePlayer::Deed::PickGem: return tap(move.gem);
    }
}

void CarelessPlayer::touch(Vec2 from, Vec2 to) {
    Finger::flick({from, to});
    for (float place : {from.x, from.y, to.x, to.y})
        touches = touches * 1099511628211u + static_cast<uint64_t>(std::lround(place)) + 1;
}

void CarelessPlayer::tap(Node* node) {
    if (node) touch(middleOf(node), middleOf(node));
}
