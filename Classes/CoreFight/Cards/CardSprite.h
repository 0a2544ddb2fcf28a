#pragma once

#include <array>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "CoreFight/Cards/CardData.h"
#include "CoreFight/Skills/SkillCodes.h"
#include "Prelude.h"
#include "engine/draw/Sprite.h"

// Changes the amounts of one skill logic: (amount + hurtAdd) x hurtMultiple.
struct HurtMember {
    int hurtAdd = 0, hurtMultiple = 1;
    int hurtKind = ModifiedLogic::Damage;
};

struct CardSendData;

struct TempBuffer {
    int id = 0, attack = 0, defense = 0, hp = 0, magic = 0;
};

struct TempBufferManager {
    std::vector<std::unique_ptr<TempBuffer>> tempBufferArray;
    int nextBufferID = 0;
};

// A card in the battle. Other screens use it, too, to show the player's cards.
//
// Attack, armour, magic and hit points each consist of a base value and a bonus, and losses reduce the bonus
// first. The card owns its statuses and triggers. Its picture is a layout file. After you change a value,
// call `updateCardDataUI` to redraw it.
class CardSprite : public Sprite, public CardData {
public:
    using CardBase::name;

    static CardSprite* create(const std::string& id, bool ownSide);
    CardSprite();
    ~CardSprite() override;

    // --- Its place in the battle
    void standAt(int place);  // 0 to 3 are the player's places, 4 to 7 the enemy's
    bool isOnOwnSide() const;

    // --- The layout
    void initCSB(bool ownSide);
    void changeCardCsb();  // changes to the larger layout of the team screen
    void createTexture(const std::string& id);

    // --- Values
    int getCurrentAttack(bool withBonus);
    int getCurrentArror(bool withBonus);
    int getCurrentHp(bool withBonus);
    int getCurrentMagic(bool withBonus);
    int getMaxHp() { return maxHp; }
    // These functions set the base value, without the bonus, and restore the full bonus.
    void setCurrentAttack(int value);
    void setCurrentArror(int value);
    void setCurrentMagic(int value);
    void setCurrentHp(int value, bool restoreBonus, bool keepMaxHp);  // if not `keepMaxHp`, changes `maxHp`
    // Corrects small differences from the values that the other device of a duel reports. `pointsLeft` limits
    // the sum of all corrections; a larger difference is ignored.
    void takeValues(const CardSendData& reported, int& pointsLeft);
    void loseCurrentAttack(int amount);
    int loseCurrentArror(int amount);  // returns the damage that the armour did not absorb
    void loseCurrentHp(int amount);    // runs the triggers that wait for a hit, even if it is 0
    void loseCurrentMagic(int amount);
    bool isBeingHit() const;  // a hit or its damage number is not shown yet
    bool ISCanUseSkill() { return mp >= f_maxmp; }
    int getNeedCost() { return f_maxmp - mp; }

    // --- Statuses
    bool IShaveTargetDebuff(int type);  // a `Status`
    Debuff* getTargetBuffer(int type);
    // Takes ownership. If the card already has this status, its time starts again instead.
    void addDebuff(Debuff* status);
    void endStatuses(int type);
    void removeIceDebuff();
    void removeShieldBuff();
    void updateDebuff();
    void initDebuff();

    // --- Triggers
    bool ISHaveTargetTrigger(int stage);
    Trigger* getTargetTrigger(int stage);
    bool ISHaveSameTrigger(int turn, int stage);
    void removeTargetTrigger(Trigger* trigger);
    void removeALLTrigger();

    void reset();
    void ResetHurtMember();

    void addTempBuffer(TempBuffer* buffer);  // takes ownership
    void removeTempBuffer(int id);
    int getTempAttack();
    int getTempDefense();
    int getTempHp();
    int getTempMagic();

