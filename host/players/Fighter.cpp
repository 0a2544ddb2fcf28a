// Decides which touch an automatic player makes next in a battle, and reports how the battle ends.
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
#include "host/players/MoveChooser.h"

namespace {

PlayLayer* currentBattle() {
    return dynamic_cast<PlayLayer*>(SceneManager::getInctanse()->m_curLayer.get());
}

Fighter::Touch tapOn(const Node* node, const char* event = "") {
    return {{middleOf(node), middleOf(node)}, event};
}

bool needsTarget(const CardSprite* card) {
    return std::ranges::any_of(card->skillDataArray, [](SkillData* skill) {
        return skill->ISMainSkill() &&
               std::ranges::any_of(skill->rows, [](const SkillCoreData* row) { return row->wantsPick(); });
    });
}

// Returns "win" or "defeat" if the battle screen already shows the result.
std::string shownResult(const PlayLayer& battle) {
    for (const Node* child : battle.getChildren()) {
        if (dynamic_cast<const WinLayer*>(child)) return "win";
        if (dynamic_cast<const LoseLayer*>(child)) return "defeat";
    }
    return "";
}

// Each type of battle stores its result in a different place.
bool isWon() {
    const auto* game = CGameData::getInstance();
    switch (game->fightType) {
        case FightType::Arena: return game->arenaFightWon;
        case FightType::CityWar: return game->cityWarInfo->fightWon;
        default: return game->isFightWin;
    }
}

// Returns "win" or "defeat", or "" if the battle is not decided yet.
std::string resultOf(const PlayLayer& battle) {
    const std::string result = shownResult(battle);
    if (!result.empty()) return result;
    // The server decides who has won a duel, so wait for the result screen.
    if (battle.isFightActive || PlayLayer::isDuel()) return "";
    return isWon() ? "win" : "defeat";
}

}  // namespace

std::optional<Fighter::Touch> Fighter::next() {
    PlayLayer* battle = currentBattle();
    if (!battle) return std::nullopt;
    const DialogueLayer* dialogue = SystemManager::getInstance()->dialogue.get();
    if (dialogue && dialogue->root && dialogue->root->isVisible()) return tapOn(dialogue->root.get());
    if (battle->skillPanelLayer) return touchOnSkillPanel(*battle);
    // Against a person, the AI hardly ever chooses to cast a skill. To test skills in duels, cast them
    // whenever possible.
    const auto casting = CGameData::getInstance()->isRealPvp ? MoveChooser::Casting::WheneverPossible
                                                             : MoveChooser::Casting::AsOftenAsComputer;
    using Kind = MoveChooser::Move::Kind;
    const MoveChooser::Move move = MoveChooser::choose(*battle, casting);
    switch (move.kind) {
        case Kind::Wait: return std::nullopt;
        case Kind::Swap: return Touch{{middleOf(move.gem), middleOf(move.otherGem)}, "swap"};
        case Kind::Cast: return tapOn(move.card);  // opens the panel with the button that casts the skill
        case Kind::PickCard: return tapOn(move.card, "pick");
        case Kind::PickGem: return tapOn(move.gem, "pick");
    }
    return std::nullopt;
}

Fighter::Touch Fighter::touchOnSkillPanel(const PlayLayer& battle) {
    const Button* castButton = battle.skillButton;
    const bool canCast = castButton && castButton->isVisible() && castButton->isEnabled();
    if (!canCast) return tapOn(find(battle.skillPanelLayer, "btn_skillFH"));  // closes the panel
    if (needsTarget(battle.skillCard)) return tapOn(castButton);  // the choice of a target follows
    return tapOn(castButton, "cast");
}

std::string Fighter::takeEvent() {
    const bool isBattleLoading = SceneManager::getInctanse()->m_curStage == Stage::BattleLoading &&
                                 CGameData::getInstance()->loadingToBattle;
    if (isBattleLoading) {
        ownCardsAtLastCall = 0;  // the last battle may have ended with more cards than this one begins with
        return "";
    }
    const PlayLayer* battle = currentBattle();
    // The battle of `Stage::TestBattle` closes its screen after the last blow, without showing a result. The
    // player has won if any of their cards were left.
    if (!battle) return ownCardsAtLastCall > 0 ? "win" : "defeat";
    const size_t ownCards = battle->ownArmy ? battle->ownArmy->cards.size() : 0;
    const bool hasLostCard = ownCards < ownCardsAtLastCall;
    ownCardsAtLastCall = ownCards;
    const std::string result = resultOf(*battle);
    if (!result.empty()) return result;
    return hasLostCard ? "loss" : "";
}
