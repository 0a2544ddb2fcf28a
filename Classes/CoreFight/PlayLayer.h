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
namespace board {
struct Match;
}

// The battle: a board of 8 x 8 gems between two armies of up to four cards.
//
// A swap only moves two gems. Everything that follows happens in ticks, at least five per second
// (`updateLogic`). Once all gems have stopped moving, the next ticks
//
// 1. clear the matches (`checkAndRemoveChain`). The cleared gems give the cards energy or let them attack
//    (`createFightData`);
// 2. let the gems above fall and add new ones (`fillVacancies`);
// 3. repeat this until there are no more matches. Then the board has settled, and the battle moves on to the
//    next of the eight stages of a round (`GameStageManager`).
//
// Skills, challenge rooms, tutorials and duels send messages to the battle (`initObserver`). The battle
// ignores them as soon as the result is shown. Functions with a `Ref*` handle such a message. If the battle
// calls them itself, it often leaves this argument out.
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

    // --- PlayLayerMatch.cpp: finds and clears matches
    void removeSushi();

    // --- PlayLayerTick.cpp: the tick, and hints for the player
    void IsOpenUpdateLogic(bool open);  // starts or stops the ticks
    void updateLogic(float);
    std::string whatHoldsItUp() const;  // all flags that can stop the battle

    // --- PlayLayerTable.cpp: the first board, new gems and shuffles
    void createTable(int* colours);

    // --- PlayLayerTouch.cpp: swaps
    bool onTouchBegan(Touch* touch, Event* event);
    void swapSushi(bool isRemoteMove = false);

    // --- PlayLayerStage.cpp: the stages of a round
    void GameStageManager(float);
    void changeGameStage(Ref* stage);

    // --- PlayLayerTurn.cpp: the start of a turn, the permission to act, and extra turns
    void MyTurnAtcion();
    void EnemyTurnAtcion();
    void DisplayTurn(Ref* = nullptr);
    bool maySwap() const;                  // the player can swap gems now
    bool mayCast(CardSprite* card) const;  // the player can cast this card's skill now

    // --- PlayLayerTrigger.cpp: events and moments that trigger skills
    void Post_TriggerTurnStage(CardSprite* card, int stage);

    // --- PlayLayerEnd.cpp: the end of the battle
    void getCurrentFgihtStage();  // ends the battle if one side has no cards left
    void decideFight(bool won);   // ends the battle, even if both sides still have cards
    void QuitGame(Ref*);

    // --- PlayLayerPvp.cpp: the commands of the opponent's device in a duel
    void SynPVPData(Ref* = nullptr);

    // --- PlayLayerSetup.cpp: the start of the battle, and leaving it
    bool init() override;

    // --- PlayLayerArmies.cpp: the two sides and their bonuses
    void createArmy();

    // --- PlayLayerCasting.cpp: casts
    void SelectTargetCard(CardSprite* card);
    void skillstart(Ref*, CardSprite* card);
    void OpenTargeCP_Skill(CardSprite* card);
    void SkillAtionStateTwo(Ref*);

    // --- PlayLayerCardPanel.cpp: the panel that describes a card
    void createSkillLayer(CardSprite* card);

    // --- PlayLayerSkillStage.cpp: the presentation of skills, and new cards
    static constexpr float dimFadeSeconds = 0.35f;  // the dark layer of a cast fades out in this time
    void openbackground(Ref*);
    void DarkColorRemove(Ref*);

    // --- PlayLayerGuide.cpp: scripted battles
    void AcceptGuider(FunctionGuide* guider) override;
    void FirstInitNewBie();
    void StartGameGuider(int lessonIndex);
    void initPlayGuide(int lessonIndex);
    void initAllSushiVec();
    Vec2 GetBallPostion(int row, int col);
    void guideOneCardSelf();
    void guideOneCardEnemy();
    void guideOneLastInit();
    void guideTwoLastStart();
    void guideThreeLastStart();
    void waitForThreeNext();
    void guideThreeSummon();
    void changeMapByIndex(int slot, int missing);  // charges a card, except for `missing` points of energy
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
    bool isAnimating = true;      // gems may be moving; reset by the tick when they have stopped
    bool isBoardSettled = false;  // the last tick found neither a marked gem nor an empty cell
    bool isActionOver = false;    // the side has acted; set by `changeRightStart`, reset by `rechangeRight`
    bool isBackToLogin = false;
    // In a duel: how many differences between a card and the other device's report were corrected, and how
    // many remained.
    int corrections = 0, contradictions = 0;
    // Three locks can stop the player. `m_isTouchEnable` is false while gems are moving or a delayed step is
    // pending. Swaps and casts set the other two: `isInputLocked` (no swaps or casts) until the skill ends or
    // the player's next turn starts, and `ISLockSkill` (no casts) until the turn ends or continues as an
    // extra turn.
    static bool m_isTouchEnable;
    bool isInputLocked = false;
    static bool ISLockSkill;
    RefPtr<Army> ownArmy;  // belongs to `ownMaster`, or is lent by a scripted battle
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
    Vec2 getDataIndex(int cell);  // (row, column)

    // --- PlayLayerTick.cpp
    void settleBoard();
    void continueRound(float seconds);
    void goOn();
    void update(float seconds) override;
    bool hasMovingGems() const;
    bool hasHeldGems() const;
    void tipLogic(float seconds);
    void chooseHint();
    void tipStopLogic();

    // --- PlayLayerStage.cpp
    void stepOwnStart(bool isFirstStep);
    void stepOwnBegin();
    void stepOwnAction(float seconds);
    void stepOwnEnd();
    void stepEnemyStart(bool isFirstStep);
    void stepEnemyBegin(bool isFirstStep);
    void stepEnemyAction();
    void stepEnemyEnd();
    void grantOwnTurn();  // an extra turn
    void grantEnemyTurn();
    void actionPVPCheck();

    // --- PlayLayerTurn.cpp
    enum class Side { None, Own, Enemy };
    void announceTurn(Side side);
    void countRound();
    void CardFloatingState(bool ownSide);
    void cardFloatShow(Ref* card);
    void cardRemoveFloatShow(Ref* card);
    bool hasDyingCard() const;
    bool mayAct() const;  // the current side can make its move: nothing moves or is being shown
    void changeRightStart(Ref* = nullptr);
    void earnExtraTurn();
    bool isTurnSpent() const;
    void displayEeaihuihe();
    void displayEeaihuiheEffect(Ref* = nullptr);
    void rechangeRight();
    void endTurn();
    void actionCheck(Ref*) {}  // its message is no longer sent

    // --- PlayLayerTouch.cpp
    void setTouchListener();
    bool isTouchAllowed() const;
    bool isOwnTurnStarting() const;
    void showGlow(SushiSprite* gem);
    void onTouchMoved(Touch* touch, Event* event);
    void onTouchEnded(Touch* touch, Event* event);
    void onTouchCancelled(Touch* touch, Event* event);
    bool aimAlong(Vec2 from, Vec2 way);
    bool aimAt(Vec2 point);
    void rememberSwap();
    void makeEarlySwap();
    void exchange(SushiSprite* a, SushiSprite* b);  // swaps their cells
    bool makesMatch(SushiSprite* gem);
    void showSwap(SushiSprite* picked, SushiSprite* target, bool isAction);
    void acceptSwap(bool isRemoteMove);
    void markEnemySwap(SushiSprite* picked, SushiSprite* target);
    void waitActionCallback(Ref*);
    void updateCanTouch(float);

    // --- PlayLayerCasting.cpp
    static void startCast(CardSprite* caster, const Callback& next, CardSprite* target = nullptr);
    void createSkill(CardSprite* card);
    void SkillAtionState(Ref* caster);
    void TargetCardAtction(Ref* card);
    void updateCastButton();
    void skillback(Ref* = nullptr);
    void SkillAtionStateEnemy(Ref*);
    void EnemyFightSkill(Ref*);

    // --- PlayLayerAI.cpp: the moves of the computer
    void AILogic(Ref* = nullptr);
    void makePendingMove();
    void aicallback(Ref* = nullptr);

    // --- PlayLayerMatch.cpp
    void getColChain(SushiSprite* gem, std::list<SushiSprite*>& out);
    void getRowChain(SushiSprite* gem, std::list<SushiSprite*>& out);
    bool hasMatch() const;
    void checkAndRemoveChain();
    void markMatch(const board::Match& match);
    void markRemove(SushiSprite* gem);
    void clearMarkedGems();
    void clearGems(const std::vector<SushiSprite*>& gems);
    void explodeSushi(SushiSprite* gem);
    void actionEndCallback(Node* node);
    void BallEliminationEffects(SushiSprite* gem);
    void explodeSpecialH(Vec2 place);
    void explodeSpecialV(Vec2 place);
    void removeSSSoundControl(bool attackCleared);

    // --- PlayLayerBoom.cpp
    void boomEffect(SushiSprite* gem);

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
    void updateTableCell();

    // --- PlayLayerTable.cpp
    void OpenPlaylayerUpdata(Ref*);
    void rebuildcallback(Ref* = nullptr);
    void waitForGems();
    void fillVacancies();
    void closeGaps(int col);
    int HasNULLBallNum(int col);
    void createAndDropSushi(int row, int col, int colour);
    bool checkTableISOverLink();  // shuffles a board without a possible move; true if it did
    void WashingUpAllSushiSprite(Ref* = nullptr);
    void mixBoard();
    void exchangeCells(int* colours, int a, int b);
    void refeshTable(int* colours);
    bool PlayswapRan(int* colours, int index);
    void SushiSpriteMoveAction();

    // --- PlayLayerPatterns.cpp: quick checks of the board, which the battle itself does not need
    bool IntervalJudgement();
    bool LineJudgement();
    void SearchPath(int row, int col, int colour);
    bool CheckPath(int row, int col, int direction, int colour);
    PointVec neighbourOf(int row, int col, int direction) const;
    int SumOfSquare(PointVec a, PointVec b, PointVec c);

    // --- PlayLayerTrigger.cpp
    std::array<Army*, 2> armiesInOrder() const;
    void setTriggerStage(int event);
    void setTargetArmyTriggerStage(Army* army, int event);
    void armyTrigger(Ref* card);
    void armyTriggerLogic(CardSprite* card);
    void createTriggerStage();
    void updateTurnStage(Ref* text);
    int momentOfTurn(Side side) const;
    int momentForEnemies(int moment) const;

    // --- PlayLayerStatuses.cpp: the effects of statuses in each turn
    void turnOver();
    void updateBuffer(Ref*);

    // --- PlayLayerDeath.cpp: cards that die or retreat, and the second wave of enemies
    void CardDeadAtcion(Ref* card);
    void drawTokenForKill();
    bool leaveArmy(Army* army, CardSprite* card);  // false if the card is not in this army
    void enenyQuitFight(Ref* card);
    void removeDeadCard(Ref* card);
    void continueOrEnd();
    void resetKillerforCard(Army* army, CardSprite* card);
    void createNewEnenyArmy();
    void placeCard(CardSprite* card);  // puts it on the field, at its place, and lets players tap it

    // --- PlayLayerClock.cpp: the clock of a duel
    void timeOpenLogic();
    void resetTime(Ref* = nullptr);
    void DisplayMytime(Ref*);
    void DisplayEnerytime(Ref*);
    void switchClock(Node* node, Text* text, Spine* spine);
    void hideClocks();
    void updateTimer(float);
    void showClock();
    void actForPlayer();

    // --- PlayLayerPvp.cpp
    void heartbeat(float);
    bool isOpponentsDeviceActing() const;  // in a duel against another player, in their turn
    void MoveCell(Ref*);
    bool beginsOpponentsAction();
    bool beginsOpponentsCast(CardSprite* caster);
    bool waitForSurges();
    bool areSurgesReported() const;
    bool holdMarkedGems();
    void PvpChangeTurn(Ref*);
    void claimVictoryIfOutOfTurn();
    void PVPWashingUpAllSushiSprite(Ref*);
    void followReport(Army* army, std::vector<std::unique_ptr<CardSendData>>& sent);

    // --- PlayLayerEnd.cpp
    enum class Outcome { Undecided, Won, Lost };
    Outcome outcome() const;  // by the cards that are left; a room can have another wave after `Won`
    void reportResult(bool won);
    void endDuel(bool won, const char* reason);
    void endAfterLastRound();
    void EndGame(Ref*);
    void winLayerShow(Ref* = nullptr);
    void loseLayerShow(Ref* = nullptr);
    void endBattle();
    bool delaysRewards() const override;
    void quitDuel();
    bool isDefeated(Army* army) const;
    void reportRefused(Ref*);
    void refusalRead(Ref*);
    void hasBreakNet(Ref*);
    void hasBreakNetCb(Ref*);
    void pvpNonRealEnd(Ref*);

    // --- PlayLayerWords.cpp: short announcements over the board
    void DisplayCommbo(std::vector<Vec2> places);
    void announce(const char* lettering, const char* sound, Vec2 place);
    void flyOff(const char* lettering, Vec2 place);
    Vec2 keptOnBoard(Vec2 place, Node* picture) const;
    Vec2 claimPlace(Vec2 place, Node* picture);
    void endWords();
    void NodeRotateToLayer(Node* node, Node* container);
    void NodeRotateToLayerOne(Node* node);
    ActionInterval* createFlyEffect(Vec2 from, Vec2 to, float seconds);  // by way of a random point
    void ScreenVibrationEffectcy(Ref* amplitude);                        // a pointer to a `Vec2`

    // --- PlayLayerBanner.cpp: large announcements
    void uploadBanners();
    void StartFightAction();
    void PvpFlipCoinAction();
    void tellWhoBegins(bool isFirst);
    void showTurnBanner(bool own);  // replaces the last one
    void timerEffect();
    void DisplayHurtNum(CardSprite* card);
    void endHurtNum(CardSprite* card);

    // --- PlayLayerSetup.cpp
    void onExit() override;
    void initCards();
    void initState();
    void initMusic();
    void initSkill();
    void onEnterTransitionDidFinish() override;
    void initBG();
    void initButton();
    void createEmptyBoard();
    void prepareArmies();
    void bringInOwnCards();
    void bringInEnemies();
    void bringIn(const Army* army, int moment, Callback afterEachCard);  // `moment` is a `TurnMoment`
    void freeCards();
    void freeBoard();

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
    Army* chooseOwnArmy();
    void enterField(Army* army, bool withCityBonus);
    void createArmyBBD();
    void createFlogBBD();
    void updateArmyBBD();

    // --- PlayLayerObservers.cpp
    void initObserver();
    bool isRoomTalking() const;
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

    // --- PlayLayerPick.cpp
    void showPick();
    void hidePick();
    void addPickRequest(const std::string& request);
    void addGemRings();
    void addCardRings();

    // --- PlayLayerCardPanel.cpp
    static bool ISHaveTargetBuff(int value, const std::vector<int>& list);
    void addBackButton(Node* panel);
    void addCastButton(Node* panel, CardSprite* card);
    void addCardInfo(CardSprite* card);
    enum InfoPage : size_t { CardPage, DetailsPage };
    Node* loadPage(InfoPage page, const char* layout, const char* panel);
    void createCardCostSP(CardSprite* card, ImageView* stone);
    void followCard();
    void lightCastButton(Node* panel);
    void addSkillTabs(Node* page, CardSprite* card);
    void detailBntCallBack(Ref* button, CardSprite* card);
    void showSkill(CardSprite* card, int tab);
    void changeCardCallBack(Ref*);

    // --- PlayLayerSkillStage.cpp
    void fadeDimLayer(Ref*);
    void closebackground(Ref*);
    void endRisingValues();
    void layCardsDown();
    void updateZorder(Ref* card);
    void CreateCardByNotifation(Ref*);
    void summon(const std::string& id, int level, int slot);
    void shineOn(CardSprite* card, std::initializer_list<const char*> lights);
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
    std::array<int, 8> columnDropCount{};  // the number of new gems that fall into each column
    std::array<int, 64> boardColours{};
    std::vector<Vec2> colourPositions;
    std::unique_ptr<CopySushi> copySushi;
    std::optional<int> pickFinger;  // the touch that drags a gem; other fingers are ignored
    // A swap that the player has swiped before the action stage, with the cells of both gems at that time.
    struct EarlySwap {
        WeakPtr<SushiSprite> picked, target;
        int pickedCell = 0, targetCell = 0;
    };
    std::optional<EarlySwap> earlySwap;
    float tipTimer = 0;
    std::optional<SelectWay> tipWay;  // the swap that the hint shows
    bool isPathFound = false;         // this and the next four belong to `SearchPath`
    std::array<int, 64> pathVisited{};
    std::vector<PointVec> pathPoints;
    std::array<int, 8> pathRowStep{1, 1, 1, 0, -1, -1, -1, 0};
    std::array<int, 8> pathColStep{1, 0, -1, -1, -1, 0, 1, 1};
    WeakPtr<Spine> touchSpine, swapCircleSource, swapCircleTarget;

    // --- The course of the battle
    void enterStage(int stage);      // its first step runs with the next tick
    bool stageEntryPending = true;   // the current stage's first step has not run yet
    bool isTicking = false;          // `updateLogic` is called
    bool isNeedFill = false;         // gems have been cleared, and the next tick replaces them
    bool isChainCheckOn = false;     // the tick looks for matches; off from a cast until `refreshUIAndRemove`
    std::optional<float> moveDueIn;  // the seconds until the computer makes the move that it was asked for

    // --- The current action and its effects
    bool isTurnPass = false;  // the action ends the turn; set by `changeRightStart`, reset by `earnExtraTurn`
    int comboCount = 0;       // matches in this turn
    Vec2 matchCentre;         // the centre of the last match
    std::optional<Vec2> effectAnchorPos;     // the place of the last cleared gems
    bool isFourthComboDue = false;           // report the fourth match when its gems are cleared
    bool isSureSurge = false;                // the next colour surges for certain, because five gems matched
    std::array<bool, 6> colourSurgeFired{};  // the colour has already surged in this turn
    std::vector<WeakPtr<Node>> words;        // visible announcements of surges, combos and extra turns

    // --- Duels against another player
    int ticksAwaitingSurges = 0;   // how long the board has been waiting for reports from the other device
    int correctionPointsLeft = 3;  // the points by which reports can still correct cards
    int energyToleranceLeft = 10;  // the energy that the opponent's casts can still lack

    // --- The sides
    RefPtr<Master> ownMaster;  // a copy of the player's side, so that the saved team stays as it is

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
    Side announcedSide = Side::None;  // the side whose turn was announced last

    WeakPtr<Node> myTimeNode, myTimeHolder, enemyTimeNode, enemyTimeHolder, curTimeNode;
    WeakPtr<Text> myTimeText, enemyTimeText, curTimeText;
    WeakPtr<Spine> myTimeSpine, enemyTimeSpine, curTimeSpine;
    int pvpClock = 30;

    WeakPtr<Node> pickRequest;  // the text that asks the player for a pick
    std::vector<WeakPtr<Node>> pickRings;
    std::array<int, 5> infoValues{};  // the values on the card panel
    WeakPtr<Spine> skillGlow;
    bool isShowChangeCard = false;           // the panel shows the form into which the card can transform
    std::array<WeakPtr<Node>, 2> infoPages;  // by `InfoPage`
    std::array<WeakPtr<Text>, 3> skillTextArray;           // caption, condition and description of a skill
    std::array<WeakPtr<ImageView>, 4> skillTabImageArray;  // only the light of the open tab is visible
    RefPtr<TouchListener> cardTouchListener;               // the template for each card

    WeakPtr<Menu> testMenu;
    WeakPtr<Node> skillEditorLayer;
    bool isLookOn = true, isSkillEditorOpen = false, editorError = false;
    int editorSlot = 1;
    std::unique_ptr<SkillEditor> editor;
};
