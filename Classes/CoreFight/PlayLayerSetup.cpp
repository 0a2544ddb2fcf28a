#include "CoreFight/AI.h"
#include "CoreFight/Board/BoardRules.h"
#include "CoreFight/Board/SpritePools.h"
#include "CoreFight/Board/SushiSprite.h"
#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/BeBuffData.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Effects/CardEffectcyManger.h"
#include "CoreFight/Effects/SkillEffectManager.h"
#include "CoreFight/Guanka/GuankaManager.h"
#include "CoreFight/Novice.h"
#include "CoreFight/PlayLayer.h"
#include "CoreFight/Skills/SkillManage.h"
#include "CoreFight/Skills/Trigger.h"
#include "NetWork/HelperPVP.h"
#include "Numbers.h"
#include "Parse/CGameData.h"
#include "Parse/Master.h"
#include "Parse/RanSeedArray.h"
#include "Tools/AudioManager.h"
#include "Tools/ParseEncryption.h"
#include "engine/base/Log.h"
#include "engine/base/Random.h"
#include "engine/draw/ColorLayer.h"

// The start of a battle, and the clean-up when the player leaves it.

namespace {

// Returns the playing style of the computer, an `AiType`.
int chooseAiType() {
    auto* game = CGameData::getInstance();
    if (isNoviceBattle()) return lesson().computer;
    if (game->isPvpAiFight) return AiType::LovesAttackGems;  // a duel against the computer
    switch (game->fightType) {
        case FightType::Ladder: return AiType::SparesAttackGems;
        case FightType::Arena:
            return game->arenaSubMode == ArenaOpponent::Player ? AiType::SparesAttackGems
                                                               : AiType::LovesAttackGems;
        case FightType::Conquest: {
            if (game->isTestFight) return AiType::LovesAttackGems;
            const int style = game->getCurrentConquerAILevel(game->currentCityId, game->currentStage);
            return style > 0 ? style : AiType::LovesAttackGems;
        }
        default: return AiType::LovesAttackGems;
    }
}

void chooseFirstMover() {
    auto* game = CGameData::getInstance();
    if (game->isPvpAiFight) {
        game->isMyTurn = (Random::arc4random() & 1) != 0;
    } else if (!game->isRealPvp) {  // otherwise the server has already decided
        game->isMyTurn = true;
    }
    HelperPVP::getInstance()->m_isFirstAction = PlayLayer::isDuel();  // this action earns no extra turn
}

// Resets the results and counters of the last battle.
void clearRecords() {
    auto* game = CGameData::getInstance();
    if (game->isRealPvp) HelperPVP::getInstance()->m_isEndRequested = false;
    game->ladderCityJeton = 0;
    game->resetSushiCount();
    game->pvpEndReceived = false;
    game->arenaFightWon = false;
    game->roundCount = 0;
    game->isFightWin = false;
    SkillManage::getInstance()->reset();
    SkillManage::getInstance()->isSkillEffectOver = true;
    SkillEffectManager::getInstance()->isMoveOver = true;
}

// Returns null for battles that keep the music of the screen before.
const char* musicOf(int fightType) {
    switch (fightType) {
        case FightType::Conquest:
        case FightType::ChallengeRoom:
        case FightType::Replay: return "bgm_conquest_challenge.mp3";
        case FightType::CityWar: return "bgm_city_fight.mp3";
        case FightType::Ladder: return "bgm_ladder_tournament.mp3";
        case FightType::Arena: return "bgm_arena.mp3";
        default: return nullptr;
    }
}

}  // namespace

// --- The start

bool PlayLayer::init() {
    if (!UIBaseLayer::init()) return false;
    if (isNoviceBattle()) log("新手引导%d", SceneManager::getInctanse()->m_newBieStep + 1);
    initBG();
    initButton();
    const bool waitsForLesson = lesson().isStaged;  // the lesson brings in the cards later
    if (!waitsForLesson) {
        initCards();
        initState();
    }
    initMusic();  // also opens the challenge room, whose script starts in `initSkill`
    if (!waitsForLesson) initSkill();
    return true;
}

