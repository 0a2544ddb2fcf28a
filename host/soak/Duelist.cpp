#include "host/soak/Duelist.h"

#include <algorithm>
#include <chrono>
#include <thread>
#include <tuple>
#include <utility>

#include "CoreFight/AI.h"
#include "CoreFight/Board/BoardRules.h"
#include "CoreFight/Board/SushiSprite.h"
#include "CoreFight/Cards/Army.h"
#include "CoreFight/Cards/CardSprite.h"
#include "CoreFight/Cards/Debuff.h"
#include "CoreFight/PlayLayer.h"
#include "NetWork/HelperPVP.h"
#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "Parse/Json.h"
#include "Parse/Master.h"
#include "SceneManager.h"
#include "UI/Arena/pvpWaitLayer.h"
#include "engine/base/Format.h"
#include "engine/base/NotificationCenter.h"
#include "engine/base/Random.h"
#include "engine/net/Http.h"
#include "engine/scene/Director.h"
#include "host/Belongings.h"
#include "host/Headless.h"
#include "host/NewPlayer.h"
#include "host/soak/Programs.h"

namespace {

constexpr double longestWay = 120, longestDuel = 3600;  // seconds of the game
constexpr int resultZ = 20000, noComputer = 90, mostTries = 10;
constexpr int longestVerdict = 120;  // seconds

int stageNow() {
    return SceneManager::getInctanse()->m_curStage;
}

std::string anyPlayer() {
    std::vector<const CardBase*> left(CGameData::getInstance()->allCardBase.begin(),
                                      CGameData::getInstance()->allCardBase.end());
    std::string cards, team;
    for (int slot = 0; slot < Army::slots; ++slot) {
        const auto one = left.begin() + static_cast<long>(Random::arc4random() % left.size());
        const std::string& id = (*one)->id;
        cards += format(R"(%s"%s":{"num":1,"lv":%d})", slot ? "," : "", id, 1 + Random::arc4random() % 15);
        team += format(R"(%s"%s")", slot ? "," : "", id);
        left.erase(one);
    }
    return format(
        R"({"lv":20,"stamina":200,"nature":[50,50,50,50,50,50],"cards":{%s},"teams":[{"cards":[%s],"flag":"0"}],"cur_team_index":0,
            "counts":{"arenaRuns":1},"pvp":{"step":5,"picks":[%s],"order":[%s]}})",
        cards, team, team, team);
}

}  // namespace

// --- Time, which runs with the server's

void Duelist::frame() {
    pace.frame();
    seconds += Pace::step;
}

bool Duelist::wait(bool (*isDone)(), double longest) {
    for (const double end = seconds + longest; seconds < end; frame()) {
        if (isDone()) return true;
    }
    return false;
}

// --- From the login to the result

bool Duelist::play() {
    Headless session({.data = options.data, .server = options.server, .isTest = true, .seed = options.seed});
    bool isFine = session.reachLogin([this] { frame(); }) && logInNewPlayer({}).empty();
    game = CGameData::getInstance();
    if (options.delay > 0 && options.place == 0) delayFrames();
    for (int i = 0; i < options.duels && isFine; ++i) isFine = fight(i);
    return isFine;
}

void Duelist::delayFrames() const {
    for (const char* frame :
         {"inf_readying_pvp", "inf_opponent_information", "inf_start_fight", "inf_random_sequence",
          "inf_fight_command", "inf_heart_beat", "inf_fight_result"}) {
        tellServer("fault", format(R"({"on":"%s","do":"late","seconds":%.3f,"times":1000000000})", frame,
                                   options.delay / 1000.0));
    }
}

