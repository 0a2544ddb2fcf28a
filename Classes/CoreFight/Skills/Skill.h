#pragma once

#include <functional>
#include <string>
#include <vector>

#include "CoreFight/Skills/SkillBase.h"
#include "CoreFight/Skills/SkillData.h"
#include "CoreFight/Skills/SkillLogics.h"

// A row of a skill at work, in one of the manager's six slots. It asks the player for a pick if it needs one,
// chooses its target cards, runs its logic and tells the manager that it has finished. An unused slot
// (`isActive` is false) still contains its old values.
//
// The logics (`SkillLogics.h`) use the functions below: they choose gems, change the board, and read or
// change the values of cards.
class Skill : public SkillBase, public SkillCoreData {
public:
    using Gems = std::vector<SushiSprite*>;

    Skill();
    ~Skill() override;

    // --- The row (Skill.cpp)
    void initSkillData(SkillCoreData* row);
    void setData(Skill* other);  // copies everything but `isShareTarget`
    void setLogic(const std::vector<int>& values) { LogicP = values; }
    void setNumP1(const std::vector<std::string>& values) { NumP1 = values; }
    int parseNumformStr(const std::string& text) const;
    int number(size_t i) const { return i < NumP1.size() ? parseNumformStr(NumP1[i]) : 0; }
    int numberWithCount(size_t i) const { return number(i) + buffData->getBuffNum(logicStage); }

    void skillWork(CardSprite* caster, bool inQueue);  // `inQueue`: tells the manager when it has finished
    void twoclickSkill(CardSprite* card, SushiSprite* gem);  // runs with the player's pick
    void createBuffData();                                   // counts for the other rows
    void createFightStatistics();  // notes the removed gems for a row that counts them
    void skillClear();

    // --- The player's pick (Skill.cpp)
    bool sparesCaster() const;                 // the caster cannot be picked
    bool canPick(const Choice& choice) const;  // there is a card or gem to pick
    std::vector<CardSprite*> cardsToPick(const Choice& choice) const;
    Gems gemsToPick(const Choice& choice) const;
    Pick anyPick() const;                 // a random pick for the computer, or for a player whose time is up
    void openPick(const Choice& choice);  // darkens and locks everything else
    void resetLockStage();                // ends the pick

    // --- Target cards (SkillTargets.cpp)
    void createSelectCSArray(bool advanceGroup);  // chooses the targets of this row
    void selectTarget(Army* own, Army* other);

    // --- Gems (SkillBoard.cpp). The functions that return gems do not change them.
    SushiSprite* getRowColCell(int row, int col);  // null outside the board
    void getAroundCell(Gems& out, SushiSprite* gem);
    int getrRandomColor();                 // never the attack gem
    int getTargetColor(CardSprite* card);  // one of the card's colours
    Gems createTargetColorCellArray(int colour);
    Gems createTargetColorExceptAttackCellArray(int colour);  // despite its name, with the attack gems
    Gems createRandomArray(int n);                            // never attack gems
    Gems createRandomArrayExceptColor(int n, int colour);
    void createRomTempArray(Gems& gems);  // shuffles them
    void turnInto(SushiSprite* gem, int colour);
    void allChangeColor(int from, int to);
    void createRomChangeArray(int colour);  // recolours random gems, as many as the row's amount says
    // These functions mark gems, which are removed at the end of the skill.
    void markForRemoval(SushiSprite* gem);
    void markDrawnGem(SushiSprite* gem);  // for gems that were drawn at random
    void randomBaoT(int n);
    void randomBaoT(int n, const Gems& among);
    void randomBaoAroundT(int n);  // with their neighbours
    void randomBaoAroundT(int n, const Gems& among);
    void removeAllTargetColorCell(int colour);
    void removeTargetStageCell(SushiSprite* gem, int group);  // the gem and its row, column or neighbours
    void lockSameCell(int colour);
    void lockSameCellExceptAttack(int colour);  // despite its name, locks the attack gems, too
    void lockTargetOtherCell(int colour);       // locks all other colours

    // --- Values of the targets (Skill.cpp)
    int modified(int amount, CardSprite* target, ModifiedLogic::Value logic) const;
    void hurtstageF(int kind, int amount, CardSprite* target);  // by `DamageKind`
    void hurtstageF(int kind, int low, int high, CardSprite* target);
    void killAtOnce(CardSprite* target);                      // whatever hit points it has
    static int getTCSStageNum(CardSprite* target, int kind);  // by `CardValue`, with its bonus
    static void setTCSStage(CardSprite* target, int kind, int value);

    int id = 0;
    bool isActive = false;
    std::vector<std::string> NumP2;                // only the skill editor uses it
    std::vector<WeakPtr<CardSprite>> tempcsArray;  // target cards; may contain a card more than once
    bool isOpenTwoclickCardSprite = false;         // the row waits for the player to pick a card
    bool isOpenTwoclickSushiSprite = false;        // the row waits for the player to pick a gem
    bool isTableLock = false;                      // the gems are locked, because the row waits for a card
    bool isRepeatTarget = false;                   // the targets were drawn with repeats

    // --- For apps that use the game as a library
    void setSelectParameter(const std::vector<int>& values) { selectParameter = values; }
    void setNumP2(const std::vector<std::string>& values) { NumP2 = values; }
    void syntempcsArray(const std::vector<CardSprite*>& cards);  // sets the target cards
    // Adds the targets to the caster's `effectTargetArray` (if `first` is true) or `effectTargetArray2`.
    void addEffectFormTargetArray(bool first);
    // Sorts the cards. `outOfOrder` returns true if its first card belongs behind the second one.
    static void ArrayOrder(std::vector<CardSprite*>* cards,
                           const std::function<bool(CardSprite*, CardSprite*)>& outOfOrder);
    std::vector<WeakPtr<SushiSprite>> cellArray;  // the gems that a `create...Array` function has chosen last
    bool isColorFromCard = false;  // the row waits for a card, and the gems will take its colour

private:
    void runLogic(Pick pick);
    void applyModifiers();
    bool isOwnActing() const;
    Gems remember(Gems gems);
    void noteTargetsOnCaster();
    void chooseTargets();
    std::vector<CardSprite*> chooseFrom(const std::vector<CardSprite*>& candidates, Army* side);
    std::vector<CardSprite*> drawSome(std::vector<CardSprite*> candidates) const;
    std::vector<CardSprite*> drawSingleHits(const std::vector<CardSprite*>& candidates) const;
    void dropUnfit(std::vector<CardSprite*>& cards);
};
