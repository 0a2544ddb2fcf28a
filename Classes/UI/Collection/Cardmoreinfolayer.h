#pragma once

#include <array>
#include <string>
#include <vector>

#include "UI/UIBaseLayer.h"

// A pop-up with everything about one card: portrait, values, skills, and what the player can do with the
// card. Many screens open it. The mode says for which purpose; it determines which tabs and which button are
// visible.
//
// After every reply from the server, the pop-up looks up the card again, because the reply may have changed
// it or removed its last copy.
class Cardmoreinfolayer : public UIBaseLayer {
public:
    enum Mode {
        OfHandbook = 0,  // look at a card from the handbook, level it up or release copies
        ToSummon = 1,    // summon a card of which the player has no copy left
        OfPicker = 2,    // add the card to a team
        OfTeam = 3,      // remove the card from its team
        OfArena = 4,     // look at a card of an arena run
        OfShop = 6,      // buy the card for tokens
        OfEvent = 7,     // only look at the card
        OtherForm = 8,   // look at the other form of the card that was shown before
    };
    // The callback receives this pop-up as its sender if the card has joined or left a team. It receives null
    // if the card has changed, or if the pop-up closes.
    static Cardmoreinfolayer* create(int cardNumber, int mode, Callback callback);
    using Layer::init;
    bool init(int cardNumber, int mode, Callback callback);

    int getCardId() const { return cardNumber; }
    void setShowDesc(bool on) { canOpenPicture = on; }  // a tap on the card shows its whole picture
    void showLent(CardSprite* lentCard);  // shows the level and favour of a card that a challenge room lends

    static constexpr int joining = 6;
    int lastActionTag = -1;  // the last tab that was opened, or `joining` if the card is to join a team

private:
    enum Tab { Details, LevelUp, Decompose, Advance, tabCount };
    // What the player can release on the third tab.
    enum Release {
        OneCopy,               // one copy of this card
        AllButOne,             // all copies of this card except one
        AllButOneOfEveryCard,  // the same, for every card
        releaseCount
    };

    // --- The frame: Cardmoreinfolayer.cpp
    void Datahandle();  // looks up the card again, because a reply may have replaced it
    CardSprite* makeCard(const std::string& id) const;
    void cardLayerCsb();  // creates all parts again
    void addMoney(Node* root);
    void addFace(Node* root);
    void addTabs(Node* root);
    void addBottom(Node* root);
    void setCardInfo();
    void showGoldenFace();
    void countCopiesInUse();
    static int copiesInTeams(const std::string& id);
    void chooseNowLayer(int tab);
    Node* createPanel();
    void pressTab(int tab);
    void goOnWithGuide();
    void touchEnded(Vec2 place);
    void exitCb(Ref*);
    void Updatacallback(Ref*);  // the card has been levelled up, or copies have been released
    void refused(Ref*);
    void removeMe(Ref*);
    Spine* playEffect(const std::string& name, Vec2 place);
    void removeAllEffect();

    // --- The first tab: CardDetails.cpp
    Node* detailCard();
    void detailBntCallBack(int skill);  // shows the description of this skill
    void changeCardCallBack(Ref*);

    // --- The second tab: CardLevelUp.cpp
    Node* levelUpCard();
    void setLevelUp();  // updates the tab
    void showLevelCost();
    void showHighestLevel();
    void showRises(bool animate);
    void judgeLevelUp();                    // the player has tapped the button
    void cardlevelupCallBack(Ref*);         // levels up the card
    void levelUpEffect();                   // lights above the card
    void levelUpEffectOfAdd(int rowIndex);  // lights at a value that has risen
    bool isMaxLevel() const;

    // --- The third tab: CardDecompose.cpp
    Node* decomposeCard();
    int spareCopies(const CardSprite* own) const;
    std::array<int, releaseCount> getAddNum() const;
    std::string questionBefore(Release chosen) const;
    void showSouls();
    void judgeDecompose(Release chosen);
    void DecomposeCardCallBack(Ref*);  // releases the copies
    void setDecomPose();               // updates the tab after that
    void setDecomPoseIsNumZero();
    void decomPoseEffect();

    // --- The button at the bottom: CardSummon.cpp
    void cancallOk(Ref*);  // asks whether to summon the card
    void confirmSummon(Ref*);
    void callCardBack(Ref*);  // the card has been summoned
    void showPrice(Node* panel);
    void exchange(Ref*);             // buys the card for tokens
    void UpOrDownArmflagteam(Ref*);  // adds the card to a team, or removes it
    // Returns the card's price from a list of prices by quality, or -1 if the list has none.
    static int priceOf(const CardSprite* card, const std::vector<int>& byQuality);

    // The buttons that level up the card or release copies pause from a tap until the reply, and then until
    // the player has read the new values. Otherwise, quick taps would pay prices that nobody has read.
    void pauseButtons(float seconds);
    void resumeButtons();
    void showPause();
    static constexpr float readingSeconds = 0.5f;
    bool areButtonsPaused = false;

    Callback callback;
    int cardNumber = 0, mode = 0;
    int firstNumber = 0, firstMode = 0;  // before the player opened the card's other form
    bool canOpenPicture = true;
    RefPtr<CardSprite> card;  // null if there is no card with this number
    RefPtr<CardSprite> lent;  // null unless a challenge room lends the card
    int copiesInUse = 0;      // the most copies in any of the player's teams, because teams share them

    int tab = -1, shownSkill = -1;
    WeakPtr<Node> face;     // the card's picture with its values
    WeakPtr<Node> tabArea;  // clips the panel
    WeakPtr<Node> panel;    // of the open tab
    WeakPtr<Node> summonBox;
    std::array<WeakPtr<Node>, tabCount> tabButtons, tabMarks;
    std::vector<WeakPtr<Spine>> effects;

    int soulCost = 0, copiesCost = 0;  // of the next level; negative if there is none
    bool isLevelUpRequested = false;   // `setLevelUp` will show the new level with an animation
    Release chosenRelease = OneCopy;   // for `DecomposeCardCallBack`
};
