/*
 * Declares the work of one skill row: the values read from it, the search for target cards, the
 * choice of gems and the values given to targets. The manager loads a slot, switches it on, sorts
 * it by `logicStage` and `dothing`, and starts it with `skillWork`, or with `twoclickSkill` once a
 * pick is made. Cards gather in `tempcsArray` and gems in `cellArray`, both as weak pointers, so
 * test an entry for null before use.
 */
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "CoreFight/SkillBase.h"

// One of the manager's six slots: a skill row at work. It chooses its targets, runs its logic on them and
// reports to the manager. Ask `isActive` first: an unused slot holds old values.
class Skill : public SkillBase {
public:
    using Gems = std::vector<SushiSprite*>;

    Skill();
    ~Skill() override;

    // Does not replace the switch: the manager sets `isActive` itself after this call.
    void initSkillData(SkillCoreData* row);
    void setData(Skill* other);
    void setSelectParameter(const std::vector<int>& values);
    void setLogic(const std::vector<int>& values);
    void setNumP1(const std::vector<std::string>& values);
    void setNumP2(const std::vector<std::string>& values);
    int parseNumformStr(const std::string& text);

    // The manager passes true for `inQueue` when the row's turn in the queue has come, and false
    // from `targetSkillWork`, which runs rows without moving the queue.
    void skillWork(CardSprite* caster, bool inQueue);
    void twoclickSkill(CardSprite* card, SushiSprite* gem);
    void createBuffData();
    void createFightStatistics();
    void skillClear();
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
    void lockSameCell(int colour);
    void lockSameCellExceptAttack(int colour);
    void lockTargetOtherCell(int colour);

    // --- Values of the targets
    void hurtstageF(int kind, int amount, CardSprite* target);
    void hurtstageF(int kind, int low, int high, CardSprite* target);
    void setTCSStage(CardSprite* target, int kind, int value);
    int getTCSStageNum(CardSprite* target, int kind);

    // `logicStage` selects the logic and, with `dothing`, the place in the queue: lower logic
    // numbers tend to run first, and among equals the larger `dothing`. A `type` of 1 makes the
    // whole skill passive.
    int id = 0, type = 0, dothing = 0, logicStage = 0;
    bool isShareTarget = false, isActive = false;
    std::vector<int> selectParameter, LogicP;
    std::vector<std::string> NumP1, NumP2;
    std::vector<WeakPtr<CardSprite>> tempcsArray;  // target cards; may repeat
    std::vector<WeakPtr<SushiSprite>> cellArray;   // cells of the board
    bool isRepeatTarget = false, isColorFromCard = false, isTableLock = false;
    // The manager reads these only from the slot at its current index.
    bool isOpenTwoclickCardSprite = false, isOpenTwoclickSushiSprite = false;
};
