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
    void initHeroCsb();
    void initPveCsb();
    void initPvpRealTimeCsb();
    void initPvpNonRealTimeCsb();
    void createTopUI();
    void createDownUI();
    Node* createLeftUI();

    // --- ArmyFlagSlots.cpp: the slots, and the finger that moves cards between them
    void initarmflag();
    void getPvpArenaArm();
    void DownArmflag(Ref* sender);  // removes a card from the team
    void UpArmflag(Ref* sender);    // adds a card to the team
    void afterDesCallBack(Ref* card);

    // --- ArmyFlagStart.cpp
    void httpButtonClickCallback(Ref* button);
    void arenaBtncallback(Ref* button);
    void StartGameBtnCB();
    void StartGame(Ref*);
    void giveUpBack(Ref*);
    void arenaPvpBack(Ref*);
    void rankShow(Ref*);

    // --- ArmyFlagSaving.cpp
    void chooseTeamcallback(Ref* tab);
    void sendNewArmflagcallback(Ref*);

private:
    // The action that continues when the server has replied. Some buttons use the same numbers as tags.
    enum Pending {
        Nothing = -1,
        Leave = 0,
        Start = 1,
        Switch = 2,  // to another team or flag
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
    void waitForOpponent(bool ladder);
    void startOrWarn();
    void darkenStart(float seconds);
    void startAnyway(Ref*);
    void giveUp(Ref*);
    const char* arenaKind() const;
    bool isArenaRunOver() const;

    void addStanding(Node* panel);
    void addTabs(Node* root);
    void addHelp(Node* button, const char* seenKey);
    void openRules(int page);
    void chooseFlag(const std::string& cityId);
    void carryChosenFlag();

    int mode = 0;
    int pending = Nothing;
    bool isRequesting = false;
    int staminaCost = 0;
    int teamIndex = 0, requestedTab = 0;
    std::string flagId, chosenFlag;  // the chosen flag replaces the other one after it has been saved
    Slots slots;
    Team lastSaved;
    bool isSpecialTeam = false;  // a challenge room prescribes some or all of the cards
    // Arena cards that the tables do not contain. They cannot be shown, but still have to be sent.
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
    WeakPtr<Node> rankHolder, rankButton, fightButton, claimButton, giveUpButton;
    bool hasGivenUp = false;
    bool isFirstGuidedStart = true;

    // --- The current touch
    size_t pickedSlot = 0;  // stays set after the touch, for the pop-ups that it has opened
    bool isTracking = false, isDragging = false;
    Vec2 touchStart;
    WeakPtr<CardSprite> pickedCard;  // null if the slot is empty
};
