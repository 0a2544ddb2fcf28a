#include <algorithm>
#include <cstdlib>
#include <map>
#include <vector>

#include "CoreFight/Board/BoardRules.h"
#include "CoreFight/Board/SushiSprite.h"
#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Cards/Debuff.h"
#include "CoreFight/Cards/GameMath.h"
#include "CoreFight/Effects/CardEffectcyManger.h"
#include "CoreFight/Effects/SkillEffectManager.h"
#include "CoreFight/Guanka/Rooms.h"
#include "Numbers.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "SystemManager.h"
#include "Tools/StringTools.h"
#include "engine/base/NotificationCenter.h"

// Challenge rooms with a story and events of their own. All of them are in the first city.

namespace {

using Cards = std::vector<WeakPtr<CardSprite>>;

int turn() {
    return CGameData::getInstance()->roundCount;
}
bool isOwnTurn() {
    return CGameData::getInstance()->isMyTurn;
}

void give(CardSprite* card, int status) {
    auto* given = new Debuff(status);
    given->initDeBuffStage(card);
    card->addDebuff(given);
    card->updateCardDataUI();
}

void remove(CardSprite* card) {
    card->isLive = false;
    post("cmd_fightremovedeadcard", card);
}

// The base of all rooms with a story. Its helpers show lines of dialogue and read the room's numbers from the
// table. If the table has no value, the default in the room's class stays.
class Story : public GuankaBase {
protected:
    static const std::vector<std::string>& table() { return CGameData::getInstance()->presetCardIds; }
    static void read(size_t place, int& value) {
        if (place < table().size()) value = std::atoi(table()[place].c_str());
    }
    static void read(size_t place, std::string& value) {
        if (place < table().size()) value = table()[place];
    }

    static bool say(size_t line) {
        const auto& lines = GuankaManager::getInstance()->talkList;
        if (line >= lines.size()) return false;
        auto* system = SystemManager::getInstance();
        system->AttachDialogue();
        system->SetDialogueVec({0, 0});
        system->SetDialogueContent(lines[line]);
        return system->dialogue.get() != nullptr;
    }
    void sayAndGoOn(size_t line) {
        if (!say(line)) return doNext();
        SystemManager::getInstance()->setTalkLayerListener(this);
    }
    // True during the first turns, in which the room shows its opening line.
    bool sayOpening() const {
        if (turn() > openingTurns) return false;
        say(0);
        return true;
    }

    Army* own() const { return ownSide ? ownSide->army : nullptr; }
    Army* enemy() const { return enemySide ? enemySide->army : nullptr; }
    bool isOwn(const CardSprite* card) const { return own() && own()->ISAmryCard(card); }
    bool isEnemy(const CardSprite* card) const { return enemy() && enemy()->ISAmryCard(card); }
    int countEnemies(const std::string& id) const {
        const Cards cards = cardsOf(enemy());
        return static_cast<int>(
            std::count_if(cards.begin(), cards.end(), [&id](CardSprite* card) { return card->id == id; }));
    }
    void burnOwnCards(const char* flames = nullptr) const {
        for (CardSprite* card : cardsOf(own())) {
            give(card, Status::Firing);
            if (flames && card->txdNode)
                SkillEffectManager::getInstance()->createSimpleEffect(flames, card->txdNode, {0, 0});
        }
    }

    int openingTurns = 1;
};

// The lent cards burn every turn and must survive until help comes.
class Guanka1_1_1 : public Story {
    void Pass_InitCheck() override {
        read(4, openingTurns);
        read(5, secondLineTurn);
        read(6, guardedTurns);
        read(7, rescueTurn);
    }
    void Pass_TurnCheck(Ref*) override {
        if (!sayOpening() && turn() == secondLineTurn) say(1);
        if (turn() == rescueTurn && isSatisfy) {
            say(3);
            for (CardSprite* card : cardsOf(enemy())) {
                if (card) remove(card);
            }
        }
        if (!isOwnTurn()) burnOwnCards("techniqueryjr04_1");
    }
    void Pass_DeadCheck(Ref* object) override {
        const auto* card = static_cast<CardSprite*>(object);
        const auto lent = table().begin(),
                   end = lent + static_cast<long>(std::min<size_t>(4, table().size()));
        if (turn() > guardedTurns || !isOwn(card) || std::find(lent, end, card->id) == end) return;
        isSatisfy = false;
        if (!isLossTold) say(2);
        isLossTold = true;
    }

