#pragma once

#include <array>
#include <functional>
#include <list>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "CoreFight/AI.h"
#include "CoreFight/BattleRecords.h"
#include "Forward.h"
#include "UI/UIBaseLayer.h"

struct CardSendData;
struct SkillEditor;

// The battle: a board of 8 x 8 gems between two armies of up to four cards.
//
// A swap only moves two gems. Everything that follows happens in ticks, at least five per second
// (`updateLogic`). Once all gems have stopped moving, a tick
//
// 1. clears the runs (`checkAndRemoveChain`). The cleared gems give the cards energy or let them attack
//    (`createFightData`);
// 2. lets the gems above fall and adds new ones (`fillVacancies`);
// 3. repeats this until there are no more runs. The board has settled then, and the battle moves on to the
// next of the
//    eight stages of a round (`GameStageManager`, `BattleStage`).
//
// Skills, challenge rooms, tutorials and duels send messages to the battle (`initObserver`). The battle
// ignores them as soon as the result is shown.
//
// The source is divided into several files. The comment above each group of functions names the file. The
// public part is for challenge rooms, tutorials, duels, computer players and tests.
class PlayLayer : public UIBaseLayer {
public:
    // --- PlayLayer.cpp
    static PlayLayer* create();
    PlayLayer();
    ~PlayLayer() override;
    Vec2 positionOfItem(int row, int col);
    static bool isDuel();  // against another player, or a computer in their place
    static void ArrayOrder(std::vector<CardSprite*>* cards,
                           const std::function<bool(CardSprite*, CardSprite*)>& outOfOrder);

    // --- PlayLayerMatch.cpp: finds and clears runs
    void removeSushi();

    // --- PlayLayerTick.cpp: the tick, falling and new gems
    void updateLogic(float);
    void createTable(int* colours);
    std::string whatHoldsItUp() const;  // all flags that can stop the battle

    // --- PlayLayerTouch.cpp: swaps
    bool onTouchBegan(Touch* touch, Event* event);
    void swapSushi(bool isRemoteMove);

    // --- PlayLayerStage.cpp: the stages of a round
    void GameStageManager(float);
    void changeGameStage(Ref* stage);
    void MyTurnAtcion();
    void EnemyTurnAtcion();
    void DisplayTurn(Ref*);
    bool maySwap() const;                  // the player can swap gems now
    bool mayCast(CardSprite* card) const;  // the player can cast this card's skill now
    void IsOpenUpdateLogic(bool open);     // starts or stops the ticks

    // --- PlayLayerTrigger.cpp: events for skills that wait for them, and the deaths of cards
    void Post_TriggerTurnStage(CardSprite* card, int stage);

    // --- PlayLayerEnd.cpp: the end of the battle
    void getCurrentFgihtStage();  // ends the battle if one side has no cards left
    void decideFight(bool won);   // ends the battle, even if both sides still have cards
    void QuitGame(Ref*);

    // --- PlayLayerPvp.cpp: the clock of a duel, and the commands of the opponent's device
    void SynPVPData(Ref*);

    // --- PlayLayerSetup.cpp: the start of the battle, and leaving it
    bool init() override;

    // --- PlayLayerArmies.cpp: the two sides and their bonuses
    void createArmy();

    // --- PlayLayerCasting.cpp: touching cards and casting skills
    void SelectTargetCard(CardSprite* card);
    void skillstart(Ref*, CardSprite* card);
    void OpenTargeCP_Skill(CardSprite* card);
    void SkillAtionStateTwo(Ref*);

    // --- PlayLayerCardPanel.cpp: the panel that describes a card
    void createSkillLayer(CardSprite* card);

    // --- PlayLayerSkillStage.cpp: the presentation of skills, and new cards
    static constexpr float dawnSeconds = 0.35f;  // the time in which the dark layer of a cast fades out
    void openbackground(Ref*);
    void DarkColorRemove(Ref*);

