#pragma once

#include <optional>
#include <string>
#include <vector>

#include "Numbers.h"
#include "UI/FlagStrip.h"
#include "UI/TabMarks.h"
#include "UI/Team/TeamSlots.h"
#include "UI/UIBaseLayer.h"

class Lamp;

// The team screen before a battle. The player fills four slots with cards, chooses the flag that the team
// carries and starts the battle. `mode` is an `ArmyMode`; `CGameData::fightType` is the kind of battle.
//
// `slots` and `flagId` are the team as the player sees it. After every change, `storeTeam` copies them to the
// `Army` that fights next. Replies can replace this army at any time, so always get it from `shownArmy`.
//
// Most actions first save the team on the server, and continue when the reply arrives (see `Request`). If the
// player leaves in another way, `saveWithoutWaiting` saves the team.
//
// Some challenge rooms lend the player a team. Its cards are in `CGameData::specialMaster`.
class armyflaglayer : public UIBaseLayer {
public:
    static armyflaglayer* create(int mode);
    using Layer::init;
    bool init(int mode);
    void onEnterTransitionDidFinish() override;
    void onExit() override;
    void AcceptGuider(FunctionGuide* guider) override;
    void UpdeStaminaText(Ref*) override;

    // --- ArmyFlagPanels.cpp
    void initHeroCsb();         // adds the empty slots
    void initPveCsb();          // the panels for conquest, challenge rooms and city war
    void initPvpRealTimeCsb();  // the panels for the ladder
    void createTopUI();
    void createDownUI();
    Node* createLeftUI();  // returns the panel, which the caller then slides in

    // --- ArmyFlagSlots.cpp: the cards in the slots
    void initarmflag();
    void afterDesCallBack(Ref* card);  // the player has upgraded this card, or released copies

    // --- ArmyFlagTouch.cpp: the finger that moves cards, and the pop-ups that it opens
    void DownArmflag(Ref* sender);  // removes a card from the team
    void UpArmflag(Ref* sender);    // adds a card to the team

    // --- ArmyFlagStart.cpp: the buttons outside the arena
    void httpButtonClickCallback(Ref* button);
    void StartGameBtnCB();  // asks the server for a battle
    void StartGame(Ref*);   // the server has prepared the battle
    void rankShow(Ref*);

    // --- ArmyFlagArena.cpp
    void initPvpNonRealTimeCsb();  // the panels for the arena
    void getPvpArenaArm();         // creates the team that the player has drafted in the arena
    void arenaBtncallback(Ref* button);
    void giveUpBack(Ref*);    // the server has ended the arena run
    void arenaPvpBack(Ref*);  // the server has stored the team for a duel in the arena

    // --- ArmyFlagSaving.cpp
    void chooseTeamcallback(Ref* tab);
    void sendNewArmflagcallback(Ref*);  // the server has saved the team

private:
    // Stored in the tags of the buttons.
    enum Action {
        Nothing = -1,
        Leave = 0,
        Start = 1,
        KeepEditing = 2,  // the player has chosen another team or flag and stays on this screen
        ShowRanking = 3,
        ArenaFight = 5,
        ArenaClaim = 6,
        ArenaBack = 7,
        ArenaGiveUp = 9
    };

    // An action that waits for the server's reply.
    struct Request {
        Action action = Nothing;
        std::optional<int> newTeam;  // `KeepEditing` switches to this team
        std::string newFlag;         // `KeepEditing` gives this flag to the team, unless it is empty
        bool blocksTaps = false;     // blocks the buttons and slots until a reply, error or timeout
    };

    // A team as the server stores it.
    struct SavedTeam {
        int number = -1;
        std::string flag;
        std::vector<std::string> ids;
        bool operator==(const SavedTeam&) const = default;
    };

