/*
 * Sets up a battle around the shared skill managers and turns the result of a cast into a short
 * text that tests compare. The constructor connects armies, board and listener once, and
 * `resetBattle` brings back the start values as often as a test wants. `cast` takes a snapshot
 * with `remember` just before the skill runs, and `changes` later compares the cards with it.
 * Messages that the skill sends reach the listener, which notes them, runs triggers or removes
 * dead cards. The managers outlive the fixture, so the destructor must take back all pointers to
 * its members.
 */
#include "SkillFixture.h"

#include <algorithm>

#include "CoreFight/Board/FightStatistics.h"
#include "CoreFight/Cards/Debuff.h"
#include "CoreFight/Effects/SkillEffectManager.h"
#include "CoreFight/Skills/SkillData.h"
#include "CoreFight/Skills/SkillManage.h"
#include "CoreFight/Skills/Trigger.h"
#include "Tools/ParseData.h"
#include "engine/base/NotificationCenter.h"

namespace {

// Must have the same order as the values in `valuesOf`, because `changes` uses one index for both.
const char* const valueNames[] = {"attack", "armour", "hp", "magic", "energy"};

const char* nameOf(int status) {
    switch (status) {
        case Status::Poison: return "poisoned";
        case Status::Firing: return "burning";
        case Status::Frozen: return "frozen";
        case Status::Silence: return "silenced";
        case Status::Cirrus: return "bound";
        case Status::Dizzy: return "stunned";
        case Status::DivineShield: return "shielded";
        case Status::SignHero: return "taunting";
        default: return "with an invalid status";
    }
}

}  // namespace

// Records the messages of the battle, and handles some of them like the battle layer.
struct SkillTest::Listener : Ref {
    explicit Listener(SkillTest& test) : test(test) {
        auto* center = NotificationCenter::getInstance();
        center->addObserver(this, &Listener::endTurn, "cmd_changeright");
        center->addObserver(this, &Listener::startEffect, "cmd_skilleffectstart");
        center->addObserver(this, &Listener::endEffect, "cmd_skilleffectover");
        center->addObserver(this, &Listener::extraTurn, "cmd_displayExtrahuihe");
        center->addObserver(this, &Listener::continueEnemysTurn, "cmd_ailogic");
        center->addObserver(this, &Listener::runTriggersOf, "cmd_changetirggerstage");
        center->addObserver(this, &Listener::showDamage, "cmd_dishurt");
        center->addObserver(this, &Listener::removeCard, "cmd_fightremovedeadcard");
    }
    // `timesSent` compares whole texts, so the words below must match those in the tests exactly.
    void note(const char* message) { test.messages.emplace_back(message); }
    void endTurn(Ref*) { note("turn over"); }
    void startEffect(Ref*) { note("animation starts"); }
    void endEffect(Ref*) { note("animation ends"); }
    void extraTurn(Ref*) { note("extra turn"); }
    void continueEnemysTurn(Ref*) { note("enemy goes on"); }
    void runTriggersOf(Ref* card) { runTriggers(static_cast<CardSprite*>(card)); }
    void showDamage(Ref* object) {
        auto* card = static_cast<CardSprite*>(object);
        card->hurtNumArray.clear();
        if (card->currentHp <= 0) removeCard(card);
    }
    // The message does not tell the card's side, so both armies are asked. The fixture's `cards`
    // still holds the card, which is why `changes` can report it as dead.
    void removeCard(Ref* object) {
        auto* card = static_cast<CardSprite*>(object);
        test.own.removeTargetCard(card);
        test.enemy.removeTargetCard(card);
    }
    void runTriggers(CardSprite* card) {
        // The loop runs over a copy, so a trigger may change the card's own list meanwhile.
        const RefVector<Trigger> all = card->triggerArray;
        for (Trigger* trigger : all) trigger->triggerLogic(card);
    }
    SkillTest& test;
};

SkillTest::SkillTest() {
    data->skillConfig = table("skill_config.json");
    auto* manager = SkillManage::getInstance();
    field->addChild(manager);
    field->addChild(SkillEffectManager::getInstance());
    // Each side has four places. The last one, 3 or 7, stays free.
    for (int place : {0, 1, 2, 4, 5, 6}) cards[place] = addCard(place);
    for (int cell = 0; cell < 64; ++cell) {
        // Cell 28, for example, is row 3, column 4 and has colour 28 % 7 = 0. As 64 is 9 * 7 + 1,
        // colour 0 occurs ten times and the others nine times.
        board[static_cast<size_t>(cell)] = SushiSprite::create(cell / 8, cell % 8, cell % 7);
        field->addChild(board[static_cast<size_t>(cell)]);
    }
    // The manager gets the address of the fixture's own array, not gems of its own.
    manager->setTable(board.data());
    data->isMyTurn = true;
    manager->setArmy(&own, &enemy);
    manager->reset();
    manager->SynSkillArray(true);  // copies the armies and the board to the slots of the skill rows
    FightStatistics::getInstance()->resetData();
    listener = std::make_unique<Listener>(*this);
    // Fills the armies, which have been empty so far, and takes the first snapshot.
    resetBattle();
}

