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
// A swap only moves gems. What follows is the work of a tick, at least five times a second, that touches the
// board while nothing moves on it (`updateLogic`): it clears the runs (`checkAndRemoveChain`), gives what was
// cleared to the cards as energy and blows (`createFightData`), lets the gems above fall and new ones follow
// (`fillVacancies`), and looks again until no run is left. On such a settled board the round goes on
// (`GameStageManager`), through four stages for each side (`BattleStage`).
//
// Skills, scripts, guides and the duel talk to the battle by messages only, which it observes from its set-up
// until a result is shown.
//
// The class is one, its sources are many: each group of functions below names the file that holds it. First
// come the doors: what other parts of the game, scripts, guides and duels call, look at or set.
class PlayLayer : public UIBaseLayer {
public:
    // --- PlayLayer.cpp
    static PlayLayer* create();
    PlayLayer();
    ~PlayLayer() override;
    Vec2 positionOfItem(int row, int col);
    static bool isDuel();  // against a person, or a computer that plays one
    static void ArrayOrder(std::vector<CardSprite*>* cards,
                           const std::function<bool(CardSprite*, CardSprite*)>& outOfOrder);

    // --- PlayLayerMatch.cpp: runs and their clearing
    void removeSushi();

    // --- PlayLayerTick.cpp: the tick, falling and filling
    void updateLogic(float);
    void fillVacancies();
    void createAndDropSushi(int row, int col, int colour);
    void createTable(int* colours);
    void tipStopLogic();
    std::string whatHoldsItUp() const;  // every flag that could, as it is

    // --- PlayLayerTouch.cpp: swaps
    bool onTouchBegan(Touch* touch, Event* event);
    void swapSushi(bool isRemoteMove);

    // --- PlayLayerStage.cpp: the stages of a round
    void GameStageManager(float);
    void changeGameStage(Ref* stage);
    void MyTurnAtcion();
    void EnemyTurnAtcion();
    void DisplayTurn(Ref*);
    bool maySwap() const;                  // the player, with a finger
    bool mayCast(CardSprite* card) const;  // the player
    void IsOpenUpdateLogic(bool open);
    void createNewEnenyArmy();

    // --- PlayLayerTrigger.cpp: what happens to cards, and their death
    void Post_TriggerTurnStage(CardSprite* card, int stage);
    void CardDeadAtcion(Ref* card);
    void removeDeadCard(Ref* card);

    // --- PlayLayerEnd.cpp: how a battle ends
    void getCurrentFgihtStage();
    void decideFight(bool won);  // whoever still stands
    void EndGame(Ref*);
    void QuitGame(Ref*);

    // --- PlayLayerPvp.cpp: the clock and the other player's moves
    void timeOpenLogic();
    void SynPVPData(Ref*);

    // --- PlayLayerTable.cpp: new boards
    void OpenPlaylayerUpdata(Ref*);
    void rebuildcallback(Ref*);

    // --- PlayLayerSetup.cpp: entering and leaving
    bool init() override;
    void onExit() override;
    void initCards();
    void initState();
    void initMusic();
    void initSkill();

    // --- PlayLayerArmies.cpp: the two sides and their bonuses
    void createArmy();
    void createArmyTrigger();

    // --- PlayLayerObservers.cpp
    void initObserver();

    // --- PlayLayerCasting.cpp: choosing a card and casting its skill
    void SelectTargetCard(CardSprite* card);
    void skillstart(Ref*, CardSprite* card);
    void OpenTargeCP_Skill(CardSprite* card);
    void SkillAtionStateTwo(Ref*);

    // --- PlayLayerCardPanel.cpp: the panel about a card
    void createSkillLayer(CardSprite* card);
    static bool ISHaveTargetBuff(int value, const std::vector<int>& list);

    // --- PlayLayerSkillStage.cpp: a skill is shown; cards come in
    static constexpr float dawnSeconds = 0.35f;  // the last of each night, in which it lifts
    void openbackground(Ref*);
    void liftNight(Ref*);
    void closebackground(Ref*);
    void DarkColorRemove(Ref*);

    // --- PlayLayerGuide.cpp: scripted battles
    void AcceptGuider(FunctionGuide* guider) override;
    void FirstInitNewBie();
    void StartGameGuider(int board);
    void initPlayGuide(int part);
    void SetNewBieBallOne();
    void SetNewBieBallTwo();
    void SetNewBieBallThree();
    void SetNewBieBallFive();
    void SetNewBieBallSeven();
    void initAllSushiVec();
    Vec2 GetBallPostion(int row, int col);
    void GetBallImgIndexPostion(int colour);
    void SetBallRemoveTag(int row, int col);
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