// Prepares everything except the cards and their skills: the screen, the empty board, the computer's playing
// style and who starts.
void PlayLayer::initBG() {
    ParseEncryption::getInstance()->ParseIMG("fightRES2", false, false);
    clearRecords();
    chooseFirstMover();
    AI::getInstance()->aiType = chooseAiType();
    addChild(SkillManage::getInstance());
    setTouchListener();
    initObserver();
    createPhysicsUI();
    initLayer();
    createTableLayer();
    initSpriteSheet();
    createEmptyBoard();
}

void PlayLayer::createEmptyBoard() {
    matrixWidth = matrixHeight = board::side;
    const Size area = boardPanel->getContentSize();
    const float gems = SushiSprite::getContentWidth() * board::side;
    constexpr float shift = 2;  // aligns the gems with the picture of the board
    matrixOriginX = (area.width - gems) / 2 + shift;
    matrixOriginY = (area.height - gems) / 2 - shift;
    sushiMatrix = new SushiSprite* [board::cells] {};  // until `freeBoard`
    copySushi = std::make_unique<CopySushi>();
    initAllSushiVec();
}

// Adds the tools for developers, and chooses the two sides.
void PlayLayer::initButton() {
    createTestButton();
    createSetSkillLayer();
    setCreateMaster();
}

void PlayLayer::initCards() {
    prepareArmies();
    bringInOwnCards();
    bringInEnemies();
}

void PlayLayer::prepareArmies() {
    createArmy();
    createArmyTrigger();
    if (CGameData::getInstance()->isRealPvp) {
        HelperPVP::getInstance()->m_heartMiss = 0;
        schedule(&PlayLayer::updateCanTouch, 0.1f);
        schedule(&PlayLayer::heartbeat, 2);
    }
    timeOpenLogic();  // starts the clock of a duel
    isChainCheckOn = true;
    ISLockSkill = false;
}

// Each card calls `OpenPlaylayerUpdata` when it has arrived. The first call creates the board.
void PlayLayer::bringInOwnCards() {
    bringIn(ownArmy, TurnMoment::SideActs, {this, &PlayLayer::OpenPlaylayerUpdata});
}

void PlayLayer::bringInEnemies() {
    bringIn(enemyMaster->army, TurnMoment::OtherSideActs, nullptr);
}

// Plays the entrance of each card, and notifies the triggers that wait for the start of the battle or for
// `moment`.
void PlayLayer::bringIn(const Army* army, int moment, Callback afterEachCard) {
    for (CardSprite* card : cardsOf(army)) {
        if (!card) continue;  // it has left the battle during this loop
        Post_TriggerTurnStage(card, TurnMoment::BattleStarts);
        CardEffectcyManger::getInstance()->CreateSpecialEfficiency(EffectKind::Flip, card, afterEachCard,
                                                                   nullptr);
        Post_TriggerTurnStage(card, moment);
    }
}

// Chooses the first stage and announces the battle. Lessons, staged or not, choose the stage themselves
// when their board is ready.
void PlayLayer::initState() {
    uploadBanners();
    if (isDuel()) {
        enterStage(CGameData::getInstance()->isMyTurn ? BattleStage::OwnStart : BattleStage::EnemyStart);
        PvpFlipCoinAction();
        return;
    }
    if (!isNoviceBattle()) enterStage(BattleStage::OwnStart);
    StartFightAction();
}

// Starts the music, and switches the script of the challenge room on or off.
void PlayLayer::initMusic() {
    const int fightType = CGameData::getInstance()->fightType;
    if (const char* music = musicOf(fightType)) AudioManager::getInstance()->PlayBackgroundMusic(music);
    auto* room = GuankaManager::getInstance();
    room->isOpen = fightType == FightType::ChallengeRoom;
    // The player may have chosen a challenge room before and then left it without a fight.
    if (!room->isOpen) room->levelId.clear();
}

