#pragma once

#include <array>
#include <optional>
#include <string>
#include <vector>

#include "UI/UIBaseLayer.h"

// A pop-up with everything about one card: portrait, values, skills, and what the player can do with the
// card. Many screens open it for different purposes. The mode determines which tabs and which button are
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
        OtherForm = 8,   // look at the other form of the previous card
    };
    // The callback receives this pop-up as its sender if the card has joined or left a team. It receives null
    // if the card has changed, or if the pop-up closes.
    static Cardmoreinfolayer* create(int cardNumber, int mode, Callback callback);
    using Layer::init;
    bool init(int cardNumber, int mode, Callback callback);

    int getCardId() const { return cardNumber; }
    void setShowDesc(bool on) { canOpenPicture = on; }  // a tap on the card shows its whole picture
    void showLent(CardSprite* lentCard);  // shows the level and favour of a card that a challenge room lends

    // The last of these buttons that the player has tapped. The handbook reads it from the sender of its
    // callback, and so do apps that use the game as a library.
    enum ActionTag { NoAction = -1, OpenLevelUp = 1, OpenDecompose = 2, JoinTeam = 6 };
    int lastActionTag = NoAction;

private:
    enum Tab { Details, LevelUp, Decompose, Advance, tabCount };
    // The copies that the player can release on the third tab.
    enum Release {
        OneCopy,               // one copy of this card
        AllButOne,             // all copies of this card except one
        AllButOneOfEveryCard,  // the spare copies of all cards
        releaseCount
    };

    // --- The card: CardOfPopup.cpp
    void Datahandle();  // looks up the card again, because a reply may have replaced it
    CardSprite* makeCard(const std::string& id) const;
    // Returns the highest number of copies in any one team. This is enough, because teams share their copies.
    int copiesInUse() const;
    static int copiesNeededByTeams(const std::string& id);  // without the team of a challenge room

    // --- The frame: Cardmoreinfolayer.cpp
    void cardLayerCsb();  // creates all parts again
    void addOrnaments(Node* root);
    void addMoney(Node* root);
    void addFace(Node* root);
    void setCardInfo();
    void showGoldenFace();
    void touchEnded(Vec2 place);
    void exitCb(Ref*);
    void Updatacallback(Ref*);  // the card has been levelled up, or copies have been released
    void refused(Ref*);
    void removeMe(Ref*);
    Spine* playEffect(const std::string& name, Vec2 place);
    void removeAllEffect();

    // --- The tabs: CardTabs.cpp
    void addTabs(Node* root);
    void pressTab(int tab);
    void chooseNowLayer(int tab);
    void markTab();
    void openPanel(Node* newPanel, const char* place);  // replaces the open panel
    void goOnWithGuide();

    // --- The first tab: CardDetails.cpp
    Node* detailCard();
    void detailBntCallBack(int skill);  // shows the description of this skill
    bool isBorrowed() const;
    bool isSkillLocked(int skill) const;
    void showDescription(const SkillData& skill, const std::string& style, bool isLocked);
    void changeCardCallBack(Ref*);

    // --- The second tab: CardLevelUp.cpp
    Node* levelUpCard();
    void setLevelUp();  // updates the tab
    void showLevel(bool hasRisen);
    void showLevelCost();
    void showHighestLevel();
    void showLevelValues(bool hasRisen);
    void judgeLevelUp();                    // the player has tapped the button
    void cardlevelupCallBack(Ref*);         // levels up the card
    void levelUpEffect();                   // lights above the card
    void levelUpEffectOfAdd(int rowIndex);  // the lights around a value that has increased
    bool isMaxLevel() const;

    // --- The third tab: CardDecompose.cpp
    Node* decomposeCard();
    int spareCopies(const CardSprite* own) const;
    std::array<int, releaseCount> getAddNum() const;
    std::string questionBefore(Release chosen) const;
    void showSouls();
    void judgeDecompose(Release chosen);
    void DecomposeCardCallBack(Ref*);  // releases the copies
    void setDecomPose();               // runs when the copies have been released
    void setDecomPoseIsNumZero();
    void decomPoseEffect();

    // --- The button at the bottom: CardSummon.cpp
    void addBottom(Node* root);
    void cancallOk(Ref*);  // asks whether to summon the card
    void confirmSummon(Ref*);
    void callCardBack(Ref*);         // the card has been summoned
    void exchange(Ref*);             // buys the card for tokens
    void UpOrDownArmflagteam(Ref*);  // adds the card to a team, or removes it
    // Returns the card's price from a list of prices by quality, or nothing if the list has none.
    static std::optional<int> priceOf(const CardSprite* card, const std::vector<int>& byQuality);

    // The buttons that level up the card or release copies only work while `trade` is `Ready`. After a tap,
    // they pause until the reply has arrived and the player has had time to read the new values. Otherwise,
    // players who tap quickly would pay prices that they have not read.
    enum class Trade { Ready, LevelUpSent, ReleaseSent, ShowingResult };
    void showResultFor(float seconds);  // ends the pause after this time
    void endPause();
    void showTrade();
    static constexpr float readingSeconds = 0.5f;
    Trade trade = Trade::Ready;

    Callback callback;
    int cardNumber = 0, mode = 0;
    struct FirstForm {
        int cardNumber, mode, level;
    };
    std::optional<FirstForm> firstForm;  // set while the pop-up shows the card's other form
    bool canOpenPicture = true;
    RefPtr<CardSprite> card;  // null if there is no card with this number
    RefPtr<CardSprite> lent;  // null unless a challenge room lends the card

    static constexpr int none = -1;
    int tab = none, shownSkill = none;
    WeakPtr<Node> face;     // the card's picture with its values
    WeakPtr<Node> tabArea;  // clips the panel
    WeakPtr<Node> panel;    // of the open tab
    WeakPtr<Node> summonBox;
    struct TabWidgets {
        WeakPtr<Node> button, mark;
    };
    TabWidgets tabWidgets[tabCount];
    std::vector<WeakPtr<Spine>> effects;

    Release chosenRelease = OneCopy;  // for `DecomposeCardCallBack`
};