    // --- PlayLayerGuide.cpp: scripted battles
    void AcceptGuider(FunctionGuide* guider) override;
    void FirstInitNewBie();
    void StartGameGuider(int board);
    void initPlayGuide(int part);
    void initAllSushiVec();
    Vec2 GetBallPostion(int row, int col);
    void guideOneCardSelf();
    void guideOneCardEnemy();
    void guideOneLastInit();
    void guideTwoLastStart();
    void guideThreeLastStart();
    void waitForThreeNext();
    void guideThreeSummon();
    void changeMapByIndex(int slot, int missing);
    void changeMapEnemyIndex(int slot, int missing);
    void GuideOverGameNext();
    void overGuideMainLayer();
    void GuideOverGameReset();

    // --- State that other classes read or set
    SushiSprite** sushiMatrix = nullptr;  // the board, 64 cells, owned; empty cells are null
    Vec2 boardOffset;
    std::vector<BallColor> presetColours;         // the colours of certain new gems, set by scripts
    WeakPtr<SushiSprite> pickSushi, targetSushi;  // the two gems to swap
    int gameStage = 0;                            // a `BattleStage`; 0 before the first one
    bool isFightActive = true;                    // the battle is undecided
    bool isAnimating = true;                      // gems may be moving
    bool isBoardSettled = false;                  // the last tick found neither a run nor an empty cell
    bool isActionOver = false;                    // the player has made the move of this turn
    bool isInputLocked = false;                   // swaps are not allowed
    bool isBackToLogin = false;
    // In a duel: the cards whose values the reports of the other device have corrected or contradicted.
    int corrections = 0, contradictions = 0;
    static bool m_isTouchEnable;  // the board accepts touches
    static bool ISLockSkill;      // no casts until the current action has had its effect
    RefPtr<Army> ownArmy;         // belongs to `ownMaster`, or is lent by a scripted battle
    WeakPtr<Master> enemyMaster;
    WeakPtr<Button> settingButton, skillButton;
    WeakPtr<Layer> skillPanelLayer;
    WeakPtr<CardSprite> skillCard;  // the card that the open panel describes

private:
    static constexpr int wordsZ = 8;  // above the board, below the card panel and dialogues

    friend class OpenBattle;  // tests
    friend class BattleScreenTest;

    // --- PlayLayer.cpp
    SushiSprite* sushiOfPoint(Vec2* point);  // converts the point to the coordinates of the board
    void createSS(SushiSprite* gem);

    // --- PlayLayerMatch.cpp
    void getColChain(SushiSprite* gem, std::list<SushiSprite*>& out);  // the run along the row
    void getRowChain(SushiSprite* gem, std::list<SushiSprite*>& out);  // the run along the column
    void checkAndRemoveChain();
    bool hasRun() const;
    void markRemove(SushiSprite* gem);
    bool explodeSushi(SushiSprite* gem, FightMessage* tally);
    void BallEliminationEffects(SushiSprite* gem);
    void actionEndCallback(Node* node);
    void explodeSpecialH(Vec2 place);
    void explodeSpecialV(Vec2 place);
    void removeSSSoundControl(bool attackCleared);
    bool checkTableISOverLink();  // true if the board had no move and was shuffled

    // --- PlayLayerTick.cpp
    void fillVacancies();
    void createAndDropSushi(int row, int col, int colour);
    void tipStopLogic();
    void goOn();
    void settleBoard();
    bool hasMovingGems() const;
    bool hasHeldGems() const;
    int HasNULLBallNum(int col);
    void updateTableCell();
    void tipLogic(float seconds);