// What he was told, and what has come of it at the server.
void Duelist::tellResult(bool isElite) {
    const bool hasLostLine = battle && battle->isBackToLogin;
    const bool iWon = game->ladderFightWon && battle && !hasLostLine;
    const auto winner = [this](bool isMe) { return isMe == isFirst ? "the first" : "the second"; };
    if (hasLostLine) std::printf("%s\n", lineIsLost);
    std::printf("%s\n", format(reports, corrections, contradictions).c_str());
    std::printf("won by %s\n", winner(iWon));

    const auto count = [&] {
        const JsonDocument player("player",
                                  tellServer("player", R"({"uid":")" + game->myMaster->uid + R"("})"));
        const Json run = player["pvp"], ladder = player["ladder"];
        const int wins = isElite ? run["win"].number() : ladder["points"].number();
        return std::pair(wins, isElite ? wins + run["lose"].number() : ladder["duels"].number());
    };
    auto [wins, duels] = count();
    for (int i = 0; i < longestVerdict && duels == 0; ++i) {  // the server waits for a silent player
        for (int frames = 0; frames < 60; ++frames) frame();
        std::tie(wins, duels) = count();
    }
    if (duels != 1) return void(std::printf("it has been counted %d times\n", duels));
    if (hasLostLine) {
        logInAgain();
    } else if (isElite) {  // his team's screen asks anew
        RequestData::getInstance()->send_checkArena("pvp");
        if (!wait([] { return stageNow() == Stage::TeamFormation; }, longestWay)) return;
    }
    if (ownedHere() != ownedThere()) return void(std::printf("he owns other things than the server says\n"));
    std::printf("counted for %s\n", winner(wins > 0));
}

bool Duelist::enter(bool isElite) {
    if (!logInNewPlayer({anyPlayer()}).empty()) return false;
    game->pvpBotWaitSeconds = noComputer;
    game->arenaSubMode = isElite ? ArenaOpponent::Player : 0;
    if (isElite) {
        RequestData::getInstance()->send_checkArena("pvp");
    } else {
        RequestData::getInstance()->send_checkPvp();
    }
    if (!wait([] { return stageNow() == Stage::TeamFormation; }, longestWay)) return false;
    game->arenaFightReady = isElite;  // its button would save the team, and then say so
    for (int tries = 0; tries < mostTries && stageNow() != Stage::Battle; ++tries) search(isElite);
    return stageNow() == Stage::Battle;
}

// The server turns away who answers too late, and his opponent with him: on a busy machine both look again.
void Duelist::search(bool isElite) {
    HelperPVP::getInstance()->setUrlPath(!isElite);
    const RefPtr<pvpWaitLayer> screen = pvpWaitLayer::create();
    SceneManager::getInctanse()->m_curLayer->addChild(screen.get(), 1);
    const auto isAnswered = [] {
        const auto* line = HelperPVP::getInstance();
        const bool isTurnedAway = line->m_state > 0 && !line->m_socket->isOpen();
        return stageNow() == Stage::Battle || (isTurnedAway && !CGameData::getInstance()->pvpEndReceived);
    };
    wait(isAnswered, longestWay);
    if (stageNow() != Stage::Battle) screen->removeFromParent();
}

bool Duelist::fight(int number) {
    seconds = 0;
    stage = moves = 0;
    hadActed = hasCast = false;
    std::printf("duel %d\n", number);
    const bool isElite = number % 4 == 3;
    if (!enter(isElite)) return std::printf("nobody has come\n"), false;
    battle = dynamic_cast<PlayLayer*>(SceneManager::getInctanse()->m_curLayer.get());
    isFirst = game->isMyTurn;
    auto* center = NotificationCenter::getInstance();  // the battle hears each message first
    center->addObserver(this, &Duelist::heAlsoMoves, "cmd_movecell");
    center->addObserver(this, &Duelist::castEnds, "cmd_changeright");
    AI::getInstance()->aiType = AiType::LovesAttackGems;  // else nobody falls before the last round
    player.lovesSkills = true;
    const Trouble trouble = troubleOf(number);
    const double moment = 20 + 10.0 * (number % 7);
    for (bool isQuiet = true; battle && !isOver(); frame()) {
        if (seconds > longestDuel) return std::printf("it does not end\n"), false;
        watch();
        act();
        if (isQuiet && seconds > moment) makeTrouble(trouble), isQuiet = false;
    }
    center->removeAllObservers(this);
    tellResult(isElite);
    std::fflush(stdout);
    SceneManager::getInctanse()->RunScece(Stage::Hub);
    frame();
    return true;
}