    int secondLineTurn = 2, guardedTurns = 30, rescueTurn = 31;
    bool isLossTold = false;
};

// Five brown gems on the board create a root that binds an enemy. Certain enemies must die while they are
// bound.
class Guanka1_1_2 : public Story {
    void Pass_InitCheck() override {
        isSatisfy = false;
        read(0, openingTurns);
        read(2, killsNeeded);
        read(3, victim);
    }
    void SpecialEvent_StartTurn() override {
        if (sayOpening() || !board) return;
        std::vector<SushiSprite*> brown;
        std::copy_if(board, board + board::cells, std::back_inserter(brown),
                     [](SushiSprite* gem) { return gem && gem->getImgIndex() == GemColour::Brown; });
        if (brown.size() < gemsOfARoot) return;
        say(1);
        bindSomebody();
        for (SushiSprite* gem : brown) gem->setIsNeedRemove(true);
    }
    void bindSomebody() const {
        const Cards cards = cardsOf(enemy());
        if (cards.empty()) return;
        const int last = static_cast<int>(cards.size()) - 1;
        CardSprite* card = cards[static_cast<size_t>(GameMath::getInstance()->getRand(0, last))];
        give(card, Status::Cirrus);
        SkillEffectManager::getInstance()->createSimpleEffect("techniqueygsj01_0", card->getParent(),
                                                              card->getPosition() - Vec2(0, 20));
    }
    void Pass_DeadCheck(Ref* object) override {
        auto* card = static_cast<CardSprite*>(object);
        if (!isEnemy(card) || card->id != victim || !card->IShaveTargetDebuff(Status::Cirrus)) return;
        isKillUntold = true;
        ++kills;
        isSatisfy = kills >= killsNeeded;
    }
    void Pass_TurnCheck(Ref*) override {
        if (isOwnTurn() || !isKillUntold) return;
        isKillUntold = false;
        say(2);
    }

    static constexpr size_t gemsOfARoot = 5;
    int killsNeeded = 3, kills = 0;
    std::string victim = "6_card";
    bool isKillUntold = false;
};

// The hired enemies go home after they have cast their skill. Enough of them must leave in time.
class Guanka1_1_3 : public Story {
    void Pass_InitCheck() override {
        isSatisfy = false;
        read(0, openingTurns);
        read(1, lastTurn);
        read(2, leaversNeeded);
        read(3, tooLateTurn);
        read(4, hireling);
    }
    void Pass_UseSkillEndCheck(Ref* caster) override {
        auto* card = static_cast<CardSprite*>(caster);
        if (!card || !isEnemy(card) || card->id != hireling) return;
        CardEffectcyManger::getInstance()->CreateSpecialEfficiency(EffectKind::Leave, card, nullptr,
                                                                   card->getParent());
        ++leavers;
        if (leavers > leaversNeeded && turn() <= lastTurn) isSatisfy = true;
    }
    void Pass_DeadCheck(Ref* object) override {
        const auto* card = static_cast<CardSprite*>(object);
        if (!isEnemy(card) || card->id != hireling || card->isLeave) return;
        const Cards cards = cardsOf(enemy());
        if (std::any_of(cards.begin(), cards.end(), [](CardSprite* other) { return other->isLive; })) say(1);
    }
    void Pass_TurnCheck(Ref*) override {
        if (!sayOpening() && isOwnTurn() && turn() == tooLateTurn) say(2);
    }

    int lastTurn = 40, leaversNeeded = 3, tooLateTurn = 41, leavers = 0;
    std::string hireling = "6_card";
};

// None of the player's cards may die.
class Guanka1_1_4 : public Story {
    void Pass_InitCheck() override { read(0, openingTurns); }
    void Pass_TurnCheck(Ref*) override { sayOpening(); }
    void Pass_DeadCheck(Ref* card) override {
        if (isOwn(static_cast<CardSprite*>(card))) isSatisfy = false;
    }
};

// Green gems feed the garden. After each full meal, it eats an enemy.
class Guanka1_1_5 : public Story {
    void Pass_InitCheck() override {
        isSatisfy = false;
        read(0, openingTurns);
        read(1, secondLineTurn);
        read(2, mealsNeeded);
        read(3, gemsOfAMeal);
    }
    void Pass_RemoveSuShi(SushiSprite* gem) override {
        if (isOwnTurn() && gem->getImgIndex() == GemColour::Green) ++gems;
    }
    void Pass_TurnCheck(Ref*) override {
        if (!sayOpening() && turn() == secondLineTurn) say(1);
        if (isOwnTurn()) return;
        if (gems >= gemsOfAMeal) {
            gems = 0;
            sayAndGoOn(2);
        }
        burnOwnCards();
    }
    void doNext() override {
        const Cards cards = cardsOf(enemy());
        if (cards.empty()) return;
        ++meals;
        if (meals >= mealsNeeded) isSatisfy = true;
        remove(cards.front());
    }
    void Pass_DeadCheck(Ref*) override {
        if (isOwnTurn() || meals == 0 || isMealTold) return;
        isMealTold = true;
        say(3);
    }

