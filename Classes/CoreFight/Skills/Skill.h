#pragma once

#include <functional>
#include <string>
#include <vector>

#include "CoreFight/Skills/SkillBase.h"
#include "CoreFight/Skills/SkillData.h"
#include "CoreFight/Skills/SkillLogics.h"

// A skill row at work, in one of the manager's six slots. The row chooses its targets, runs its logic on them
// and reports to the manager. An unused slot (`isActive` is false) still contains its old values.
//
// The logics (`SkillLogics.h`) use the functions below: they choose gems, change the board and read or change
// the values of cards.
class Skill : public SkillBase, public SkillCoreData {
public:
    using Gems = std::vector<SushiSprite*>;

    Skill();
    ~Skill() override;

    // --- The row
    void initSkillData(SkillCoreData* row);
    void setData(Skill* other);
    void setSelectParameter(const std::vector<int>& values) { selectParameter = values; }
    void setLogic(const std::vector<int>& values) { LogicP = values; }
    void setNumP1(const std::vector<std::string>& values) { NumP1 = values; }
    void setNumP2(const std::vector<std::string>& values) { NumP2 = values; }
    int parseNumformStr(const std::string& text) const;  // "40m" is 40 and the caster's magic
    int number(size_t i) const { return i < NumP1.size() ? parseNumformStr(NumP1[i]) : 0; }
    int numberWithCount(size_t i) const { return number(i) + buffData->getBuffNum(logicStage); }

    // --- Running it
    void skillWork(CardSprite* caster, bool inQueue);
    void twoclickSkill(CardSprite* card, SushiSprite* gem);
    void createBuffData();  // counts for the other rows
    void createFightStatistics();
    void skillClear();

    // --- The player's pick
    bool sparesCaster() const;                 // the caster cannot be picked
    bool canPick(const Choice& choice) const;  // there is a card or gem to pick
    std::vector<CardSprite*> cardsToPick(const Choice& choice) const;
    Gems gemsToPick(const Choice& choice) const;
    Pick anyPick() const;                 // a random pick for the computer, or for a player whose time is up
    void openPick(const Choice& choice);  // darkens and locks everything else
    void resetLockStage();

    // --- Targets
    void createSelectCSArray(bool advanceGroup);
    void selectTarget(Army* own, Army* other);
    void addEffectFormTargetArray(bool first);
    void syntempcsArray(const std::vector<CardSprite*>& cards);
    static void ArrayOrder(std::vector<CardSprite*>* cards,
                           const std::function<bool(CardSprite*, CardSprite*)>& outOfOrder);

    // --- The board
    SushiSprite* getRowColCell(int row, int col);
    void getAroundCell(Gems& out, SushiSprite* gem);
    int getrRandomColor();
    int getTargetColor(CardSprite* card);
    void createTargetColorCellArray(int colour);
    void createTargetColorExceptAttackCellArray(int colour);
    void createRandomArray(int n);
    void createRandomArrayExceptColor(int n, int colour);
    void createRomChangeArray(int colour);
    void createRomTempArray();
    void allChangeColor(int from, int to, SushiSprite** board);
    void randomBaoT(int n);
    void randomBaoT(int n, Gems among);
    void randomBaoAroundT(int n);
    void randomBaoAroundT(int n, Gems among);
    void removeAllTargetColorCell(int colour);
    void removeTargetStageCell(SushiSprite* gem, int mode);
    void recolourRandomGems(int n, int colour);
    void turnInto(SushiSprite* gem, int colour, bool showsEffect);
    void lockSameCell(int colour);
    void lockSameCellExceptAttack(int colour);
    void lockTargetOtherCell(int colour);

    // --- Values of the targets
    int modified(int amount, CardSprite* target, ModifiedLogic::Value logic) const;
    void hurtstageF(int kind, int amount, CardSprite* target);
    void hurtstageF(int kind, int low, int high, CardSprite* target);
    void killAtOnce(CardSprite* target);                      // whatever hit points it has
    static int getTCSStageNum(CardSprite* target, int kind);  // with its bonus
    static void setTCSStage(CardSprite* target, int kind, int value);

    int id = 0;
    bool isActive = false;
    std::vector<std::string> NumP2;
    std::vector<WeakPtr<CardSprite>> tempcsArray;  // target cards; may contain a card more than once
    std::vector<WeakPtr<SushiSprite>> cellArray;   // chosen gems
    bool isRepeatTarget = false, isColorFromCard = false, isTableLock = false;
    bool isOpenTwoclickCardSprite = false, isOpenTwoclickSushiSprite = false;
    unsigned loads = 0;  // tells delayed code whether the slot still contains its row

private:
    void runLogic(Pick pick);
    void applyModifiers();
    void chooseTargets();
    std::vector<CardSprite*> chooseFrom(const std::vector<CardSprite*>& candidates, Army* side);
    std::vector<CardSprite*> drawSome(std::vector<CardSprite*> candidates) const;
    std::vector<CardSprite*> drawSingleHits(const std::vector<CardSprite*>& candidates) const;
    void dropUnfit(std::vector<CardSprite*>& cards);
    bool isOwnActing() const;
    void markForRemoval(SushiSprite* gem);
};
