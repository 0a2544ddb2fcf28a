#include <algorithm>
#include <cstdlib>
#include <map>
#include <ranges>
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

// Challenge rooms with a story and events of their own. All of them are in the first city, and each class is
// named after the city, the floor and the room. `GuankaBase` explains when the battle calls a script.
//
// A room decides one thing: whether the player has met the bonus condition (`isSatisfy`, which starts as
// true).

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

// The base of all rooms with a story. Its helpers show lines of dialogue and read the room's parameters from
// the challenge table. If the table has no value, the default in the room's class stays.
class Story : public GuankaBase {
protected:
    // Named after the lent team, whose card ids are the first parameters of room 1_1_1.
    static const std::vector<std::string>& parameters() { return CGameData::getInstance()->presetCardIds; }
    static void read(size_t index, int& value) {
        if (index < parameters().size()) value = std::atoi(parameters()[index].c_str());
    }
    static void read(size_t index, std::string& value) {
        if (index < parameters().size()) value = parameters()[index];
    }

    // The lines of a room are in its table, too. Each room names its other lines.
    static constexpr size_t openingLine = 0;
    // Returns true if the line is on the screen.
    static bool say(size_t line) {
        const auto& lines = GuankaManager::getInstance()->talkList;
        if (line >= lines.size()) return false;
        auto* system = SystemManager::getInstance();
        system->AttachDialogue();
        system->SetDialogueVec({0, 0});
        system->SetDialogueContent(lines[line]);
        return system->dialogue.get() != nullptr;
    }
    // Calls `doNext` after the player has read the line.
    void sayAndGoOn(size_t line) {
        if (!say(line)) return doNext();
        SystemManager::getInstance()->setTalkLayerListener(this);
    }
    bool isOpening() const { return turn() <= openingTurns; }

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

// The player fights with four lent cards. They burn in each turn of the enemy, and must survive until help
// comes.
class Guanka1_1_1 : public Story {
    void Pass_InitCheck() override {
        read(4, openingTurns);  // the ids of the lent cards come first
        read(5, reminderTurn);
        read(6, guardedTurns);
        read(7, rescueTurn);
    }
    void Pass_TurnCheck(Ref*) override {
        if (isOpening()) {
            say(openingLine);
        } else if (turn() == reminderTurn) {
            say(reminderLine);
        }
        if (turn() == rescueTurn && isSatisfy) rescue();
        if (!isOwnTurn()) burnOwnCards("techniqueryjr04_1");
    }
    void rescue() const {
        say(rescueLine);
        for (CardSprite* card : cardsOf(enemy())) {
            if (card) remove(card);  // the death of one card can remove others
        }
    }
    void Pass_DeadCheck(Ref* object) override {
        const auto* card = static_cast<CardSprite*>(object);
        if (turn() > guardedTurns || !isOwn(card) || !isLent(card)) return;
        isSatisfy = false;
        if (!isLossTold) say(lossLine);
        isLossTold = true;
    }
    static bool isLent(const CardSprite* card) {
        const auto lent = parameters() | std::views::take(Army::slots);
        return std::ranges::find(lent, card->id) != lent.end();
    }

    static constexpr size_t reminderLine = 1, lossLine = 2, rescueLine = 3;
    int reminderTurn = 2, guardedTurns = 30, rescueTurn = 31;
    bool isLossTold = false;
};

// Five brown gems on the board create a root that binds an enemy. Certain enemies must die while they are
// bound.
class Guanka1_1_2 : public Story {
    void Pass_InitCheck() override {
        isSatisfy = false;
        read(0, openingTurns);
        read(2, killsNeeded);  // parameter 1 has no effect
        read(3, victim);
    }
    void SpecialEvent_StartTurn() override {
        if (isOpening()) {
            say(openingLine);
            return;
        }
        std::vector<SushiSprite*> brown;
        for (int cell = 0; board && cell < board::cells; ++cell) {
            if (board[cell] && board[cell]->getImgIndex() == GemColour::Brown) brown.push_back(board[cell]);
        }
        if (brown.size() < gemsOfARoot) return;
        say(rootLine);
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
        say(killLine);
    }