    int secondLineTurn = 2, mealsNeeded = 3, gemsOfAMeal = 15, gems = 0, meals = 0;
    bool isMealTold = false;
};

// Some slots of the enemy are filled again every turn.
class Guanka1_2_1 : public Story {
    void Pass_InitCheck() override {
        read(0, openingTurns);
        read(1, leader);
        read(2, follower);
        std::string list;
        read(3, list);
        for (const std::string& seat : StringTools::splitString(list, ",")) {
            seats.push_back(std::atoi(seat.c_str()) - 1);
        }
        std::sort(seats.begin(), seats.end());
    }
    void Pass_DeadCheck(Ref* object) override {
        const auto* card = static_cast<CardSprite*>(object);
        if (isOwnTurn() && isEnemy(card) && card->id == leader) hasLeaderFallen = true;
    }
    void Pass_TurnCheck(Ref*) override {
        sayOpening();
        if (isOwnTurn()) return;
        if (!hasLeaderFallen) return doNext();
        hasLeaderFallen = false;
        sayAndGoOn(1);
    }
    void doNext() override {
        if (!enemy()) return;
        auto* game = CGameData::getInstance();
        game->summonCardIds.clear();
        game->summonCardLevels.clear();
        game->summonCardSlots.clear();
        const Cards cards = cardsOf(enemy());
        for (int seat : seats) {
            if (std::any_of(cards.begin(), cards.end(),
                            [seat](CardSprite* card) { return card->isLive && card->arrayID == seat; }))
                continue;
            game->summonFromGuide = false;
            game->summonCardIds.push_back(follower);
            game->summonCardLevels.push_back(5);
            game->summonCardSlots.push_back(seat);
        }
        if (game->summonCardIds.empty()) return;
        say(2);
        post("cmd_createCardIn");
    }

    std::string leader = "5001_card", follower = "59_card";
    std::vector<int> seats;
    bool hasLeaderFallen = false;
};

class Guanka1_2_2 : public Story {
    void Pass_InitCheck() override { read(0, openingTurns); }
    void Pass_TurnCheck(Ref*) override { sayOpening(); }
};

// The player's first card must not die.
class Guanka1_2_4 : public Story {
    void Pass_DeadCheck(Ref* card) override {
        if (static_cast<CardSprite*>(card)->tagID == 0) isSatisfy = false;
    }
};

class Guanka1_2_5 : public Story {
    void Pass_DeadCheck(Ref* card) override {
        if (static_cast<CardSprite*>(card)->id == "5000_card") ++riders;
    }
    void Pass_EndCheck() override { isSatisfy = riders >= 3; }

    int riders = 0;
};

// In turns 10, 20, 30 and 40, another enemy runs away. The player should have defeated it by then.
class Guanka1_3_1 : public Story {
    void Pass_TurnCheck(Ref*) override {
        if (turn() <= 0 || turn() % 10 != 0) return;
        for (CardSprite* card : cardsOf(enemy())) {
            if (card->arrayID != turn() / 10 - 1) continue;
            isSatisfy = false;
            return post("CMD_challengeFightEnenyQuit", card);
        }
    }
};

// Each bearer makes the big enemy stronger. All bearers must die before him.
class Guanka1_3_4 : public Story {
    void Pass_InitCheck() override {
        CardSprite* big = bigFellow();
        if (!big) return;
        const int more = strength * countEnemies(bearer);
        big->maxHp += more;
        big->setCurrentArror(big->getCurrentArror(true) + more);
        big->maxArror = big->getCurrentArror(true);
        big->updateCardDataUI();
    }
    void Pass_DeadCheck(Ref* object) override {
        const auto* card = static_cast<CardSprite*>(object);
        if (card->id == bearer) {
            if (CardSprite* big = bigFellow()) weaken(big);
        } else if (card->id == carried && countEnemies(bearer) > 0) {
            isSatisfy = false;
        }
    }
    CardSprite* bigFellow() const {
        for (CardSprite* card : cardsOf(enemy())) {
            if (card->id == carried) return card;
        }
        return nullptr;
    }
    static void weaken(CardSprite* big) {
        big->maxHp -= strength;
        if (big->maxHp < big->getCurrentHp(true)) big->setCurrentHp(big->maxHp, true, false);
        big->maxArror -= strength;
        if (big->maxArror < big->getCurrentArror(true)) big->setCurrentArror(big->maxArror);
        big->updateCardDataUI();
        if (big->getCurrentHp(true) < 1) remove(big);
    }

