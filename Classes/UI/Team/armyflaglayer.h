#pragma once

#include <array>
#include <string>
#include <vector>

#include "Numbers.h"
#include "UI/FlagStrip.h"
#include "UI/TabMarks.h"
#include "UI/UIBaseLayer.h"

class Lamp;

// The team before a fight: four slots in which cards are dragged, looked at and exchanged, the flag that they
// carry, and the button that starts. Its mode says whom the team is for (`ArmyMode`), the game state which
// fight follows.
//
// Three things hold the cards: the slots on the screen, the slot number in each card, and the list of the
// army. `commitSlots` brings all three together after every change.
//
// Nearly everything is first saved at the server. `pending` says what happens when it has answered. Whoever
// leaves in any other way has his team saved, too (`keepTeam`).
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

    // --- ArmyFlagSlots.cpp: cards in their slots, and the finger that moves them
    void initarmflag();
    void getPvpArenaArm();
    void DownArmflag(Ref* sender);  // a card leaves the team
    void UpArmflag(Ref* sender);    // one joins it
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
    enum Pending {
        Nothing = -1,
        Leave = 0,
        Start = 1,
        Adopt = 2,  // another team, another flag
        ArenaFight = 5,
        ArenaClaim = 6,
        ArenaBack = 7,
        ArenaGiveUp = 9
    };
    static constexpr size_t slotCount = 4;
    using Slots = std::array<WeakPtr<CardSprite>, slotCount>;

    // What the server keeps.
    struct Team {
        int number = -1;
        std::string flag;
        std::vector<std::string> ids;
        bool operator==(const Team&) const = default;
    };

    // --- Whose team it is
    Army* team() const;  // of the room or the arena, else the player's
    bool isSlotLocked(size_t slot) const;
    std::vector<std::string> slotIds() const;

    void showTeam();
    void showHints();
    void place(CardSprite* card, size_t slot);
    void refreshForFlag(CardSprite* card);
    void commitSlots();
    void commitFlag();

    // --- The finger
    int slotAt(Vec2 place) const;  // -1: none
    bool touchBegan(Vec2 place);
    void touchMoved(Vec2 place);
    void touchEnded(Vec2 place);
    void dropCard(Vec2 place);
    void putBack();
    void removeCard(size_t slot);
    void openCard();
    void openPicker();

    // --- Asking the server
    void showStamina(float);
    Team ownTeam() const;
    void save();
    void keepTeam();
    void sleeps(Ref*);
    void ask();       // until the answer nothing else is asked
    void answered();  // the answer is here, or will not come
    void refused(Ref*);
    void switchTeam();
    void leaveSaved(Ref*);
    void toFightsScreen();
    void saveArena(Ref*);
    void arenaSaved(Ref*);
    void waitForOpponent(bool ladder);
    void startOrWarn();
    void unlightStart(float seconds);
    void startAnyway(Ref*);
    void giveUp(Ref*);
    const char* arenaKind() const;
    bool isArenaRunOver() const;

    void addStanding(Node* panel);
    void addTabs(Node* root);
    void addHelp(Node* button, const char* seenKey);
    void openRules(int page);
    void showFlag(const std::string& cityId);  // the player wants it
    void adoptFlag();

    int mode = 0;
    int pending = Nothing;
    bool isAsking = false;
    int staminaCost = 0;
    int teamIndex = 0, requestedTab = 0;
    std::string flagId, wantedFlag;
    Slots slots;
    Team sent;                                        // last
    bool isSpecialTeam = false;                       // the challenge room prescribes it
    std::array<std::string, slotCount> unknownCards;  // of the arena: sent, though nobody can show them
    std::array<WeakPtr<Node>, slotCount> frames;
    std::array<std::array<WeakPtr<Node>, 2>, slotCount> hints;  // words and a plus, where a card can be added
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

    // --- The touch under way
    int pickedSlot = -1;  // also afterwards: what was opened for it calls back
    bool isTracking = false, isDragging = false;
    Vec2 touchStart;
    WeakPtr<CardSprite> pickedCard;  // null: an empty slot
};