    // --- The team
    void chooseFightType();
    void chooseTeam();
    void listenToMessages();
    void addPanels();
    Army* shownArmy() const;  // the army of the room, the arena or the player; may be null
    std::string* storedFlag() const;
    void readFlag();
    void storeFlag();
    void storeTeam();
    bool isSlotLocked(size_t slot) const;

    void showTeam();
    void putIntoSlot(CardSprite* card, size_t slot);
    void showCardValues();
    void updateValues(CardSprite* card);
    void removeCard(size_t slot);
    void removeCardsWithoutCopy();

    // --- The finger
    bool touchBegan(Vec2 finger);
    void touchMoved(Vec2 finger);
    void touchEnded(Vec2 finger);
    void dropCard(Vec2 finger);
    void putBack();
    int detailsMode(size_t slot) const;
    void openCard(CardSprite* card, size_t slot);
    void openPicker(size_t slot);

    // --- Requests
    bool ignoresTaps() const;
    void beginRequest(Action action);
    void endRequest();
    void refused(Ref*);
    SavedTeam teamToSave() const;
    const SavedTeam& rememberAsSent();
    void save();
    void sendTeam();
    void saveWithoutWaiting();
    void appSleeps(Ref*);
    void switchTeam(int newTeam);
    void showSavedChange();
    void leaveAfterSaving();
    void startAfterSaving();
    void chooseFlag(const std::string& cityId);
    void carryFlag(const std::string& cityId);
    void markFlag();

    // --- Starting a battle, and leaving
    void startOrWarn();
    bool couldAddCard() const;
    void tellTooLittleStamina();
    void startAnyway(Ref*);
    void requestBattle();
    void waitForOpponent();
    void leaveSaved(Ref*);

    // --- The arena
    bool isArenaRunOver() const;
    void showArenaButtons();
    void startArenaFight();
    void claimRewards();
    void askToGiveUp();
    void saveArena(Ref* = nullptr);
    void arenaSaved(Ref*);
    void giveUp(Ref*);

    // --- Panels
    Node* addFrame(const char* slotsMarker);
    Node* addFrameWithTabs();
    Node* addRightPanel(Node* backdrop, const char* marker, const char* layout);
    Node* addStartPanel(Node* backdrop, const char* marker, const char* layout);
    Widget* bindAction(Node* root, const char* name, Action action);
    Widget* addStartButton(Node* panel, const char* name, Action action);
    void dimStartButton(float seconds);
    void showStamina(float = 0);  // a timer calls this with the time since the last call
    void addTabs(Node* root);
    void addHelp(Node* bar, const char* name, const char* seenKey, int page);

    // A touch that has begun on a slot.
    struct SlotTouch {
        Vec2 start;
        size_t slot = 0;
        WeakPtr<CardSprite> card;  // null if the slot was empty
        bool isDrag = false;       // the finger has moved, so this is not a tap
    };

    int mode = 0;  // an `ArmyMode`

    // --- The team as the player sees it
    TeamSlots slots;
    std::string flagId;           // the city whose flag the team carries
    int teamIndex = 0;            // index in the list of the player's teams
    bool isTeamFromRoom = false;  // a challenge room prescribes some or all of the cards
    SavedTeam lastSent;           // the team as it was last sent to the server

    // --- What the player is doing
    Request request;
    std::optional<SlotTouch> slotTouch;
    size_t openedSlot = 0;        // the slot whose pop-up was opened last
    bool hasGivenUp = false;      // the player has given up the arena run on this screen
    bool hasGuidedStart = false;  // the player has started a battle as part of the guide

    // --- Panels
    int staminaCost = 0;  // the price of a battle, shown on the start button
    TabMarks tabs{5};
    WeakPtr<Text> staminaText;
    WeakPtr<Lamp> lamp;
    WeakPtr<FlagStrip> flags;
    WeakPtr<Widget> startButton;  // null in the arena
    WeakPtr<Node> rankButton;     // hidden while the ranking is open
    WeakPtr<Node> arenaFightButton, arenaClaimButton, arenaGiveUpButton;
};