    static constexpr const char* bearer = "351_card";
    static constexpr const char* carried = "5009_card";
    static constexpr int strength = 5;
};

// Every smiling sister strengthens the weeping one and costs her life. The battle is won when the last
// smiling sister dies, and the weeping one must not die before that.
class Guanka1_3_5 : public Story {
    void Pass_TurnCheck(Ref*) override {
        if (turn() % 6 != 0) return;
        const int smiles = countEnemies(smiling);
        for (const WeakPtr<CardSprite>& card : cardsOf(enemy())) {
            if (!card || !isEnemy(card)) continue;
            if (card->id == weeping) {
                card->loseCurrentHp(3 * smiles);
                card->setCurrentAttack(card->getCurrentAttack(true) + smiles);
                card->updateCardDataUI();
                if (card->getCurrentHp(true) < 1) remove(card);
            } else if (card->id == smiling) {
                card->setCurrentHp(card->getCurrentHp(true) + 3, true, false);
                card->updateCardDataUI();
            }
        }
    }
    void Pass_DeadCheck(Ref* object) override {
        const auto* card = static_cast<CardSprite*>(object);
        const int smiles = countEnemies(smiling);
        const auto& decide = GuankaManager::getInstance()->decideFight;
        if (card->id == weeping && smiles > 0) isSatisfy = false;
        if (card->id == smiling && smiles == 1 && decide) decide(true);
    }

    static constexpr const char* weeping = "5010_card";
    static constexpr const char* smiling = "5011_card";
};

// By turns 10, 20, 30 and 40, another enemy must have died.
class Guanka1_4_2 : public Story {
    void Pass_TurnCheck(Ref*) override {
        if (turn() % 10 != 0) return;
        if (allowed >= 0 && static_cast<int>(cardsOf(enemy()).size()) >= allowed) isSatisfy = false;
        --allowed;
    }

    int allowed = 4;
};

// If the player's cards take no damage before turn 17, the enemies are exhausted.
class Guanka1_4_3 : public Story {
    void Pass_TurnCheck(Ref*) override {
        constexpr int exhaustion = 17;
        if (turn() < exhaustion) isSatisfy = !CGameData::getInstance()->hurtSign;
        if (turn() != exhaustion || !isSatisfy) return;
        for (CardSprite* card : cardsOf(enemy())) {
            card->setCurrentMagic(card->f_maxmp);
            CardEffectcyManger::getInstance()->CreateSpecialEfficiency(EffectKind::Dizzy, card, nullptr,
                                                                       nullptr);
        }
    }
};

// A second wave of enemies follows the first one.
class Guanka1_4_5 : public Story {
    void Pass_TurnCheck(Ref*) override {
        if (isFirstWave && turn() > 70) isSatisfy = false;
    }
    void Pass_DeadCheck(Ref* object) override {
        const auto* card = static_cast<CardSprite*>(object);
        if (card->id == "5016_card") isSatisfy = false;
        if (!isFirstWave || !isEnemy(card) || enemy()->cards.size() != 1) return;
        isFirstWave = false;
        GuankaManager::getInstance()->isNewWave = true;
    }

    bool isFirstWave = true;
};

template <class Room>
std::unique_ptr<GuankaBase> make() {
    return std::make_unique<Room>();
}

}  // namespace

std::unique_ptr<GuankaBase> storyOfRoom(const std::string& id) {
    static const std::map<std::string, std::unique_ptr<GuankaBase> (*)()> stories{
        {"1_1_1", make<Guanka1_1_1>}, {"1_1_2", make<Guanka1_1_2>}, {"1_1_3", make<Guanka1_1_3>},
        {"1_1_4", make<Guanka1_1_4>}, {"1_1_5", make<Guanka1_1_5>}, {"1_2_1", make<Guanka1_2_1>},
        {"1_2_2", make<Guanka1_2_2>}, {"1_2_4", make<Guanka1_2_4>}, {"1_2_5", make<Guanka1_2_5>},
        {"1_3_1", make<Guanka1_3_1>}, {"1_3_4", make<Guanka1_3_4>}, {"1_3_5", make<Guanka1_3_5>},
        {"1_4_2", make<Guanka1_4_2>}, {"1_4_3", make<Guanka1_4_3>}, {"1_4_5", make<Guanka1_4_5>},
    };
    const auto found = stories.find(id);
    return found == stories.end() ? nullptr : found->second();
}
