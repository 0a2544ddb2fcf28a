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

// The start of a battle, and everything that is reset when the player leaves it.

namespace {

// The playing style of the computer, an `AiType`.
int chooseAiType(int before) {
    auto* game = CGameData::getInstance();
    if (isNoviceBattle()) return lesson().computer;
    if (game->isPvpAiFight) return AiType::LovesAttackGems;
    switch (game->fightType) {
        case FightType::Ladder: return AiType::SparesAttackGems;
        case FightType::Arena:
            if (game->arenaSubMode == ArenaOpponent::Computer) return AiType::LovesAttackGems;
            return game->arenaSubMode == ArenaOpponent::Player ? AiType::SparesAttackGems : before;
        case FightType::Conquest: {
            if (game->isTestFight) return AiType::LovesAttackGems;
            const int level = game->getCurrentConquerAILevel(game->currentCityId, game->currentStage);
            return level > 0 ? level : AiType::LovesAttackGems;
        }
        default: return AiType::LovesAttackGems;
    }
}

// In a duel between two players, the server has already decided who starts.
void chooseFirstMover() {
    auto* game = CGameData::getInstance();
    if (!PlayLayer::isDuel()) game->isMyTurn = true;
    if (game->isPvpAiFight) game->isMyTurn = (Random::arc4random() & 1) != 0;
    HelperPVP::getInstance()->m_isFirstAction = PlayLayer::isDuel();
}

// Resets the state that all battles share.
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

void removeEffectSpines(const Army* army) {
    if (!army) return;
    for (CardSprite* card : army->cards) card->CardRemoveALLEffectSpine();
}

}  // namespace

bool PlayLayer::init() {
    if (!UIBaseLayer::init()) return false;
    if (isNoviceBattle()) log("新手引导%d", SceneManager::getInctanse()->m_newBieStep + 1);
    const bool hasCards = !lesson().isStaged;
    initBG();
    initButton();
    if (hasCards) {
        initCards();
        initState();
    }
    initMusic();
    if (hasCards) initSkill();
    return true;
}

void PlayLayer::initBG() {
    ParseEncryption::getInstance()->ParseIMG("fightRES2", false, false);
    clearRecords();
    chooseFirstMover();
    addChild(SkillManage::getInstance());
    AI::getInstance()->aiType = chooseAiType(AI::getInstance()->aiType);
    setTouchListener();
    initObserver();
    createPhysicsUI();
    isInputLocked = false;
    columnDropCount.fill(0);
    initLayer();
    createTableLayer();
    initSpriteSheet();

    matrixWidth = matrixHeight = board::side;
    const Size area = boardPanel->getContentSize();
    const float gems = SushiSprite::getContentWidth() * board::side;
    matrixOriginX = (area.width - gems) / 2 + 2;
    matrixOriginY = (area.height - gems) / 2 - 2;
    sushiMatrix = new SushiSprite* [board::cells] {};
    initAllSushiVec();
}

void PlayLayer::initButton() {
    createTestButton();
    createSetSkillLayer();
    setCreateMaster();
}

void PlayLayer::initCards() {
    prepareArmies();
    bringIn(ownArmy, {this, &PlayLayer::OpenPlaylayerUpdata}, TurnMoment::SideActs);
    bringIn(enemyMaster->army, nullptr, TurnMoment::OtherSideActs);
}

void PlayLayer::prepareArmies() {
    createArmy();
    createArmyTrigger();
    if (CGameData::getInstance()->isRealPvp) {
        HelperPVP::getInstance()->m_heartMiss = 0;
        schedule(&PlayLayer::updateCanTouch, 0.1f);
        schedule(&PlayLayer::heartbeat, 2);
    }
    timeOpenLogic();
    isChainCheckOn = true;
    ISLockSkill = false;
}

void PlayLayer::bringIn(const Army* army, Callback done, int standing) {
    for (CardSprite* card : cardsOf(army)) {
        if (!card) continue;
        Post_TriggerTurnStage(card, TurnMoment::BattleStarts);
        CardEffectcyManger::getInstance()->CreateSpecialEfficiency(EffectKind::Flip, card, done, nullptr);
        Post_TriggerTurnStage(card, standing);
    }
}

void PlayLayer::initState() {
    bringBanners();
    if (isDuel()) {
        gameStage = CGameData::getInstance()->isMyTurn ? BattleStage::OwnStart : BattleStage::EnemyStart;
        PvpFlipCoinAction();
        return;
    }
    if (!isNoviceBattle()) gameStage = BattleStage::OwnStart;
    StartFightAction();
}

void PlayLayer::initMusic() {
    const int fightType = CGameData::getInstance()->fightType;
    if (const char* music = musicOf(fightType)) AudioManager::getInstance()->PlayBackgroundMusic(music);
    // The player may have chosen a challenge room before and then left it without a fight.
    auto* room = GuankaManager::getInstance();
    room->isOpen = fightType == FightType::ChallengeRoom;
    if (!room->isOpen) room->levelId.clear();
}

void PlayLayer::initSkill() {
    loadSKill(nullptr);
    SkillManage::getInstance()->setTable(sushiMatrix);
    auto* effects = SkillEffectManager::getInstance();
    addChild(effects);
    effects->setEffectFatherNode(effectLayer, effectBottomLayer);
    HelperPVP::getInstance()->initNode(this);
    displayEeaihuihe();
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

// Resets everything that outlives the battle. The order matters: armies first give their cards to the game
// state. Then the effects of these cards are removed, and `tryDestoryCard` frees the cards only after that.
void PlayLayer::onExit() {
    UIBaseLayer::onExit();
    delete[] sushiMatrix;
    sushiMatrix = nullptr;
    ParseEncryption::getInstance()->removeplist("fightRES1");
    auto* game = CGameData::getInstance();
    unschedule(&PlayLayer::updateCanTouch);
    unschedule(&PlayLayer::heartbeat);
    HelperPVP::getInstance()->close(true);  // so that the opponent does not wait in vain
    unschedule(&PlayLayer::updateLogic);
    copySushi = nullptr;
    game->isMyTurn = true;
    game->skillUseOpen = true;
    if (!isNoviceBattle()) game->enemyMaster->setArmy(nullptr);  // the next scripted battle needs it
    removeEffectSpines(game->myMaster->army);
    if (ownMaster) removeEffectSpines(ownMaster->arenaArmy);
    ownArmy = nullptr;
    ownMaster = nullptr;

    auto* room = GuankaManager::getInstance();
    room->levelId.clear();
    game->hurtSign = false;
    room->isOpen = false;
    room->isNewWave = false;
    room->decideFight = nullptr;
    leaveSkills();
    game->initMyteamCardData();
    CardEffectcyManger::getInstance()->ClearEffectData();
    game->isRealPvp = game->isPvpAiFight = false;  // the next battle may have another kind of opponent
    game->tryDestoryCard();
    unscheduleUpdate();
    FragmentSpritePool::getInstance()->clear();
    SuShiAnimeSpritePool::getInstance()->clear();
    game->ranSeedArray->reset();
}

// Makes skills forget the armies of this battle, because other screens build armies, too.
void PlayLayer::leaveSkills() {
    auto* skills = SkillManage::getInstance();
    skills->setTable(nullptr);
    skills->setArmy(nullptr, nullptr);
    skills->reset();
    skills->skillAllClear();
    skills->SynSkillArray(true);
    ShareBBD::getInstance()->resetShareBBD();
    CGameData::getInstance()->effectOffset = nullptr;
}