bool Duelist::isOver() const {
    return battle->isBackToLogin || std::ranges::any_of(battle->getChildren(), [](const Node* child) {
               return child->getLocalZOrder() == resultZ;
           });
}

// --- What goes wrong

Duelist::Trouble Duelist::troubleOf(int number) const {
    if (number % 2 != options.place) return Trouble::None;
    constexpr Trouble all[] = {Trouble::None,    Trouble::ShortStop, Trouble::LongStop,
                               Trouble::CutLine, Trouble::LostFrame, Trouble::DoubledFrame};
    const size_t kinds = options.delay > 0 ? 4 : std::size(all);  // a late frame cannot be lost as well
    return all[static_cast<size_t>(number) / 2 % kinds];
}

void Duelist::makeTrouble(Trouble trouble) {
    const double stop = trouble == Trouble::ShortStop ? 5 : trouble == Trouble::LongStop ? 35 : 0;
    if (stop > 0) std::this_thread::sleep_for(std::chrono::duration<double>(stop / options.speed));
    if (trouble < Trouble::CutLine || !HelperPVP::getInstance()->m_socket) return;
    std::printf("%s\n", lineIsBad);
    if (trouble == Trouble::CutLine) return HelperPVP::getInstance()->m_socket->close();
    tellServer("fault", format(R"({"on":"inf_fight_command","do":"%s"})",
                               trouble == Trouble::LostFrame ? "lose" : "twice"));
}

// --- What both must have alike

void Duelist::watch() {
    corrections = battle->corrections;
    contradictions = battle->contradictions;
    const bool hasActedNow = battle->isActionOver;
    if (hasActedNow && !hadActed && game->isMyTurn && !std::exchange(hasCast, false)) noteMove();
    hadActed = hasActedNow;
    if (std::exchange(stage, battle->gameStage) == battle->gameStage) return;
    if (stage == BattleStage::OwnAction || stage == BattleStage::EnemyAction) noteCards();
}

void Duelist::heAlsoMoves(Ref*) {
    noteMove();
}

void Duelist::castEnds(Ref*) {
    hasCast = game->isMyTurn;
}

// Two gems have changed places, and nothing falls yet.
void Duelist::noteMove() {
    std::string board;
    for (int cell = 0; cell < board::cells; ++cell) {
        SushiSprite* gem = battle->sushiMatrix[cell];
        board += gem ? static_cast<char>('0' + gem->getImgIndex()) : '.';
    }
    std::string drawn;
    for (int count : game->sushiCount) drawn += format(" %d", count);
    std::printf("move %d %s drawn%s\n", ++moves, board.c_str(), drawn.c_str());
}

void Duelist::noteCards() {
    std::string line;
    for (Army* army : {isFirst ? battle->ownArmy : battle->enemyMaster->army,
                       isFirst ? battle->enemyMaster->army : battle->ownArmy}) {
        for (CardSprite* card : army ? army->cards : std::vector<CardSprite*>()) {
            if (card->getCurrentHp(true) <= 0) continue;
            line += format(" %s %d/%d/%d/%d/%d", card->id, card->getCurrentAttack(true),
                           card->getCurrentArror(true), card->getCurrentHp(true), card->getCurrentMagic(true),
                           card->mp);
            for (const Debuff* status : card->debuffArray) line += format("+%d", status->type);
        }
        line += ";";
    }
    std::printf("cards after %d%s\n", moves, line.c_str());
}

void Duelist::act() {
    if (battle->isFightActive) BattlePlayer::carryOut(*battle, player.next(*battle));
}

int fightDuels(const Options& options) {
    Duelist player({.server = options.text("server"),
                    .data = options.text("data"),
                    .place = options.number("duelist", 0),
                    .seed = options.number<uint64_t>("seed", 1),
                    .speed = options.number("speed", 1),
                    .duels = options.number("duels", 1),
                    .delay = options.number("delay", 0)});
    return player.play() ? 0 : 1;
}