    // --- What others look at or set
    SushiSprite** sushiMatrix = nullptr;  // 64 cells, owned; null = empty
    std::vector<Vec2> sushiPositions;     // of all 64 cells
    Vec2 boardOffset;
    std::vector<BallColor> presetColours;         // that a refill must give to certain cells
    std::map<std::string, int> freshTableMap;     // of a shuffle: to which cell, from which
    WeakPtr<SushiSprite> pickSushi, targetSushi;  // the pair to swap
    int gameStage = 0;                            // `BattleStage`; 0 before the first
    bool isFightActive = true;                    // nobody has won
    bool isFirstTable = true;                     // the first board is still to come
    bool isAnimating = true;                      // gems may be moving
    bool isBoardSettled = false;                  // the last look found neither a run nor a hole
    bool isActionOver = false;                    // the move was made
    bool isInputLocked = false;                   // no swaps
    bool isBackToLogin = false;
    int corrections = 0, contradictions = 0;  // of cards, by what the other device of a duel reports
    static bool m_isTouchEnable;              // the board takes touches
    static bool ISLockSkill;                  // no skills until the swap has had its effect
    RefPtr<Army> ownArmy;                     // of `ownMaster`, or the team that a lesson lends
    WeakPtr<Master> enemyMaster;
    WeakPtr<Button> settingButton, skillButton;
    WeakPtr<Layer> skillPanelLayer;
    WeakPtr<CardSprite> skillCard;  // of the panel

private:
    static constexpr int wordsZ = 8;  // over the board, under an open card and whoever speaks

    friend class OpenBattle;  // tests
    friend class BattleScreenTest;

    // --- PlayLayer.cpp
    SushiSprite* sushiOfPoint(Vec2* point);  // shifts the point onto the board
    void createSS(SushiSprite* gem);

    // --- PlayLayerMatch.cpp
    void getColChain(SushiSprite* gem, std::list<SushiSprite*>& out);  // along the row
    void getRowChain(SushiSprite* gem, std::list<SushiSprite*>& out);  // along the column
    void checkAndRemoveChain();
    bool hasRun() const;
    void markRemove(SushiSprite* gem);
    bool explodeSushi(SushiSprite* gem, FightMessage* tally);
    void BallEliminationEffects(SushiSprite* gem);
    void actionEndCallback(Node* node);
    void explodeSpecialH(Vec2 place);
    void explodeSpecialV(Vec2 place);
    void removeSSSoundControl(bool attackCleared);
    bool checkTableISOverLink();  // true: the board had no move and was shuffled

    // --- PlayLayerTick.cpp
    void goOn();
    bool hasMovingGems() const;
    bool hasHeldGems() const;
    int HasNULLBallNum(int col);
    void updateTableCell();
    void tipLogic(float seconds);

    // --- PlayLayerTouch.cpp
    bool isTouchAllowed() const;  // the scripted battles allow few
    void onTouchMoved(Touch* touch, Event* event);
    void onTouchEnded(Touch* touch, Event* event);
    void onTouchCancelled(Touch* touch, Event* event);
    bool reaches(Vec2 point);
    void exchange(SushiSprite* a, SushiSprite* b);  // their cells
    void acceptSwap(bool isRemoteMove);
    bool makesRun(SushiSprite* gem);
    void markEnemySwap(SushiSprite* picked, SushiSprite* target);
    void waitActionCallback(Ref*);
    void updateCanTouch(float);

    // --- PlayLayerStage.cpp
    void stepOwnStart();
    void stepOwnBegin();
    void stepOwnAction(float seconds);
    void stepOwnEnd();
    void stepEnemyStart();
    void stepEnemyBegin();
    void stepEnemyAction();
    void stepEnemyEnd();
    void endTurn();
    void grantOwnTurn();  // a further one
    void grantEnemyTurn();
    void createTriggerStage();
    int momentOfTurn(bool ofOwnCards) const;
    int heardByEnemies(int moment) const;
    void countRound();
    void changeRightStart(Ref*);
    void rechangeRight();
    bool hasFallen() const;  // somebody still stands who has fallen: he is about to be seen to go
    bool mayAct() const;  // the side whose turn it is: its move is due, and nothing moves or is being shown
    void actionCheck(Ref*);
    void actionPVPCheck(bool);
    void displayEeaihuihe();
    void displayEeaihuiheEffect(Ref*);
    void placeCard(CardSprite* card);  // puts it on the field, at its place, and lets players tap it
    bool isOver(Army* army) const;     // no card with hit points is left