    // --- The picture
    void updateCardDataUI();
    void updateCardDataColor();  // updates only the dark cover of a locked card
    void updateCardLv();
    enum NumberKind { AttackNumber, ArmourNumber, HpNumber };
    Color3B getNumColor(int kind);  // green above the usual value of its level, red below
    void createCostSP(bool showFill);
    void addMpFullTip(int);
    void removeMpFullTip();
    void CardEnergyAbsorption();
    void getEmitterMpFull(int colour, Particle*& first, Particle*& second);
    void CardAddEffectSpine(const std::string& name, Spine* spine);
    void CardRemoveEffectSpine(const std::string& name);
    void CardRemoveALLEffectSpine();
    void createlogicback();
    Rect getPicRect();
    Vec2 getCCentreP();

    Rect getBoundingBox() const override;  // centred on the card's position; ignores its scale
    void setColor(Color3B color) override;
    void onExit() override;

    bool isLock = false;                    // drawn dark and cannot be picked
    bool staysLit = false;                  // not drawn dark, even if it is locked
    int skillDothing = 0;                   // above 0 if its skill asks for a pick
    int arrayID = 0;                        // slot in its army, 0 to 3
    int tagID = 0;                          // place in the battle, set by `standAt`
    int turnStage = -1, triggerStage = -1;  // `TurnMoment` and `BattleEvent` for its triggers; -1 none
    WeakPtr<CardSprite> attacker;           // the card that hit this card last
    bool isSkillHurt = false;               // the last damage came from a skill
    int hitsDue = 0;                        // hits that are not shown yet
    bool isLeave = false;                   // gave up and walked off the field
    Vec2 originPosition, attackPosition, effectPosition;
    std::unique_ptr<HurtMember> hurtMember;
    RefPtr<CardSprite> borrowSkillCard;  // its next skill uses the animation of this card
    int eventSkillsUsed = 0;             // how many of its skills events have triggered in this battle
    std::unique_ptr<TempBufferManager> tempBufferManager;
    RefVector<Trigger> triggerArray;
    std::vector<Debuff*> debuffArray;  // owned
    std::string cardID;

    // --- Widgets; null if the layout does not have them
    WeakPtr<Node> csbNode, nodeGrid, panelCard;
    WeakPtr<Node> spFS, spHP, spATK, spHJ, txdNode, frameNode, costNode;
    WeakPtr<Sprite> costFill;
    WeakPtr<ImageView> imageYH, spCOLOR, colorBG;
    WeakPtr<Sprite> attackTypeIcon;
    WeakPtr<Text> textFS, textATK, textHJ, textHP, textCOST;
    WeakPtr<Layer> hurtNumLayer;  // damage numbers
    std::array<WeakPtr<Sprite>, 6> debuffIcons;

    // --- Animations that effects have added to the card
    std::map<std::string, WeakPtr<Spine>> effectSpineMap;
    WeakPtr<Spine> absorbSpine, fireSpine, iceSpine, shieldSpine1, shieldSpine2, shieldSpine3, signSpine1,
        signSpine2;
    WeakPtr<Sprite> silenceStone;

    // --- For apps that use the game as a library
    void cardChangeTagIdRefush(int newTagID);               // call it before `tagID` changes
    void cardChangeselfRefush(const std::string& newName);  // call it before the card turns into another one
    void resetEffect();                                     // clears the next two lists
    // The cards that its skills have harmed, and those that they have helped, without repeats.
    std::vector<WeakPtr<CardSprite>> effectTargetArray, effectTargetArray2;
    bool useEffectTargetArray2 = false;  // set when a `MonomerSkill` effect ends

private:
    struct Value;
    int valueOf(const Value& value, bool withBonus) const;
    void setValue(const Value& value, int amount);
    void loseValue(const Value& value, int amount);
    int tempSum(int TempBuffer::* amount) const;
    void loadLayout(const std::string& file);
    void chooseFrame();
    void showLevelCaption();
    bool isMaxLevel() const;
};
