#pragma once

#include <functional>
#include <string>
#include <vector>

#include "CoreFight/Skills/SkillBase.h"
#include "CoreFight/Skills/SkillData.h"

struct Choice;
struct Pick;

// One of the manager's six slots: a skill row at work. It chooses its targets, runs its logic on them and
// reports to the manager. Ask `isActive` first: an unused slot holds old values.
class Skill : public SkillBase, public SkillCoreData {
public:
    using Gems = std::vector<SushiSprite*>;
    enum Value { Attack, Armour, Hp, Magic, Energy };  // of a card

    Skill();
    ~Skill() override;

    void initSkillData(SkillCoreData* row);
    void setData(Skill* other);
    void setSelectParameter(const std::vector<int>& values) { selectParameter = values; }
    void setLogic(const std::vector<int>& values) { LogicP = values; }
    void setNumP1(const std::vector<std::string>& values) { NumP1 = values; }
    void setNumP2(const std::vector<std::string>& values) { NumP2 = values; }
    int parseNumformStr(const std::string& text);  // "40", or "40m": 40 and the caster's magic

    // The row's numbers by place; a row may be shorter than a logic expects.
    int selectValue(size_t i) const { return i < selectParameter.size() ? selectParameter[i] : -1; }
    int logicValue(size_t i) const { return i < LogicP.size() ? LogicP[i] : -1; }
    int number(size_t i) { return i < NumP1.size() ? parseNumformStr(NumP1[i]) : 0; }
    int buffed(size_t i) { return number(i) + buffData->getBuffNum(logicStage); }  // raised by a counting row

    // The caster is not among those whom the row may mean: picking it would waste the cast.
    bool sparesCaster() const;

    void skillWork(CardSprite* caster, bool inQueue);
    void twoclickSkill(CardSprite* card, SushiSprite* gem);
    void createBuffData();
    void createFightStatistics();
    void skillClear();
    void resetLockStage();
    bool canPick(const Choice& choice) const;  // whether there is anything
    std::vector<CardSprite*> cardsToPick(const Choice& choice) const;
    Gems gemsToPick(const Choice& choice) const;
    Pick anyPick() const;  // for whoever cannot be asked: the computer, or a player whose time is over
    void openPick(const Choice& choice);  // locks all else
    void applyModifiers();                // runs the skill's modifying rows on the targets of this one
    int modified(int amount, CardSprite* target, int kind);  // by what a modifying row has left on the target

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
    void hurtstageF(int kind, int amount, CardSprite* target);
    void hurtstageF(int kind, int low, int high, CardSprite* target);
    void killAtOnce(CardSprite* target);                      // whatever hit points it has
    static int getTCSStageNum(CardSprite* target, int kind);  // with its bonus
    static void setTCSStage(CardSprite* target, int kind, int value);

    int id = 0;
    bool isActive = false;
    std::vector<std::string> NumP2;
    std::vector<WeakPtr<CardSprite>> tempcsArray;  // target cards; may repeat
    std::vector<WeakPtr<SushiSprite>> cellArray;   // cells of the board
    bool isRepeatTarget = false, isColorFromCard = false, isTableLock = false;
    bool isOpenTwoclickCardSprite = false, isOpenTwoclickSushiSprite = false;
    unsigned loads = 0;  // tells a late step whether the slot still holds its row

private:
    void chooseTargets();
    std::vector<CardSprite*> chooseFrom(const std::vector<CardSprite*>& candidates, Army* side);
    void dropUnfit(std::vector<CardSprite*>& cards);
    bool isOwnActing() const;
    void mark(SushiSprite* gem, bool explodes);
};