    // --- PlayLayerEnergy.cpp: cleared gems charge cards
    void createFightData(FightMessage* tally, Node* anchor, bool reduced);
    void surge(FightMessage* tally, Vec2 place);
    bool ISMagicEnergy(Master* side, int colour);
    int getMagicEnergy(Master* side, int colour);
    void addMPData(Army* army, int* counts);
    void createEnergyBall(CardSprite* card, int colour);

    // --- PlayLayerCombat.cpp: cleared attack gems strike, and what has changed is drawn
    void aotoChange(FightMessage* tally);
    CardSprite* getNormalhurtTargetCard(bool ownSide);
    void action_CardFight(CardSprite* attacker, CardSprite* target);
    void Sign_Hurt(Ref* card);
    void refreshUI(Ref*);
    void refreshUIAndRemove(Ref*);
    void refreshCardSpriteUI(Ref* card);  // null is fine
    void updateALLUI();

    // --- PlayLayerWords.cpp: words over the board and other pictures of the moment
    void DisplayCommbo(std::vector<Vec2> places);
    void announce(const char* lettering, const char* sound, Vec2 place);
    void flyOff(const char* lettering, Vec2 place);
    Vec2 keptOnBoard(Vec2 place, Node* words) const;
    Vec2 freePlace(Vec2 place, Node* picture);
    void endWords();
    void NodeRotateToLayer(Node* node, Node* container);
    void NodeRotateToLayerOne(Node* node);
    ActionInterval* createFlyEffect(Vec2 from, Vec2 to, float seconds);  // by way of anywhere on the screen
    void ScreenVibrationEffectcy(Ref* timesAndStrength);

    // --- PlayLayerTrigger.cpp
    std::array<Army*, 2> armiesInOrder() const;
    void setTriggerStage(int event);
    void setTargetArmyTriggerStage(Army* army, int event);
    void armyTrigger(Ref* card);
    void armyTriggerLogic(CardSprite* card, bool);
    void updateTurnStage(Ref* text);
    bool leaveArmy(Army* army, CardSprite* card);  // false: it is not in this one
    void resetKillerforCard(Army* army, CardSprite* card);
    void CardFloatingState(bool ownSide);
    void cardFloatShow(Ref* card);
    void cardRemoveFloatShow(Ref* card);

    // --- PlayLayerEnd.cpp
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

    // --- PlayLayerStatuses.cpp: turn by turn
    void turnOver();
    void updateBuffer(Ref*);

    // --- PlayLayerPvp.cpp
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

    // --- PlayLayerAI.cpp: the computer moves
    void AILogic(Ref*);  // is asked to
    void aicallback(Ref*);
    void makePendingMove();  // once the board is at rest

    // --- PlayLayerBoom.cpp
    void boomEffect(SushiSprite* gem);

    // --- PlayLayerBanner.cpp: what is announced in large letters
    void showTurnBanner(bool own);  // takes the place of the one before
    void bringBanners();
    void StartFightAction();
    void PvpFlipCoinAction();
    void tellWhoBegins(bool isFirst);
    void timerEffect();
    void DisplayHurtNum(CardSprite* card);

    // --- PlayLayerSetup.cpp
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
    void readSlots(Node* layout);  // where the cards stand
    void addBoard();
    void initBgEffect(const std::string& cityId);
    void initSpriteSheet();

    // --- PlayLayerArmies.cpp
    void setCreateMaster();
    void createArmyBBD();
    void createFlogBBD();
    void updateArmyBBD();

    // --- PlayLayerObservers.cpp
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
    void updateZorder(Ref* card);
    void CreateCardByNotifation(Ref*);
    void callIn(const std::string& id, int level, int slot);
    // Lights on a card for a moment, once it has come in.
    void greetNewcomer(CardSprite* card, std::initializer_list<const char*> lights);
    void showChange(int kind, Ref* card);  // an `EffectKind`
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
    void layOut(const std::array<const char*, 8>& rows);