    // --- PlayLayerTouch.cpp
    bool isTouchAllowed() const;  // scripted battles allow only some touches
    void onTouchMoved(Touch* touch, Event* event);
    void onTouchEnded(Touch* touch, Event* event);
    void onTouchCancelled(Touch* touch, Event* event);
    bool reaches(Vec2 point);
    void exchange(SushiSprite* a, SushiSprite* b);  // swaps their cells
    void acceptSwap(bool isRemoteMove);
    bool makesRun(SushiSprite* gem);
    void markEnemySwap(SushiSprite* picked, SushiSprite* target);
    void waitActionCallback(Ref*);
    void updateCanTouch(float);

    // --- PlayLayerStage.cpp
    void createNewEnenyArmy();
    void stepOwnStart();
    void stepOwnBegin();
    void stepOwnAction(float seconds);
    void stepOwnEnd();
    void stepEnemyStart();
    void stepEnemyBegin();
    void stepEnemyAction();
    void stepEnemyEnd();
    void endTurn();
    void grantOwnTurn();  // an extra turn
    void grantEnemyTurn();
    void createTriggerStage();
    int momentOfTurn(bool ofOwnCards) const;
    int heardByEnemies(int moment) const;
    void countRound();
    void changeRightStart(Ref*);
    void rechangeRight();
    bool hasFallen() const;  // a card has died, and its death has not been shown yet
    bool mayAct() const;     // the current side can make its move: nothing moves or is being shown
    void actionCheck(Ref*);
    void actionPVPCheck(bool);
    void displayEeaihuihe();
    void displayEeaihuiheEffect(Ref*);
    void placeCard(CardSprite* card);  // puts it on the field, at its place, and lets players tap it
    bool isOver(Army* army) const;     // no card with hit points is left

    // --- PlayLayerEnergy.cpp: cleared gems give energy
    void createFightData(FightMessage* tally, Node* anchor, bool reduced);
    void surge(FightMessage* tally, Vec2 place);
    bool ISMagicEnergy(Master* side, int colour);
    int getMagicEnergy(Master* side, int colour);
    void addMPData(Army* army, int* counts);
    void createEnergyBall(CardSprite* card, int colour);

    // --- PlayLayerCombat.cpp: cleared attack gems let a card attack; also redraws the cards
    void aotoChange(FightMessage* tally);
    CardSprite* getNormalhurtTargetCard(bool ownSide);
    void action_CardFight(CardSprite* attacker, CardSprite* target);
    void Sign_Hurt(Ref* card);
    void refreshUI(Ref*);
    void refreshUIAndRemove(Ref*);
    void refreshCardSpriteUI(Ref* card);  // null is fine
    void updateALLUI();

    // --- PlayLayerWords.cpp: short announcements over the board
    void DisplayCommbo(std::vector<Vec2> places);
    void announce(const char* lettering, const char* sound, Vec2 place);
    void flyOff(const char* lettering, Vec2 place);
    Vec2 keptOnBoard(Vec2 place, Node* words) const;
    Vec2 freePlace(Vec2 place, Node* picture);
    void endWords();
    void NodeRotateToLayer(Node* node, Node* container);
    void NodeRotateToLayerOne(Node* node);
    ActionInterval* createFlyEffect(Vec2 from, Vec2 to, float seconds);  // by way of a random point
    void ScreenVibrationEffectcy(Ref* timesAndStrength);

    // --- PlayLayerTrigger.cpp
    void CardDeadAtcion(Ref* card);
    void removeDeadCard(Ref* card);
    std::array<Army*, 2> armiesInOrder() const;
    void setTriggerStage(int event);
    void setTargetArmyTriggerStage(Army* army, int event);
    void armyTrigger(Ref* card);
    void armyTriggerLogic(CardSprite* card, bool);
    void updateTurnStage(Ref* text);
    bool leaveArmy(Army* army, CardSprite* card);  // false if the card is not in this army
    void resetKillerforCard(Army* army, CardSprite* card);
    void CardFloatingState(bool ownSide);
    void cardFloatShow(Ref* card);
    void cardRemoveFloatShow(Ref* card);

