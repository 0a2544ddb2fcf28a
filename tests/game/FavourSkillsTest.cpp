/*
 * Plays each listed favour skill in a battle of three cards against three and compares the cards
 * before and after a single event. beginWith builds the battle and stores the starting values, the
 * function of the case causes the event, changes() writes the differences as a text, and leave()
 * takes the battle down again. The data and the skilled card base are shared by all rounds of a
 * test, so each round has to keep to this order. A second test counts the skills that a card gets
 * in battle, depending on its favour, the type of fight and the owner of its army.
 */
#include <functional>
#include <optional>

#include "BoardFixture.h"
#include "CoreFight/Cards/CardBase.h"
#include "CoreFight/Cards/Debuff.h"
#include "CoreFight/Cards/Formula.h"
#include "CoreFight/Skills/Trigger.h"
#include "GameSkills.h"
#include "Numbers.h"
#include "engine/base/Format.h"
#include "engine/base/NotificationCenter.h"

namespace {

// Battles in which the first card of one side has a favour skill. All cards start with 10 hit points, and the
// cards of that side are on fire.
class FavourSkillsTest : public BoardTest {
protected:
    enum class Side { Player, Enemy };

    FavourSkillsTest() {
        data->skillConfig = table("skill_config.json");
        // A copy, so that the new id and the skills set later leave the first card of the table as
        // it was.
        skilled = new CardBase(*data->allCardBase.front());
        skilled->id = "903_card";
        data->allCardBase.push_back(skilled);
    }

    void beginWith(int skill, Side skilledSide) {
        skilled->skill = {std::to_string(skill) + "_skill"};
        const bool isPlayers = skilledSide == Side::Player;
        giveTeam(data->specialMaster, isPlayers);
        giveTeam(data->enemyMaster, !isPlayers);
        begin();
        tickByHand();
        // Friends and enemies are seen from the skilled card. With Side::Enemy, the friends are
        // therefore the cards of the enemy master.
        friends = cardsOf(isPlayers ? battle->ownArmy : battle->enemyMaster->army);
        enemies = cardsOf(isPlayers ? battle->enemyMaster->army : battle->ownArmy);
        for (CardSprite* card : friends) card->addDebuff(new Debuff(Status::Firing));
        for (const auto* side : {&friends, &enemies}) {
            for (CardSprite* card : *side) {
                // With a shield left from the beginning of the battle, the value would be the same
                // before and after, and a case that expects "shield +1" would see no change.
                card->endStatuses(Status::DivineShield);
                card->currentHp = 10;
                // Stored last, so that the fire, the ended shield and the new hit points don't
                // count as changes. Entries of earlier rounds stay in the map and are overwritten
                // if a sprite gets the same address.
                before[card] = valuesOf(card);
            }
        }
    }
    // The turn flag belongs to the data, which outlives the battle. Without the last line, a round
    // in the enemy's turn would hand its false on to the next battle.
    void leave() {
        battle->removeFromParent();
        playFor(0.1);
        data->isMyTurn = true;
    }

    using Card = WeakPtr<CardSprite>;
    enum class By { Strike, Skill };
    // With no armour and one hit point left, a damage of 1 is just enough. The attacker and the
    // kind of hurt must be stored in the target first, because this call of the formula doesn't
    // receive them.
    static void kill(CardSprite* attacker, CardSprite* target, By by = By::Strike) {
        target->currentArror = 0;
        target->currentHp = 1;
        target->isSkillHurt = by == By::Skill;
        target->attacker = attacker;
        Formula::getInstance()->hurt_normalF(1, target);
    }

    // Returns the changes of all living cards since the start, for example "it: attack +1, 3 enemies: armour
    // -2". "It" is the card with the skill.
    std::string changes() {
        std::string all;
        // Leaves out cards without changes and puts a comma only between entries. Each change
        // starts with its own space, so "it" and " hp +1" become "it: hp +1".
        auto add = [&all](const std::string& cards, const std::string& change) {
            if (!change.empty()) all += (all.empty() ? "" : ", ") + cards + ":" + change;
        };
        add("it", changeOf(friends[0]));
        addGroups(std::vector(friends.begin() + 1, friends.end()), " friends", add);
        addGroups(enemies, " enemies", add);
        return all;
    }

    std::vector<Card> friends, enemies;
    CardBase* skilled;

private:
    // Later rounds refill the army that the master already has. The skilled card always takes the
    // first place, because changes() reads it from friends[0].
    void giveTeam(Master* side, bool hasSkilledCard) {
        if (!side->army) side->setArmy(owned(new Army));
        side->createArmy({hasSkilledCard ? "903_card" : "900_card", "901_card", "902_card"}, side->army,
                         side == data->specialMaster);
    }

