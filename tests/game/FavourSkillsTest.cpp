#include <functional>
#include <optional>

#include "BoardFixture.h"
#include "CoreFight/Cards/CardBase.h"
#include "CoreFight/Cards/Debuff.h"
#include "CoreFight/Cards/Formula.h"
#include "CoreFight/Skills/Trigger.h"
#include "Numbers.h"
#include "engine/base/NotificationCenter.h"

namespace {

// A battle in which the first card of one side has one of the game's favour skills. Everybody has lost half
// of his 20 hit points, and all of that side burn.
class FavourSkills : public BoardTest {
protected:
    FavourSkills() {
        data->skillConfig = table("skill_config.json");
        skilled = new CardBase(*data->allCardBase.front());
        skilled->id = "903_card";
        data->allCardBase.push_back(skilled);
    }

    void enterWith(int skill, bool isPlayers) {
        skilled->skill = {std::to_string(skill) + "_skill"};
        for (Master* side : {data->specialMaster, data->enemyMaster}) {
            const bool hasIt = isPlayers == (side == data->specialMaster);
            if (!side->army) side->setArmy(owned(new Army));
            side->createArmy({hasIt ? "903_card" : "900_card", "901_card", "902_card"}, side->army,
                             side == data->specialMaster);
        }
        begin();
        tickByHand();
        friends = cardsOf(isPlayers ? battle->ownArmy : battle->enemyMaster->army);
        enemies = cardsOf(isPlayers ? battle->enemyMaster->army : battle->ownArmy);
        for (CardSprite* card : friends) card->addDebuff(new Debuff(Status::Firing));
        for (auto* side : {&friends, &enemies}) {
            for (CardSprite* card : *side) {
                card->endStatuses(Status::DivineShield);
                card->currentHp = 10;
                before[card] = valuesOf(card);
            }
        }
    }

    void leave() {
        battle->removeFromParent();
        seconds(0.1);
        data->isMyTurn = true;
    }

    using Card = WeakPtr<CardSprite>;
    static void kill(CardSprite* by, CardSprite* target, bool bySkill = false) {
        target->currentArror = 0;
        target->currentHp = 1;
        target->isSkillHurt = bySkill;
        target->attacker = by;
        Formula::getInstance()->hurt_normalF(1, target);
    }

    // What has become of those who live: "it: attack +1", "3 enemies: armour -2".
    std::string changes() {
        std::string all;
        auto tell = [&](const std::string& who, const std::string& what) {
            if (!what.empty()) all += (all.empty() ? "" : ", ") + who + ":" + what;
        };
        tell("it", changeOf(friends[0]));
        for (auto [side, first, name] : {std::tuple(&friends, 1u, "friends"), {&enemies, 0u, "enemies"}}) {
            std::map<std::string, int> counts;
            for (size_t i = first; i < side->size(); ++i) ++counts[changeOf((*side)[i])];
            for (const auto& [change, count] : counts) tell(std::to_string(count) + " " + name, change);
        }
        return all;
    }