    // --- PlayLayerEnd.cpp
    void EndGame(Ref*);
    enum class Outcome { Undecided, Won, Lost };
    Outcome outcome() const;  // by the cards that are left; a room can have another wave after `Won`
    bool isShowingGain() const override;
    void reportResult(bool won);
    void endBattle();
    void winLayerShow(Ref*);
    void loseLayerShow(Ref*);
    void endDuel(bool won, const char* reason);
    void quitDuel();
    void reportRefused(Ref*);
    void refusalRead(Ref*);
    void enenyQuitFight(Ref* card);
    void hasBreakNet(Ref*);
    void hasBreakNetCb(Ref*);
    void pvpNonRealEnd(Ref*);

    // --- PlayLayerStatuses.cpp: the effects of statuses in each turn
    void turnOver();
    void updateBuffer(Ref*);

    // --- PlayLayerPvp.cpp
    void timeOpenLogic();
    void showClock();
    void finishTurnForPlayer();
    void switchClock(Node* node, Text* text, Spine* spine);
    void updateTimer(float);
    void heartbeat(float);
    bool awaitsSurges();
    bool holdMarkedGems();
    void resetTime(Ref*);
    void DisplayMytime(Ref*);
    void DisplayEnerytime(Ref*);
    bool isTurnSpent() const;
    bool beginsHisAction();
    bool beginsHisCast(CardSprite* caster);
    void MoveCell(Ref*);
    void PvpChangeTurn(Ref*);
    void PVPWashingUpAllSushiSprite(Ref*);
    void followReport(Army* army, std::vector<std::unique_ptr<CardSendData>>& sent);

    // --- PlayLayerTable.cpp
    void OpenPlaylayerUpdata(Ref*);
    void rebuildcallback(Ref*);
    void WashingUpAllSushiSprite(Ref*);
    void mixBoard();
    void exchangeCells(int a, int b);
    void refeshTable(int* colours);
    bool PlayswapRan(int* colours, int index);
    bool IntervalJudgement();
    bool LineJudgement();
    void SearchPath(int row, int col, int colour);
    bool CheckPath(int row, int col, int direction, int colour);
    int SumOfSquare(PointVec a, PointVec b, PointVec c);
    Vec2 getDataIndex(int cell);  // (row, column)
    void SushiSpriteMoveAction();

    // --- PlayLayerAI.cpp: the moves of the computer
    void AILogic(Ref*);  // asks the computer for a move
    void aicallback(Ref*);
    void makePendingMove();  // if the computer has a move and the board has settled

    // --- PlayLayerBoom.cpp
    void boomEffect(SushiSprite* gem);

    // --- PlayLayerBanner.cpp: large announcements
    void showTurnBanner(bool own);  // replaces the last one
    void bringBanners();
    void StartFightAction();
    void PvpFlipCoinAction();
    void tellWhoBegins(bool isFirst);
    void timerEffect();
    void DisplayHurtNum(CardSprite* card);

    // --- PlayLayerSetup.cpp
    void onExit() override;
    void initCards();
    void initState();
    void initMusic();
    void initSkill();
    void onEnterTransitionDidFinish() override;
    void initBG();
    void initButton();
    void prepareArmies();
    void bringIn(const Army* army, Callback done, int standing);
    void leaveSkills();

    // --- PlayLayerScreen.cpp
    void initLayer();
    void createPhysicsUI();
    void createTableLayer();
    void showScenery(Node* panel);
    void addSettings(Node* layout);
    void addClocks(Node* layout);
    void readSlots(Node* layout);  // the positions of the cards
    void addBoard();
    void initBgEffect(const std::string& cityId);
    void initSpriteSheet();

    // --- PlayLayerArmies.cpp
    void createArmyTrigger();
    void setCreateMaster();
    void createArmyBBD();
    void createFlogBBD();
    void updateArmyBBD();

