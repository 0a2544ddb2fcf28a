#pragma once

#include <array>
#include <string>
#include <vector>

#include "UI/UIBaseLayer.h"

// A card in full: portrait, values, skills in words, and what its owner can do with it. It is opened over
// many screens; the mode says from where, and with that whose card it is and which tabs and button there are.
//
// The card is looked up anew after every reply, since the reply may have changed or taken it.
class Cardmoreinfolayer : public UIBaseLayer {
public:
    enum Mode {
        OfHandbook = 0,
        ToSummon = 1,
        OfPicker = 2,
        OfTeam = 3,
        OfArena = 4,
        OfShop = 6,
        OfEvent = 7,
        OtherForm = 8
    };
    // The callback gets this screen when the card joined or left a team, null when only its data have
    // changed, or when the screen closes.
    static Cardmoreinfolayer* create(int cardNumber, int mode, Callback callback);
    using Layer::init;
    bool init(int cardNumber, int mode, Callback callback);

    int getCardId() const { return cardNumber; }
    void setShowDesc(bool on) { isPictureOpen = on; }  // a touch on the card shows its picture
    void showLent(CardSprite* there);                  // as it fights in a team that is not his own

    static constexpr int joining = 6;
    int lastActionTag = -1;  // of the last tab or button; the picker asks whether it was `joining`

private:
    enum Tab { Details, LevelUp, Decompose, Advance, tabCount };

    // --- The frame: Cardmoreinfolayer.cpp
    void Datahandle();
    CardSprite* makeCard(const std::string& id) const;
    void cardLayerCsb();
    void addFace(Node* root);
    void addTabs(Node* root);
    void addBottom(Node* root);
    void setCardInfo();
    void wearHighestLevel();
    void countCopiesInUse();
    static int copiesInTeams(const std::string& id);  // the most that one of the player's needs
    void chooseNowLayer(int tab);
    void pressTab(int tab);
    void goOnWithGuide();
    void touchEnded(Vec2 place);
    void exitCb(Ref*);
    void Updatacallback(Ref*);
    void refused(Ref*);
    void removeMe(Ref*);
    Spine* playEffect(const std::string& name, Vec2 place);
    void removeAllEffect();

    // --- CardDetails.cpp
    Node* detailCard();
    void detailBntCallBack(int skill);
    void changeCardCallBack(Ref*);

    // --- CardLevelUp.cpp
    Node* levelUpCard();
    void setLevelUp();
    void showLevelCost();
    void showHighestLevel();
    void showRises(bool animate);
    void judgeLevelUp();
    void cardlevelupCallBack(Ref*);
    void keepCopies(Ref*);
    void restFor(float seconds);
    void levelUpEffect(bool atMaximum);
    void levelUpEffectOfAdd(int row);
    bool isMaxLevel() const;

    // --- CardDecompose.cpp
    Node* decomposeCard();
    int spareCopies(const CardSprite* own) const;
    std::array<int, 3> getAddNum() const;
    std::string questionBefore(int option) const;
    void showSouls();
    void judgeDecompose(int option);
    void DecomposeCardCallBack(Ref*);
    void setDecomPose();
    void setDecomPoseIsNumZero();
    void decomPoseEffect();

    // --- CardSummon.cpp: the button below
    void cancallOk(Ref*);
    void confirmSummon(Ref*);
    void callCardBack(Ref*);
    void showPrice(Node* panel);
    void exchange(Ref*);
    void UpOrDownArmflagteam(Ref*);
    static int priceOf(const CardSprite* card, const std::vector<int>& byQuality);  // -1: there is none

    static constexpr float timeToRead = 0.5f;  // what a press has changed

    Callback callback;
    int cardNumber = 0, mode = 0;
    int numberAtFirst = 0, modeAtFirst = 0;  // while another form is shown
    bool isPictureOpen = true;
    RefPtr<CardSprite> card;  // null when the number names none
    RefPtr<CardSprite> lent;  // whose level and favour it has; null: his own
    int copiesInUse = 0;      // the most that one team needs

    int tab = -1, shownSkill = -1;
    WeakPtr<Node> face, stage, panel, summonBox;
    std::array<WeakPtr<Node>, tabCount> tabButtons, tabMarks;
    std::vector<WeakPtr<Spine>> effects;

    int soulCost = 0, copiesCost = 0;  // of the next level; below 0: there is none
    bool isResting = false;  // "Level up" and "Release", until what the last press has done can be seen
    bool isLevelUpShown = false;
    int decomposeOption = 0;
};