    // --- The board
    int matrixWidth = 0, matrixHeight = 0;
    float matrixOriginX = 0, matrixOriginY = 0;  // corner of cell 0 on `boardPanel`
    WeakPtr<ColorLayer> boardPanel;
    WeakPtr<Layer> boardNode;              // parent of the gems
    std::array<int, 8> columnDropCount{};  // cells that new gems fall through
    std::array<int, 64> boardColours{};
    std::vector<Vec2> colourPositions;
    std::unique_ptr<CopySushi> copySushi;
    int pickFinger = 0;  // the last one to land: others drag nothing
    float tipTimer = 0;
    std::optional<SelectWay> tipWay;  // the hint
    bool isPathFound = false;         // of `SearchPath`, like the next ones
    std::array<int, 64> pathVisited{};
    std::vector<PointVec> pathPoints;
    std::array<int, 8> pathRowStep{1, 1, 1, 0, -1, -1, -1, 0};
    std::array<int, 8> pathColStep{1, 0, -1, -1, -1, 0, 1, 1};
    WeakPtr<Spine> touchSpine, swapCircleSource, swapCircleTarget;

    // --- The flow
    bool stageEntryPending = true;   // what begins a stage is still to be done
    bool isTicking = false;          // `updateLogic` is called
    bool isNeedFill = false;         // some were cleared
    bool isChainCheckOn = false;     // the tick looks for runs
    std::optional<float> moveDueIn;  // the computer was asked for a move, and thinks

    // --- The move, and what it has brought so far
    bool isTurnPass = false;  // it ends the turn
    int comboCount = 0;
    Vec2 matchCentre;                        // of the run found last
    Vec2 effectAnchorPos{-1, -1};            // where a further turn is announced
    bool isFourthComboDue = false;           // to be told when its gems go
    bool isSureSurge = false;                // the next surge is certain
    std::array<bool, 6> colourSurgeFired{};  // in this turn: triggers have heard of the colour
    std::vector<WeakPtr<Node>> words;        // about surges, combos and further turns; still to be seen
    bool tallyReduced = false;
    int ticksWithoutWord = 0;  // from the other device of a duel
    int pointsToMend = 3;      // of all cards, by reports of the other device, in the whole duel
    int energyToLend = 10;     // to its cards, in the whole duel

    // --- The sides
    RefPtr<Master> ownMaster;  // a copy of the player's side, so that the saved team stays as it is
    int myCardCount = 0;

    // --- Layers and panels, from the back to the front
    WeakPtr<Layer> uiLayer, effectBottomLayer, cardLayer, effectLayer, effectNode;
    WeakPtr<ColorLayer> dimLayer;
    WeakPtr<Node> zhupanNode, myTurnNode;
    WeakPtr<Node> coinToss;  // of a duel: the first turn waits for its end
    WeakPtr<ImageView> boardImage;
    WeakPtr<BitmapText> roundLabel;
    std::array<Vec2, 8> slotPositions;  // by `tagID`
    Vec2 myArmyCentre, enemyArmyCentre;
    WeakPtr<Spine> startFightSpine, turnBanner;
    enum class Side { None, Own, Enemy };
    Side announcedSide = Side::None;  // whose turn was announced last

    WeakPtr<Node> myTimeNode, myTimeHolder, enemyTimeNode, enemyTimeHolder, curTimeNode;
    WeakPtr<Text> myTimeText, enemyTimeText, curTimeText;
    WeakPtr<Spine> myTimeSpine, enemyTimeSpine, curTimeSpine;
    int pvpClock = 30;

    WeakPtr<Node> pickRequest;  // what a skill waits for, in words
    std::vector<WeakPtr<Node>> pickRings;
    WeakPtr<CardSprite> infoCard;
    std::array<int, 5> infoValues{};  // as the panel shows them
    WeakPtr<Spine> skillGlow;
    bool isShowChangeCard = false;
    std::array<WeakPtr<Node>, 2> infoPages;
    std::array<WeakPtr<Text>, 3> skillTextArray;
    std::array<WeakPtr<ImageView>, 4> skillTabImageArray;
    RefPtr<TouchListener> cardTouchListener;  // copied for each card

    WeakPtr<Menu> testMenu;
    WeakPtr<Node> skillEditorLayer;
    bool isLookOn = true, isSkillEditorOpen = false, editorError = false;
    int editorSlot = 1;
    std::unique_ptr<SkillEditor> editor;
};