// Connects the battle with everything that needs the cards and the board: skills, their animations, the other
// device of a duel, and the script of a challenge room.
void PlayLayer::initSkill() {
    loadSKill(nullptr);
    SkillManage::getInstance()->setTable(sushiMatrix);
    auto* effects = SkillEffectManager::getInstance();
    addChild(effects);
    effects->setEffectFatherNode(effectLayer, effectBottomLayer);
    HelperPVP::getInstance()->initNode(this);
    displayEeaihuihe();  // does nothing unless an extra turn is due
    auto* room = GuankaManager::getInstance();
    room->decideFight = [this](bool won) { decideFight(won); };
    room->InitBindData(sushiMatrix, ownMaster, enemyMaster);
    room->Pass_InitCheck();
}

void PlayLayer::onEnterTransitionDidFinish() {
    UIBaseLayer::onEnterTransitionDidFinish();
    scheduleUpdate();
    SceneManager::getInctanse()->initGuide();
}

// --- The clean-up

namespace {

void removeEffectSpines(const Army* army) {
    for (CardSprite* card : cardsOf(army)) card->CardRemoveALLEffectSpine();
}

// Makes skills forget the cards and the board of this battle, because other screens use skills, too.
void leaveSkills() {
    auto* skills = SkillManage::getInstance();
    skills->setTable(nullptr);
    skills->setArmy(nullptr, nullptr);
    skills->reset();          // forgets the running skill
    skills->skillAllClear();  // forgets waiting skills and unused random numbers
    skills->SynSkillArray();  // takes the armies and the board away from the slots
    ShareBBD::getInstance()->resetShareBBD();
}

void leaveRoom() {
    auto* room = GuankaManager::getInstance();
    room->levelId.clear();
    room->isOpen = false;
    room->isNewWave = false;
    room->decideFight = nullptr;
}

}  // namespace

// Resets everything that would otherwise carry over into the next battle.
void PlayLayer::onExit() {
    UIBaseLayer::onExit();
    unscheduleUpdate();
    unschedule(&PlayLayer::updateLogic);
    unschedule(&PlayLayer::updateCanTouch);
    unschedule(&PlayLayer::heartbeat);
    HelperPVP::getInstance()->close(true);  // so that the opponent does not wait in vain

    leaveRoom();
    leaveSkills();
    freeCards();
    freeBoard();

    auto* game = CGameData::getInstance();
    game->isMyTurn = true;
    game->skillUseOpen = true;
    game->hurtSign = false;
    game->isRealPvp = game->isPvpAiFight = false;  // the next battle may have another kind of opponent
    game->ranSeedArray->reset();
}

// Frees the cards last. Their armies have to be gone by then, because an army without an owner hands its
// cards to the game state, where `tryDestoryCard` finds them.
void PlayLayer::freeCards() {
    auto* game = CGameData::getInstance();
    if (!isNoviceBattle()) game->enemyMaster->setArmy(nullptr);  // the next scripted battle needs it
    removeEffectSpines(game->myMaster->army);
    if (ownMaster) removeEffectSpines(ownMaster->arenaArmy);
    ownArmy = nullptr;
    ownMaster = nullptr;
    game->initMyteamCardData();
    CardEffectcyManger::getInstance()->ClearEffectData();
    game->tryDestoryCard();
    ParseEncryption::getInstance()->removeplist("fightRES1");  // each card has loaded this sheet
}

void PlayLayer::freeBoard() {
    delete[] sushiMatrix;
    sushiMatrix = nullptr;
    copySushi = nullptr;
    CGameData::getInstance()->effectOffset = nullptr;
    FragmentSpritePool::getInstance()->clear();
    SuShiAnimeSpritePool::getInstance()->clear();
}
