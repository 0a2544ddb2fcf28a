#include "host/players/Fighter.h"

#include <algorithm>
#include <utility>

#include "CoreFight/Board/SushiSprite.h"
#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/PlayLayer.h"
#include "CoreFight/Skills/SkillData.h"
#include "Parse/CGameData.h"
#include "SceneManager.h"
#include "SystemManager.h"
#include "UI/HelpUILayer/DialogueLayer.h"
#include "UI/Team/LoseLayer.h"
#include "UI/Team/WinLayer.h"
#include "engine/ui/Button.h"

namespace {

PlayLayer* battle() {
    return dynamic_cast<PlayLayer*>(SceneManager::getInctanse()->m_curLayer.get());
}

Fighter::Touch tap(const Node* node, const char* deed) {
    return {{middleOf(node), middleOf(node)}, deed};
}

bool needsTarget(const CardSprite* card) {
    return std::ranges::any_of(card->skillDataArray, [](SkillData* skill) {
        return skill->ISMainSkill() &&
               std::ranges::any_of(skill->rows, [](const SkillCoreData* row) { return row->dothing > 0; });
    });
}

// The server ends a duel, also while both still stand: then the result tells of it.
std::string resultOn(const PlayLayer& field) {
    for (const Node* child : field.getChildren()) {
        if (dynamic_cast<const WinLayer*>(child)) return "win";
        if (dynamic_cast<const LoseLayer*>(child)) return "defeat";
    }
    return "";
}

// What the battle has told whoever decides about its kind.
bool isWon() {
    const auto* game = CGameData::getInstance();
    switch (game->fightType) {
        case FightType::Arena: return game->arenaFightWon;
        case FightType::CityWar: return game->cityWarInfo->fightWon;
        default: return game->isFightWin;
    }
}

}  // namespace

std::optional<Fighter::Touch> Fighter::next() {
    PlayLayer* field = battle();
    if (!field) return std::nullopt;
    const DialogueLayer* talk = SystemManager::getInstance()->dialogue.get();
    if (talk && talk->root && talk->root->isVisible()) return tap(talk->root.get(), "");
    if (field->skillPanelLayer) {
        Button* cast = field->skillButton;
        if (cast && cast->isVisible() && cast->isEnabled())
            return tap(cast, needsTarget(field->skillCard) ? "" : "cast");
        return tap(find(field->skillPanelLayer, "btn_skillFH"), "");
    }
    // The computer's choice hardly ever casts against a person.
    player.lovesSkills = CGameData::getInstance()->isRealPvp;
    const BattlePlayer::Move move = player.next(*field);
    switch (move.deed) {
        case BattlePlayer::Deed::Wait: return std::nullopt;
        case BattlePlayer::Deed::Swap: return Touch{{middleOf(move.gem), middleOf(move.other)}, "swap"};
        case BattlePlayer::Deed::Cast: return tap(move.card, "");
        case BattlePlayer::Deed::PickCard: return tap(move.card, "pick");
        case BattlePlayer::Deed::PickGem: return tap(move.gem, "pick");
    }
    return std::nullopt;
}

std::string Fighter::fate() {
    const PlayLayer* field = battle();
    const size_t before = cards;
    cards = field && field->ownArmy ? field->ownArmy->cards.size() : 0;
    if (!field) return before > 0 ? "win" : "defeat";  // the test battle leaves with its last blow
    if (std::string fate = resultOn(*field); !fate.empty()) return fate;
    if (!field->isFightActive && !PlayLayer::isDuel()) return isWon() ? "win" : "defeat";
    return cards < before ? "loss" : "";
}