    static constexpr size_t rootLine = 1, killLine = 2;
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
        read(2, tooFewLeavers);
        read(3, tooLateTurn);
        read(4, hireling);
    }
    void Pass_UseSkillEndCheck(Ref* caster) override {
        auto* card = static_cast<CardSprite*>(caster);
        if (!card || !isEnemy(card) || card->id != hireling) return;
        CardEffectcyManger::getInstance()->CreateSpecialEfficiency(EffectKind::Leave, card, nullptr,
                                                                   card->getParent());
        ++leavers;
        if (leavers > tooFewLeavers && turn() <= lastTurn) isSatisfy = true;
    }
    void Pass_DeadCheck(Ref* object) override {
        const auto* card = static_cast<CardSprite*>(object);
        if (!isEnemy(card) || card->id != hireling || card->isLeave) return;
        const Cards left = cardsOf(enemy());
        const bool isBattleOver =
            std::ranges::none_of(left, [](const CardSprite* other) { return other->isLive; });
        if (!isBattleOver) say(deathLine);
    }
    void Pass_TurnCheck(Ref*) override {
        if (isOpening()) {
            say(openingLine);
        } else if (isOwnTurn() && turn() == tooLateTurn) {
            say(tooLateLine);
        }
    }

    static constexpr size_t deathLine = 1, tooLateLine = 2;
    int lastTurn = 40, tooLateTurn = 41;
    int leavers = 0, tooFewLeavers = 3;
    std::string hireling = "6_card";
};

// None of the player's cards may die.
class Guanka1_1_4 : public Story {
    void Pass_InitCheck() override { read(0, openingTurns); }
    void Pass_TurnCheck(Ref*) override {
        if (isOpening()) say(openingLine);
    }
    void Pass_DeadCheck(Ref* card) override {
        if (isOwn(static_cast<CardSprite*>(card))) isSatisfy = false;
    }
};

// Green gems feed the garden. After each full meal, it eats an enemy. Meanwhile, the player's cards burn in
// each turn of the enemy.
class Guanka1_1_5 : public Story {
    void Pass_InitCheck() override {
        isSatisfy = false;
        read(0, openingTurns);
        read(1, reminderTurn);
        read(2, mealsNeeded);
        read(3, gemsOfAMeal);
    }
    void Pass_RemoveSuShi(SushiSprite* gem) override {
        if (isOwnTurn() && gem->getImgIndex() == GemColour::Green) ++gems;
    }
    void Pass_TurnCheck(Ref*) override {
        if (isOpening()) {
            say(openingLine);
        } else if (turn() == reminderTurn) {
            say(reminderLine);
        }
        if (isOwnTurn()) return;
        if (gems >= gemsOfAMeal) {
            gems = 0;
            sayAndGoOn(mealLine);
        }
        burnOwnCards();
    }
    void doNext() override {  // the garden eats
        const Cards cards = cardsOf(enemy());
        if (cards.empty()) return;
        ++meals;
        if (meals >= mealsNeeded) isSatisfy = true;
        remove(cards.front());
    }
    void Pass_DeadCheck(Ref*) override {
        if (isOwnTurn() || meals == 0 || isMealTold) return;  // the garden eats in the enemy's turn
        isMealTold = true;
        say(firstMealLine);
    }

    static constexpr size_t reminderLine = 1, mealLine = 2, firstMealLine = 3;
    int reminderTurn = 2;
    int gems = 0, gemsOfAMeal = 15;
    int meals = 0, mealsNeeded = 3;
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
        if (isOpening()) say(openingLine);
        if (isOwnTurn()) return;
        if (!hasLeaderFallen) return doNext();
        hasLeaderFallen = false;
        sayAndGoOn(leaderLine);
    }
    void doNext() override {  // followers take the free seats
        if (!enemy()) return;
        auto* game = CGameData::getInstance();
        game->summonFromGuide = false;
        game->summonCardIds.clear();
        game->summonCardLevels.clear();
        game->summonCardSlots.clear();
        for (int seat : seats) {
            if (isTaken(seat)) continue;
            game->summonCardIds.push_back(follower);
            game->summonCardLevels.push_back(followersLevel);
            game->summonCardSlots.push_back(seat);
        }
        if (game->summonCardIds.empty()) return;
        say(followerLine);
        post("cmd_createCardIn");  // the battle brings in the listed cards
    }
    bool isTaken(int seat) const {
        return std::ranges::any_of(cardsOf(enemy()), [seat](const CardSprite* card) {
            return card->isLive && card->arrayID == seat;
        });
    }

    static constexpr size_t leaderLine = 1, followerLine = 2;
    static constexpr int followersLevel = 5;
    std::string leader = "5001_card", follower = "59_card";
    std::vector<int> seats;
    bool hasLeaderFallen = false;
};