// Builds both armies anew from `cards`, which is sorted by place. So dead cards come back, and
// cards that changed sides or order return to where they started.
void SkillTest::resetBattle() {
    own.cards.clear();
    enemy.cards.clear();
    for (auto& [place, card] : cards) {
        card->reset();
        card->isLive = card->isCanAttack = card->isCanSkill = card->isCanAddMp = card->isNotStun = true;
        card->isWrap = card->isDivineShield = card->isSignHero = card->isLock = false;
        card->currentAttack = startAttack;
        card->currentArror = startArmour;
        card->currentHp = card->maxHp = startHp;
        card->currentMagic = startMagic;
        card->mp = 0;
        card->f_maxmp = energyCost;
        card->skillAniTime = 1;
        card->hurtNumArray.clear();
        card->standAt(place);
        (place < 4 ? own : enemy).cards.push_back(card);
    }
    for (SushiSprite* gem : board) {
        gem->setImgIndex(gem->getCellIndex() % 7);
        gem->setIsNeedRemove(false);
        gem->setIsExplode(false);
        gem->isCountable = true;
        gem->isReducedTally = false;
    }
    // Must come last, so that the snapshot holds the reset values and messages sent on the way are
    // dropped.
    remember();
}

SkillTest::~SkillTest() {
    auto* manager = SkillManage::getInstance();
    // The pointers become null first, because `SynSkillArray` below copies them to the slots.
    manager->setArmy(nullptr, nullptr);
    manager->setTable(nullptr);
    manager->reset();              // forgets the running skill
    manager->skillAllClear();      // forgets waiting event skills and random numbers
    manager->SynSkillArray(true);  // removes the armies and the board from the slots, too
    manager->removeFromParent();
    SkillEffectManager::getInstance()->removeFromParent();
    data->isMyTurn = true;
    data->isRealPvp = false;
    own.cards.clear();
    enemy.cards.clear();
}

void SkillTest::teach(const std::vector<SkillRow>& rows) {
    // Each call assigns a new table, so the rows of an earlier call are gone.
    data->skillConfig = skillTableWith({{taught, rows}});
}

void SkillTest::cast(CardSprite* caster, int skill, CardSprite* pick, SushiSprite* gem) {
    auto* manager = SkillManage::getInstance();
    SkillData* loaded = ParseData::getInstance()->getSkillData(std::to_string(skill) + "_skill");
    // A failed ASSERT leaves only this method. The test itself goes on.
    ASSERT_NE(loaded, nullptr);
    // Read before the cast, since a skill can move its caster to the other side.
    const bool isOwn = caster->isOnOwnSide();
    // Emptied before the snapshot, so energy that the caster gains counts from 0, and what a test
    // gave it before is lost.
    caster->mp = 0;
    remember();
    manager->createSkill(loaded);
    loaded->release();
    manager->reset();
    // The computer picks before it casts. The player picks when the skill asks for it.
    manager->beginQueue(caster, isOwn ? Pick{} : Pick{pick, gem});
    manager->skillArrayWork(caster);
    // The enemy's pick was already handed over with the queue.
    if (!isOwn) return;
    const bool asksForPick = manager->ISOpenTwoclick_CardSprite() || manager->ISOpenTwoclick_SushiSprite();
    // Fails in both directions: if the skill wants a pick and the test gives none, and if the test
    // gives one that the skill does not want.
    ASSERT_EQ(asksForPick, pick || gem);
    if (asksForPick) manager->twoclickSkill(pick, gem);
}

void SkillTest::install(CardSprite* card, int skill) {
    auto* manager = SkillManage::getInstance();
    SkillData* loaded = ParseData::getInstance()->getSkillData(std::to_string(skill) + "_skill");
    manager->haveCardSprite = card;
    manager->SynSkillArray(true);
    manager->runTriggerSkill(loaded);  // only adds the trigger to the card
    loaded->release();
    manager->reset();
}

void SkillTest::turnStage(int stage) {
    for (Army* army : {&own, &enemy}) {
        // A trigger can kill a card, and the listener then removes it from the army. The copy
        // keeps this loop valid, but a card that dies during it still gets its stage.
        const std::vector<CardSprite*> present = army->cards;
        for (CardSprite* card : present) {
            card->turnStage = stage;
            listener->runTriggers(card);
        }
    }
}

SkillTest::Values SkillTest::valuesOf(CardSprite* card) {
    // With `true`, the getters add the bonus from `beBuffData`.
    return {card->getCurrentAttack(true), card->getCurrentArror(true), card->getCurrentHp(true),
            card->getCurrentMagic(true), card->mp};
}

void SkillTest::remember() {
    for (auto& [place, card] : cards) before[place] = valuesOf(card);
    messages.clear();
}

// Shows new values, not differences: a card that falls from 20 to 17 hit points gives "hp 17".
// Statuses are listed even if they are older than the snapshot. Cards without news are left out,
// so an empty text means that nothing happened.
std::string SkillTest::changes() {
    std::string all;
    for (auto& [place, card] : cards) {
        std::string line;
        const Values now = valuesOf(card);
        for (size_t i = 0; i < now.size(); ++i) {
            if (now[i] != before[place][i])
                line += std::string(" ") + valueNames[i] + " " + std::to_string(now[i]);
        }
        for (const Debuff* status : card->debuffArray) line += std::string(" ") + nameOf(status->type);
        if (!card->isLive) line += " dead";
        if (!line.empty()) all += (all.empty() ? "" : ", ") + std::to_string(place) + ":" + line;
    }
    return all;
}

int SkillTest::gemsOfColour(int colour) {
    return static_cast<int>(std::count_if(board.begin(), board.end(),
                                          [=](SushiSprite* gem) { return gem->getImgIndex() == colour; }));
}

int SkillTest::markedGems() {
    return static_cast<int>(
        std::count_if(board.begin(), board.end(), [](SushiSprite* gem) { return gem->getIsNeedRemove(); }));
}

long SkillTest::timesSent(const std::string& message) {
    return std::count(messages.begin(), messages.end(), message);
}