    std::vector<Card> friends, enemies;
    CardBase* skilled;

private:
    using Values = std::array<int, 6>;
    static Values valuesOf(CardSprite* card) {
        return {card->getCurrentAttack(true),
                card->getCurrentArror(true),
                card->getCurrentHp(true),
                card->getCurrentMagic(true),
                card->IShaveTargetDebuff(Status::Firing),
                card->isDivineShield};
    }
    std::string changeOf(CardSprite* card) {
        static constexpr std::array names{"attack", "armour", "life", "magic", "fire", "shield"};
        if (card->currentHp <= 0) return "";
        std::string line = card->IShaveTargetDebuff(Status::Poison) ? " poisoned" : "";
        const Values now = valuesOf(card);
        for (size_t i = 0; i < now.size(); ++i) {
            const int change = now[i] - before[card][i];
            if (change != 0)
                line += std::string(" ") + names[i] + (change > 0 ? " +" : " ") + std::to_string(change);
        }
        return line;
    }
    std::map<CardSprite*, Values> before;
};

// The same words for either side, in the turn of either side: "your turn" is the player's.
TEST_F(FavourSkills, KeepTheirWord) {
    struct Case {
        int skill;
        std::function<void()> moment;
        std::string outcome;
        std::optional<std::string> inEnemyTurn = std::nullopt;  // where it differs
    };
    auto event = [this](int number) { return [=, this] { battle->setTriggerStage(number); }; };
    auto stage = [this](int own, int enemy) {
        return [=, this] { battle->changeGameStage(numberAsObject(data->isMyTurn ? own : enemy)); };
    };
    auto dies = [this] { kill(enemies[0], friends[0]); };
    auto friendDies = [this] { kill(enemies[0], friends[1]); };
    auto elfDies = [=, this] {
        friends[1]->race = 1;
        friendDies();
    };
    auto kills = [this] { kill(friends[0], enemies[0]); };
    auto killsBySkill = [this] { kill(friends[0], enemies[0], true); };
    auto hitsTwoOfThem = [this] {
        for (size_t target : {0, 0, 1}) Formula::getInstance()->hurt_normalF(friends[0], enemies[target], -7);
    };
    auto battleStarts = [this] { battle->Post_TriggerTurnStage(friends[0], TurnMoment::BattleStarts); };
    const auto turnStarts = stage(BattleStage::OwnStart, BattleStage::EnemyStart),
               turnEnds = stage(BattleStage::OwnEnd, BattleStage::EnemyEnd);
    const std::string nothing, allHeal = "it: life +1, 2 friends: life +1";
    const Case cases[] = {
        {201, dies, "3 enemies: armour -2"},
        {202, killsBySkill, "it: attack +1"},
        {202, kills, nothing},
        {203, kills, allHeal},
        {204, kills, "it: armour +1"},
        {204, friendDies, "it: armour +1"},
        {205, event(BattleEvent::FourthCombo), "it: magic +1"},
        {206, event(BattleEvent::EnergyFull), "it: life +1"},
        {207, event(BattleEvent::EnergyGained), "it: life +1"},
        {208, kills, "it: attack +1"},
        {208, friendDies, nothing},
        {209, friendDies, "it: armour +1"},
        {209, kills, nothing},
        {210, event(BattleEvent::BlueSurge), "it: shield +1"},
        {211, hitsTwoOfThem, "it: attack +2, 2 enemies: armour -1"},
        {212, dies, "1 enemies: poisoned"},
        {213, elfDies, "it: life +1, 1 friends: life +1"},
        {213, friendDies, nothing},
        {214, event(BattleEvent::EnergyFull), allHeal, nothing},
        {215, event(BattleEvent::EnergyGained), "it: fire -1", nothing},
        {216, event(BattleEvent::RedSurge), "it: attack +2", "it: attack +1"},
        {217, event(BattleEvent::GreenSurge), "it: life +2, 2 friends: life +2", allHeal},
        {218, event(BattleEvent::BrownSurge), "it: armour +1"},
        {219, event(BattleEvent::YellowSurge), "it: magic +1"},
        {220, event(BattleEvent::PurpleSurge), "1 enemies: poisoned"},
        {221, battleStarts, "it: shield +1"},
        {222, turnStarts, "it: fire -1"},
        {223, turnStarts, "it: fire -1", nothing},
        {224, turnEnds, "it: fire -1", nothing},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(std::to_string(c.skill) + ": " +
                     data->getSkillTextFromConfig(std::to_string(c.skill) + "_skill"));
        for (bool isPlayers : {true, false}) {
            for (bool isOwnTurn : {true, false}) {
                enterWith(c.skill, isPlayers);
                data->isMyTurn = isOwnTurn;
                c.moment();
                EXPECT_EQ(changes(), isOwnTurn ? c.outcome : c.inEnemyTurn.value_or(c.outcome))
                    << (isPlayers ? "the player's" : "the enemy's") << " card in the "
                    << (isOwnTurn ? "player's" : "enemy's") << " turn";
                leave();
            }
        }
    }
}

// Who fights for a player has earned them. All others come with theirs.
TEST_F(FavourSkills, OpenWithAPlayersVictories) {
    struct Case {
        bool ofPlayer;
        int fightType, favour;
        size_t known;
    };
    const Case cases[] = {{true, FightType::Ladder, 0, 0},
                          {true, FightType::CityWar, 1, 1},
                          {true, FightType::Arena, 0, 2},  // drafted
                          {false, FightType::Conquest, 0, 2}};
    for (const Case& c : cases) {
        skilled->skill = {"1_skill", "201_skill", "202_skill"};
        Master* side = data->enemyMaster;
        if (!side->army) side->setArmy(owned(new Army));
        side->createArmy({"903_card"}, side->army, false);
        side->army->ownedByPlayer = c.ofPlayer;
        side->army->cards[0]->favor = c.favour;
        data->fightType = c.fightType;
        data->pvpMaxRound = 50;
        begin();
        EXPECT_EQ(enemy(0)->triggerArray.size(), c.known) << c.fightType;
        leave();
    }
}

}  // namespace
