#pragma once

#include <array>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "CoreFight/Cards/CardData.h"
#include "Prelude.h"
#include "engine/draw/Sprite.h"

// Changes the damage and other amounts of one skill logic: (amount + add) x multiple.
struct HurtMember {
    int hurtAdd = 0, hurtMultiple = 1;
    int hurtKind = 0;  // logic 0, 9, 10 or 13, as 0 to 3
};

struct CardSendData;

struct TempBuffer {
    int id = 0, attack = 0, defense = 0, hp = 0, magic = 0;
};

struct TempBufferManager {
    std::vector<std::unique_ptr<TempBuffer>> tempBufferArray;
    int nextBufferID = 0;
};

// The card on the field, and in fewer words on the screens that show cards.
//
// A value is its base and the bonus on top of it; what takes a value away takes the bonus first. Statuses
// and triggers belong to the card and go with it. The picture is a layout file whose widgets the card keeps;
// it follows the values when `updateCardDataUI` is called, not by itself.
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
    void changeCardCsb();  // to the larger one of the team screen
    void createTexture(const std::string& id);

    // --- Values
    int getCurrentAttack(bool withBonus);
    int getCurrentArror(bool withBonus);
    int getCurrentHp(bool withBonus);
    int getCurrentMagic(bool withBonus);
    int getMaxHp() { return maxHp; }
    void setCurrentAttack(int value);  // a set value has its full bonus again
    void setCurrentArror(int value);
    void setCurrentMagic(int value);
    void setCurrentHp(int value, bool restoreBonus, bool keepMaxHp);
    // What the other device of a duel has counted, bonuses included, corrects a slip here, and no more.
    void takeValues(const CardSendData& sent, int& pointsLeft);
    void loseCurrentAttack(int amount);
    int loseCurrentArror(int amount);  // gives back what the armour did not hold
    void loseCurrentHp(int amount);    // also of 0: sets off what waits for a hit
    void loseCurrentMagic(int amount);
    bool isBeingHit() const;  // a blow, or its number, is still to be seen
    bool ISCanUseSkill() { return mp >= f_maxmp; }
    int getNeedCost() { return f_maxmp - mp; }

    // --- Statuses
    bool IShaveTargetDebuff(int type);
    Debuff* getTargetBuffer(int type);
    void addDebuff(Debuff* status);  // takes it; a status that the card has already starts anew
    void endStatuses(int status);    // of one kind, and what they did to the card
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
    void resetEffect();
    void ResetHurtMember();
    void cardChangeTagIdRefush(int newTagID);               // before `tagID` changes
    void cardChangeselfRefush(const std::string& newName);  // before the card becomes another

    void addTempBuffer(TempBuffer* buffer);  // takes it
    void removeTempBuffer(int id);
    int getTempAttack();
    int getTempDefense();
    int getTempHp();
    int getTempMagic();

    // --- The picture
    void updateCardDataUI();
    void updateCardDataColor();  // only the cover of a locked card
    void updateCardLv();
    Color3B getNumColor(int kind);  // 0 attack, 1 armour, 2 hit points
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

    Rect getBoundingBox() const override;  // about the card's position, whatever its scale
    void setColor(Color3B color) override;
    void onExit() override;

    bool isLock = false;    // dark, and not to be picked
    bool staysLit = false;  // though it is locked
    int skillDothing = 0;
    int arrayID = 0;                        // slot in its army, 0 to 3
    int tagID = 0;                          // place in the battle, set by `standAt`
    int turnStage = -1, triggerStage = -1;  // what just happened to it; -1 nothing
    WeakPtr<CardSprite> attacker;           // who hit it last
    bool isSkillHurt = false;               // by a skill
    int hitsDue = 0;                        // blows that it has taken, but that are still to be seen
    bool isLeave = false;
    Vec2 originPosition, attackPosition, effectPosition;
    std::vector<WeakPtr<CardSprite>> effectTargetArray, effectTargetArray2;
    bool useEffectTargetArray2 = false;
    std::unique_ptr<HurtMember> hurtMember;
    RefPtr<CardSprite> borrowSkillCard;  // its next skill plays the animation of this one
    int eventSkillsUsed = 0;             // in this battle
    std::unique_ptr<TempBufferManager> tempBufferManager;
    RefVector<Trigger> triggerArray;
    std::vector<Debuff*> debuffArray;  // owned
    std::string cardID;

    // --- Widgets; null what a layout lacks
    WeakPtr<Node> csbNode, nodeGrid, panelCard;
    WeakPtr<Node> spFS, spHP, spATK, spHJ, txdNode, frameNode, costNode;
    WeakPtr<Sprite> costFill;
    WeakPtr<ImageView> imageYH, spCOLOR, colorBG;
    WeakPtr<Sprite> attackTypeIcon;
    WeakPtr<Text> textFS, textATK, textHJ, textHP, textCOST;
    WeakPtr<Layer> hurtNumLayer;  // damage numbers
    std::array<WeakPtr<Sprite>, 6> debuffIcons;

    // --- What effects have put on the card
    std::map<std::string, WeakPtr<Spine>> effectSpineMap;
    WeakPtr<Spine> absorbSpine, fireSpine, iceSpine, shieldSpine1, shieldSpine2, shieldSpine3, signSpine1,
        signSpine2;
    WeakPtr<Sprite> silenceStone;

private:
    struct Value;
    int valueOf(const Value& value, bool withBonus) const;
    void setValue(const Value& value, int amount);
    void loseValue(const Value& value, int amount);
    int tempSum(int TempBuffer::* amount) const;
    void loadLayout(const std::string& file);
    void chooseFrame();
    void showLevel(bool withCaption);
    bool isMaxLevel() const;
};