    // Cards with equal changes form one group.
    template <class Add>
    void addGroups(const std::vector<Card>& cards, const char* name, Add add) {
        // Counts cards by the text of their change: two friends with " hp +1" become one entry, "2
        // friends: hp +1". The map sorts the texts, so groups come out in the same order in each
        // run. Dead and unchanged cards share the empty text, which add drops.
        std::map<std::string, int> counts;
        for (CardSprite* card : cards) ++counts[changeOf(card)];
        for (const auto& [change, count] : counts) add(std::to_string(count) + name, change);
    }

    using Values = std::array<int, 6>;
    // Must have the same order as the values in valuesOf, because changeOf pairs them by index.
    static constexpr std::array valueNames{"attack", "armour", "hp", "magic", "fire", "shield"};
    static Values valuesOf(CardSprite* card) {
        return {card->getCurrentAttack(true),
                card->getCurrentArror(true),
                card->getCurrentHp(true),
                card->getCurrentMagic(true),
                card->IShaveTargetDebuff(Status::Firing),
                card->isDivineShield};
    }
    std::string changeOf(CardSprite* card) {
        // A dead card counts as unchanged. Otherwise, a case with a death would also list the hit
        // points that the victim has lost.
        if (card->currentHp <= 0) return "";
        // Poison is reported if it is there, without a comparison with the start, and therefore
        // has no number.
        std::string text = card->IShaveTargetDebuff(Status::Poison) ? " poisoned" : "";
        const Values now = valuesOf(card);
        for (size_t i = 0; i < now.size(); ++i) {
            const int change = now[i] - before[card][i];
            // From 10 to 11 hit points, this adds " hp +1". A negative number brings its own sign,
            // so only the format for increases contains one.
            if (change != 0) text += format(change > 0 ? " %s +%d" : " %s %d", valueNames[i], change);
        }
        return text;
    }
    std::map<CardSprite*, Values> before;
};

// Each skill does the same for both sides. For a card of either side, "in your turn" means the player's turn.
TEST_F(FavourSkillsTest, SkillsDoTheSameForBothSides) {
    struct Case {
        int skill;
        std::function<void()> happen;
        std::string changes;
        // Without a value, the same text is expected in both turns. This differs from the value
        // `nothing`, which demands that no card changes in the enemy's turn.
        std::optional<std::string> changesInEnemysTurn = std::nullopt;  // if they differ
    };
    // Returns a function because there is no battle yet when the table of cases is built. The
    // battle is looked up through `this` when the case runs, so each round uses its own.
    const auto event = [this](int number) { return [=, this] { battle->setTriggerStage(number); }; };
    // The turn, too, is read only when the case runs. The same entry thus gives the player's stage
    // in one round and the enemy's in the next.
    const auto stage = [this](int own, int enemy) {
        return [=, this] { battle->changeGameStage(numberAsObject(data->isMyTurn ? own : enemy)); };
    };
    const auto itDies = [this] { kill(enemies[0], friends[0]); };
    const auto friendDies = [this] { kill(enemies[0], friends[1]); };
    // Differs from friendDies only in the race of the victim, so the two cases together show that
    // the race decides.
    const auto elfFriendDies = [this] {
        constexpr int elf = 1;
        friends[1]->race = elf;
        kill(enemies[0], friends[1]);
    };
    const auto itKills = [this] { kill(friends[0], enemies[0]); };
    const auto itKillsBySkill = [this] { kill(friends[0], enemies[0], By::Skill); };
    // Each hit deals only as much damage as the card's attack has grown: 0, then 1 and 1.
    const auto itHitsTwoEnemies = [this] {
        // The first hit on enemy 0 deals nothing but raises the attack by 1. The second one takes
        // 1 armour and raises nothing, as this enemy has been hit before. The hit on enemy 1 takes
        // 1 armour and raises the attack again, which makes +2 in total.
        for (size_t target : {0, 0, 1}) {
            Formula::getInstance()->hurt_normalF(friends[0], enemies[target], -startAttack);
        }
    };
    const auto battleStarts = [this] { battle->Post_TriggerTurnStage(friends[0], TurnMoment::BattleStarts); };
    const auto turnStarts = stage(BattleStage::OwnStart, BattleStage::EnemyStart);
    const auto turnEnds = stage(BattleStage::OwnEnd, BattleStage::EnemyEnd);
    const std::string nothing, allHeal = "it: hp +1, 2 friends: hp +1";

    using F = FavourSkill;
    // Some skills have a second row with an event that must not set them off. In the rows where a
    // friend dies, the victim is left out of the result, hence "1 friends" for the healing after
    // an elf's death.
    const Case cases[] = {
        {F::DeathDamagesEnemies, itDies, "3 enemies: armour -2"},
        {F::SkillKillRaisesAttack, itKillsBySkill, "it: attack +1"},
        {F::SkillKillRaisesAttack, itKills, nothing},
        {F::KillHealsFriends, itKills, allHeal},
        {F::AnyDeathRaisesArmour, itKills, "it: armour +1"},
        {F::AnyDeathRaisesArmour, friendDies, "it: armour +1"},
        {F::FourthComboRaisesMagic, event(BattleEvent::FourthCombo), "it: magic +1"},
        {F::FullEnergyHeals, event(BattleEvent::EnergyFull), "it: hp +1"},
        {F::EnergyHeals, event(BattleEvent::EnergyGained), "it: hp +1"},
        {F::EnemyDeathRaisesAttack, itKills, "it: attack +1"},
        {F::EnemyDeathRaisesAttack, friendDies, nothing},
        {F::FriendsDeathRaisesArmour, friendDies, "it: armour +1"},
        {F::FriendsDeathRaisesArmour, itKills, nothing},
        {F::BlueSurgeShields, event(BattleEvent::BlueSurge), "it: shield +1"},
        {F::FirstHitOnEachEnemyRaisesAttack, itHitsTwoEnemies, "it: attack +2, 2 enemies: armour -1"},
        {F::DeathPoisonsAnEnemy, itDies, "1 enemies: poisoned"},
        {F::ElfFriendsDeathHealsFriends, elfFriendDies, "it: hp +1, 1 friends: hp +1"},
        {F::ElfFriendsDeathHealsFriends, friendDies, nothing},
        {F::FullEnergyInOwnTurnHealsFriends, event(BattleEvent::EnergyFull), allHeal, nothing},
        {F::EnergyInOwnTurnCleanses, event(BattleEvent::EnergyGained), "it: fire -1", nothing},
        // Red and green surges count twice in the player's turn.
        {F::RedSurgeRaisesAttack, event(BattleEvent::RedSurge), "it: attack +2", "it: attack +1"},
        {F::GreenSurgeHealsFriends, event(BattleEvent::GreenSurge), "it: hp +2, 2 friends: hp +2", allHeal},
        {F::BrownSurgeRaisesArmour, event(BattleEvent::BrownSurge), "it: armour +1"},
        {F::YellowSurgeRaisesMagic, event(BattleEvent::YellowSurge), "it: magic +1"},
        {F::PurpleSurgePoisonsAnEnemy, event(BattleEvent::PurpleSurge), "1 enemies: poisoned"},
        {F::BattleStartShields, battleStarts, "it: shield +1"},
        {F::TurnStartCleanses, turnStarts, "it: fire -1"},
        {F::OwnTurnStartCleanses, turnStarts, "it: fire -1", nothing},
        {F::OwnTurnEndCleanses, turnEnds, "it: fire -1", nothing},
    };
    for (const Case& c : cases) {
        const std::string description = data->getSkillTextFromConfig(std::to_string(c.skill) + "_skill");
        for (Side side : {Side::Player, Side::Enemy}) {
            for (bool isPlayersTurn : {true, false}) {
                SCOPED_TRACE(description +
                             (side == Side::Player ? " The player's card" : " The enemy's card") +
                             (isPlayersTurn ? " in the player's turn" : " in the enemy's turn"));
                beginWith(c.skill, side);
                // Must be set before happen(), because the stage events choose their number by
                // this flag.
                data->isMyTurn = isPlayersTurn;
                c.happen();
                EXPECT_EQ(changes(), isPlayersTurn ? c.changes : c.changesInEnemysTurn.value_or(c.changes));
                leave();
            }
        }
    }
}

// Players unlock the favour skills of a card by winning with it. The cards of the computer and of arena
// drafts have all their skills from the start.
TEST_F(FavourSkillsTest, OnlyPlayersCardsNeedFavourForTheirSkills) {
    struct Case {
        bool isPlayersArmy;
        int fightType, favour;
        size_t unlockedSkills;
    };
    const Case cases[] = {{true, FightType::Ladder, 0, 0},
                          {true, FightType::CityWar, 1, 1},
                          {true, FightType::Arena, 0, 2},
                          {false, FightType::Conquest, 0, 2}};
    constexpr const char* castSkill = "1_skill";
    // The card has three skills, but the highest count expected is 2, because the cast skill isn't
    // among the triggers counted below.
    skilled->skill = {castSkill, "201_skill", "202_skill"};
    for (const Case& c : cases) {
        SCOPED_TRACE(c.fightType);
        // The army is on the enemy's side in all cases, so that the results depend on
        // ownedByPlayer and not on the side.
        Master* side = data->enemyMaster;
        if (!side->army) side->setArmy(owned(new Army));
        side->createArmy({"903_card"}, side->army, false);
        side->army->ownedByPlayer = c.isPlayersArmy;
        // The favour, like the owner and the type of fight, must be set before begin(), as the
        // triggers are counted right after it.
        side->army->cards[0]->favor = c.favour;
        data->fightType = c.fightType;
        data->pvpMaxRound = 50;
        begin();
        EXPECT_EQ(enemy(0)->triggerArray.size(), c.unlockedSkills);
        leave();
    }
}

}  // namespace
