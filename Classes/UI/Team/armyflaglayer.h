#pragma once

#include <array>
#include <optional>
#include <string>
#include <vector>

#include "Numbers.h"
#include "UI/FlagStrip.h"
#include "UI/TabMarks.h"
#include "UI/UIBaseLayer.h"

class Lamp;

// The team screen before a battle. The player fills four slots with cards, chooses the flag that the team
// carries and starts the battle. `mode` is an `ArmyMode`; `CGameData::fightType` is the kind of battle.
//
// The order of the cards is stored in three places: in `slots`, in the `arrayID` of each card, and in the
// list of the `Army`. `commitSlots` synchronises them after every change.
//
// Most actions first save the team on the server. When the reply has arrived, the screen continues with the
// action in `pending`. If the player leaves in another way, `saveWithoutWaiting` saves the team.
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
    void initHeroCsb();            // adds the empty slots
    void initPveCsb();             // the panels for conquest, challenge rooms and city war
    void initPvpRealTimeCsb();     // those for the ladder
    void initPvpNonRealTimeCsb();  // those for the arena
    void createTopUI();
    void createDownUI();
    void createLeftUI(Vec2 place);

    // --- ArmyFlagSlots.cpp: the slots, and the finger that moves cards between them
    void initarmflag();
    void getPvpArenaArm();             // creates the team that the player has drafted in the arena
    void DownArmflag(Ref* sender);     // removes a card from the team
    void UpArmflag(Ref* sender);       // adds a card to the team
    void afterDesCallBack(Ref* card);  // the player has upgraded this card, or released copies

    // --- ArmyFlagStart.cpp
    void httpButtonClickCallback(Ref* button);  // the buttons outside the arena
    void arenaBtncallback(Ref* button);
    void StartGameBtnCB();    // asks the server for a battle
    void StartGame(Ref*);     // the server has prepared the battle
    void giveUpBack(Ref*);    // the server has ended the arena run
    void arenaPvpBack(Ref*);  // the server has stored the team for a duel in the arena
    void rankShow(Ref*);

    // --- ArmyFlagSaving.cpp
    void chooseTeamcallback(Ref* tab);
    void sendNewArmflagcallback(Ref*);  // the server has saved the team

private:
    // What a button does; this is its tag. Actions that need a request continue when the server has replied.
    // Until then, they are in `pending`.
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
    static constexpr size_t slotCount = 4;
    using Slots = std::array<WeakPtr<CardSprite>, slotCount>;

    // A team as the server stores it.
    struct Team {
        int number = -1;
        std::string flag;
        std::vector<std::string> ids;
        bool operator==(const Team&) const = default;
    };

    // --- The team
    Army* team() const;  // the team that the room lends, the arena's, or the player's own; may be null
    bool isSlotLocked(size_t slot) const;
    std::vector<std::string> slotIds() const;

    void showTeam();
    void showHints();
    void place(CardSprite* card, size_t slot);
    void refreshForFlag(CardSprite* card);
    void commitSlots();
    void commitFlag();

    // --- The finger
    std::optional<size_t> slotAt(Vec2 place) const;
    bool touchBegan(Vec2 place);
    void touchMoved(Vec2 place);
    void touchEnded(Vec2 place);
    void dropCard(Vec2 place);
    void putBack();
    void removeCard(size_t slot);
    void openCard();
    void openPicker();

    // --- Requests
    void showStamina(float);
    Team ownTeam() const;
    void save();
    void saveWithoutWaiting();
    void appSleeps(Ref*);
    void beginRequest();  // blocks the screen until `endRequest`, or until the request times out
    void endRequest();
    void refused(Ref*);
    void switchTeam();
    void leaveSaved(Ref*);
    void returnToPreviousScreen();
    void saveArena(Ref*);
    void arenaSaved(Ref*);
    void waitForOpponent();
    void startOrWarn();
    bool couldAddCard() const;
    void tellTooLittleStamina();
    void dimStartButton(float seconds);
    void startAnyway(Ref*);
    void giveUp(Ref*);
    const char* arenaKind() const;
    bool isArenaRunOver() const;
    void showArenaButtons();

    Node* addFrame(const char* slotsPlace);
    Widget* bindAction(Node* root, const char* name, Action action);
    Widget* addStartButton(Node* panel, const char* name, Action action);
    int staminaForFight() const;
    void addStanding(Node* panel);
    void addTabs(Node* root);
    void addHelp(Node* button, const char* seenKey);
    void openRules(int page);
    void chooseFlag(const std::string& cityId);
    void carryChosenFlag();

    int mode = 0;
    int pending = Nothing;      // an `Action`
    bool isRequesting = false;  // the buttons and slots ignore taps
    int staminaCost = 0;
    int teamIndex = 0;       // the shown team
    int requestedTab = 0;    // the same, or the team that the server is switching to
    std::string flagId;      // the flag that the team carries
    std::string chosenFlag;  // replaces it as soon as the server has replied; empty if there is none
    Slots slots;
    Team lastSaved;
    bool isSpecialTeam = false;  // a challenge room prescribes some or all of the cards
    // Drafted cards that the tables do not contain. They cannot be shown, but still have to be sent.
    std::array<std::string, slotCount> unknownCards;
    std::array<WeakPtr<Node>, slotCount> frames;
    std::array<std::array<WeakPtr<Node>, 2>, slotCount> hints;  // a text and a plus sign in each empty slot
    std::array<Vec2, slotCount> places;
    WeakPtr<Node> slotPanel;
    WeakPtr<Text> staminaText;
    WeakPtr<Lamp> lamp;
    WeakPtr<FlagStrip> flags;
    TabMarks tabs{5};
    WeakPtr<Widget> startButton;
    WeakPtr<Node> rankButton;
    WeakPtr<Node> fightButton, claimButton, giveUpButton;  // of the arena
    bool hasGivenUp = false;
    bool isFirstGuidedStart = true;

    // --- The current touch
    size_t pickedSlot = 0;  // stays set after the touch, for the pop-ups that it has opened
    bool isTracking = false, isDragging = false;
    Vec2 touchStart;
    WeakPtr<CardSprite> pickedCard;  // null if the slot is empty
};