    // --- PlayLayerObservers.cpp
    void initObserver();
    void SettingLayerShow(Ref*);
    void backToArmylayer(Ref*);
    void backToArmylayerBack(Ref*);

    // --- PlayLayerDevTools.cpp
    void createTestButton();
    void createSetSkillLayer();
    void checkcallback(Ref*);
    void fullmpcallback(Ref*);
    void openSkillTestcallback(Ref*);
    void testcallback(Ref*);
    void updateSkillLayer(Ref*);
    void changeSkillData(Ref*, int slot);
    void changeOpenSTFlog(Ref*);
    void createSKillForLayer(Ref*);
    void loadSKill(Ref*);

    // --- PlayLayerCasting.cpp
    void setTouchListener();
    void update(float seconds) override;
    void TargetCardAtction(Ref*);
    void SkillAtionState(Ref*);
    void createSkill(CardSprite* card);
    void skillback(Ref*);
    void SkillAtionStateEnemy(Ref*);
    void EnemyFightSkill(Ref*);

    // --- PlayLayerPick.cpp
    void showPick();

    // --- PlayLayerCardPanel.cpp
    static bool ISHaveTargetBuff(int value, const std::vector<int>& list);
    void addBackButton(Node* panel);
    void addCastButton(Node* panel, CardSprite* card);
    void lightCastButton(Node* panel);
    void addCardInfo(CardSprite* card);
    void followCard();
    void addSkillTabs(Node* panel, CardSprite* card);
    void detailBntCallBack(Ref* tab, CardSprite* card);
    void createCardCostSP(CardSprite* card, ImageView* parent);
    void changeCardCallBack(Ref*);

    // --- PlayLayerSkillStage.cpp
    void liftNight(Ref*);
    void closebackground(Ref*);
    void updateZorder(Ref* card);
    void CreateCardByNotifation(Ref*);
    void callIn(const std::string& id, int level, int slot);
    // Shows lights on a new card for a moment.
    void greetNewcomer(CardSprite* card, std::initializer_list<const char*> lights);
    void showChange(int kind, Ref* card);  // `kind` is an `EffectKind`
    void cardEffect_Enhance_attack(Ref* card);
    void cardEffect_Enhance_arror(Ref* card);
    void cardEffect_Enhance_hp(Ref* card);
    void cardEffect_Enhance_magic(Ref* card);
    void cardEffect_Enhance_power(Ref* card);
    void cardEffect_Weaken_attack(Ref* card);
    void cardEffect_Weaken_arror(Ref* card);
    void cardEffect_Weaken_hp(Ref* card);
    void cardEffect_Weaken_magic(Ref* card);

    // --- PlayLayerGuide.cpp
    void SetNewBieBallOne();
    void SetNewBieBallTwo();
    void SetNewBieBallThree();
    void SetNewBieBallFive();
    void SetNewBieBallSeven();
    void GetBallImgIndexPostion(int colour);
    void SetBallRemoveTag(int row, int col);
    void layOut(const std::array<const char*, 8>& rows);

    // --- The board
    std::vector<Vec2> sushiPositions;          // of all 64 cells
    std::map<std::string, int> freshTableMap;  // the last shuffle: from each new cell to the old one
    bool isFirstTable = true;                  // the first board has not been created yet
    int matrixWidth = 0, matrixHeight = 0;
    float matrixOriginX = 0, matrixOriginY = 0;  // the corner of cell 0 on `boardPanel`
    WeakPtr<ColorLayer> boardPanel;
    WeakPtr<Layer> boardNode;              // the parent of the gems
    std::array<int, 8> columnDropCount{};  // the number of empty cells in each column
    std::array<int, 64> boardColours{};
    std::vector<Vec2> colourPositions;
    std::unique_ptr<CopySushi> copySushi;
    int pickFinger = 0;  // the touch that drags a gem; other fingers are ignored
    float tipTimer = 0;
    std::optional<SelectWay> tipWay;  // the swap that the hint shows
    bool isPathFound = false;         // used by `SearchPath`, like the next ones
    std::array<int, 64> pathVisited{};
    std::vector<PointVec> pathPoints;
    std::array<int, 8> pathRowStep{1, 1, 1, 0, -1, -1, -1, 0};
    std::array<int, 8> pathColStep{1, 0, -1, -1, -1, 0, 1, 1};
    WeakPtr<Spine> touchSpine, swapCircleSource, swapCircleTarget;