// Only has a story.
class Guanka1_2_2 : public Story {
    void Pass_InitCheck() override { read(0, openingTurns); }
    void Pass_TurnCheck(Ref*) override {
        if (isOpening()) say(openingLine);
    }
};

// The player's first card must not die.
class Guanka1_2_4 : public Story {
    void Pass_DeadCheck(Ref* card) override {
        constexpr int firstPlace = 0;  // of the field; places 4 to 7 are the enemy's
        if (static_cast<CardSprite*>(card)->tagID == firstPlace) isSatisfy = false;
    }
};

// The player has to defeat three "Torch Riders".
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
            if (card->arrayID != turn() / 10 - 1) continue;  // slot 0 in turn 10, slot 1 in turn 20 ...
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

// Every six turns, each smiling sister heals herself, and gives the weeping one attack but takes hit points
// from her. The battle is won when the last smiling sister dies, and the weeping one must not die before
// that.
class Guanka1_3_5 : public Story {
    void Pass_TurnCheck(Ref*) override {
        constexpr int healing = 3, damagePerSmile = 3;
        if (turn() % 6 != 0) return;
        const int smiles = countEnemies(smiling);
        for (const WeakPtr<CardSprite>& card : cardsOf(enemy())) {
            if (!card || !isEnemy(card)) continue;
            if (card->id == weeping) {
                card->loseCurrentHp(damagePerSmile * smiles);
                card->setCurrentAttack(card->getCurrentAttack(true) + smiles);
                card->updateCardDataUI();
                if (card->getCurrentHp(true) < 1) remove(card);
            } else if (card->id == smiling) {
                card->setCurrentHp(card->getCurrentHp(true) + healing, true, false);
                card->updateCardDataUI();
            }
        }
    }
    void Pass_DeadCheck(Ref* object) override {
        const auto* card = static_cast<CardSprite*>(object);
        const int smiles = countEnemies(smiling);
        const auto& decide = GuankaManager::getInstance()->decideFight;
        if (card->id == weeping && smiles > 0) isSatisfy = false;
        const bool isLastSmile = card->id == smiling && smiles == 1;  // the dying card still counts
        if (isLastSmile && decide) decide(true);
    }

    static constexpr const char* weeping = "5010_card";
    static constexpr const char* smiling = "5011_card";
};

// By turns 10, 20, 30 and 40, another enemy must have died.
class Guanka1_4_2 : public Story {
    void Pass_TurnCheck(Ref*) override {
        if (turn() % 10 != 0) return;
        // 4 enemies are too many in turn 10, 3 in turn 20 and so on.
        if (tooMany >= 0 && std::ssize(cardsOf(enemy())) >= tooMany) isSatisfy = false;
        --tooMany;
    }

    int tooMany = 4;
};

// If the player's cards take no damage before turn 17, the enemies are exhausted.
class Guanka1_4_3 : public Story {
    void Pass_TurnCheck(Ref*) override {
        constexpr int exhaustion = 17;
        const bool isPlayerHurt = CGameData::getInstance()->hurtSign;  // set when the battle shows the damage
        if (turn() < exhaustion) isSatisfy = !isPlayerHurt;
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
        if (isFirstWave && turn() > lastTurnOfFirstWave) isSatisfy = false;
    }
    void Pass_DeadCheck(Ref* object) override {
        const auto* card = static_cast<CardSprite*>(object);
        if (card->id == captive) isSatisfy = false;
        // The dying card is still in its army.
        const bool isLastEnemy = isEnemy(card) && enemy()->cards.size() == 1;
        if (!isFirstWave || !isLastEnemy) return;
        isFirstWave = false;
        GuankaManager::getInstance()->isNewWave = true;
    }

    static constexpr const char* captive = "5016_card";  // "Captive Lampwright"
    static constexpr int lastTurnOfFirstWave = 70;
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