    // --- The course of the battle
    bool stageEntryPending = true;   // the first step of the current stage has not run yet
    bool isTicking = false;          // `updateLogic` is called
    bool isNeedFill = false;         // there are empty cells
    bool isChainCheckOn = false;     // the tick looks for runs
    std::optional<float> moveDueIn;  // the seconds until the computer makes the move that it was asked for

    // --- The current move and its effects
    bool isTurnPass = false;  // the move ends the turn
    int comboCount = 0;
    Vec2 matchCentre;                        // the centre of the last run
    Vec2 effectAnchorPos{-1, -1};            // the place for announcing an extra turn
    bool isFourthComboDue = false;           // report the fourth run when its gems are cleared
    bool isSureSurge = false;                // the next surge is certain
    std::array<bool, 6> colourSurgeFired{};  // the colour has already surged in this turn
    std::vector<WeakPtr<Node>> words;        // visible announcements of surges, combos and extra turns
    bool tallyReduced = false;
    int ticksWithoutWord = 0;  // ticks since the other device of a duel should have reported a surge
    int pointsToMend = 3;      // how far reports of the other device can still correct cards in this duel
    int energyToLend = 10;     // how much energy the opponent's cards can still lack for a cast in this duel

    // --- The sides
    RefPtr<Master> ownMaster;  // a copy of the player's side, so that the saved team stays as it is
    int myCardCount = 0;

    // --- Layers and panels, from the back to the front
    WeakPtr<Layer> uiLayer, effectBottomLayer, cardLayer, effectLayer, effectNode;
    WeakPtr<ColorLayer> dimLayer;
    WeakPtr<Node> zhupanNode, myTurnNode;
    WeakPtr<Node> coinToss;  // in a duel, the first turn starts after the coin toss
    WeakPtr<ImageView> boardImage;
    WeakPtr<BitmapText> roundLabel;
    std::array<Vec2, 8> slotPositions;  // by `tagID`
    Vec2 myArmyCentre, enemyArmyCentre;
    WeakPtr<Spine> startFightSpine, turnBanner;
    enum class Side { None, Own, Enemy };
    Side announcedSide = Side::None;  // the side whose turn was announced last

    WeakPtr<Node> myTimeNode, myTimeHolder, enemyTimeNode, enemyTimeHolder, curTimeNode;
    WeakPtr<Text> myTimeText, enemyTimeText, curTimeText;
    WeakPtr<Spine> myTimeSpine, enemyTimeSpine, curTimeSpine;
    int pvpClock = 30;

    WeakPtr<Node> pickRequest;  // the text that asks the player for a pick
    std::vector<WeakPtr<Node>> pickRings;
    WeakPtr<CardSprite> infoCard;
    std::array<int, 5> infoValues{};  // the values on the card panel
    WeakPtr<Spine> skillGlow;
    bool isShowChangeCard = false;
    std::array<WeakPtr<Node>, 2> infoPages;
    std::array<WeakPtr<Text>, 3> skillTextArray;
    std::array<WeakPtr<ImageView>, 4> skillTabImageArray;
    RefPtr<TouchListener> cardTouchListener;  // the template for each card

    WeakPtr<Menu> testMenu;
    WeakPtr<Node> skillEditorLayer;
    bool isLookOn = true, isSkillEditorOpen = false, editorError = false;
    int editorSlot = 1;
    std::unique_ptr<SkillEditor> editor;
};
