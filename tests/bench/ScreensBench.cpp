// Measures how fast the game logs in, draws its hub and its handbook, and applies replies with many cards.
#include "Bench.h"
#include "CoreFight/Cards/CardSprite.h"
#include "Frames.h"
#include "NetWork/RequestData.h"
#include "OpenGame.h"
#include "Parse/CGameData.h"
#include "Parse/Json.h"
#include "Parse/Master.h"
#include "engine/base/Format.h"
#include "engine/render/Offscreen.h"
#include "host/Places.h"

namespace {

constexpr int manyCards = 300;
constexpr size_t copiedCards = 30;  // number of different cards among them

// Fills the player's collection with copies of the real cards under new ids.
void giveManyCards() {
    auto* game = CGameData::getInstance();
    auto& ownCards = game->myMaster->cards;
    ownCards.clear();
    for (int i = 0; i < manyCards; ++i) {
        const CardBase* definition = game->allCardBase[static_cast<size_t>(i) % copiedCards];
        CardSprite* card = CardSprite::create(definition->id, /*ownSide=*/true);
        card->setCardBase(definition);
        card->id = format("%d_card", 1000 + i);
        card->lv = card->num = 1;
        card->initDatafromLv(/*withCityBonus=*/false);
        ownCards.pushBack(card);
    }
}

// Measures how long the game takes to apply a reply that contains this many cards in a mixed order. Applies
// the reply twice: first to add the cards, then to update them.
double secondsToApplyUpdate(int cards) {
    constexpr int prime = 7919;  // Multiplying by it mixes the ids, but repeats none.
    std::string changes;
    for (int i = 0; i < cards; ++i) {
        const int id = i * prime % cards + 1, level = i % 20 + 1;
        changes += format(R"(%s"%d_card":{"num":1,"lv":%d})", i ? "," : "", id, level);
    }
    const JsonDocument update("update", R"({"cards":{)" + changes + "}}");
    Master* master = CGameData::getInstance()->myMaster;
    const auto removeCards = [&] { master->cards.clear(); };
    const auto applyTwice = [&] {
        for (int i = 0; i < 2; ++i) {
            RequestData::getInstance()->pare_userinfo(master, update.root(), /*isUpdate=*/true);
        }
    };
    const double seconds = Bench::fastest(5, removeCards, applyTwice);
    removeCards();
    return seconds;
}

void measureLogin(const OpenGame& game) {
    const auto openLogin = [&] {
        constexpr int openingFrames = 30;
        RequestData::getInstance()->isLoaded = false;  // as after a return to the login screen
        game.open(Stage::Login);
        OpenGame::play(openingFrames);
    };
    const auto logIn = [&] {
        OpenGame::tap("btn_DL");
        game.waitFor(Stage::Hub);
    };
    Bench::reportBelow("login_to_hub_seconds", Bench::fastest(3, openLogin, logIn), 2);
}

void measureHub(const OpenGame& game, double frameRate) {
    constexpr int frames = 120;
    game.open(Stage::Hub);
    const double seconds = Bench::fastest(3, [] { OpenGame::play(frames); });
    Bench::reportAtLeast("hub_frames_a_second", frames / seconds, frameRate);
}

void measureHandbook(const OpenGame& game, double frameRate) {
    giveManyCards();
    const auto openHub = [&] { game.open(Stage::Hub); };
    const auto openHandbook = [&] { game.open(Stage::Handbook); };
    Bench::reportBelow("handbook_entry_seconds", Bench::fastest(3, openHub, openHandbook), 0.3);
    const double seconds = Bench::fastest(4, [] { OpenGame::fling(OpenGame::Direction::Left); });
    Bench::reportAtLeast("handbook_frames_a_second", OpenGame::flingFrames / seconds, frameRate);
}

// The time must grow linearly with the number of cards, not quadratically. Afterwards, the player has no
// cards.
void measureUpdates() {
    constexpr double tolerance = 2;
    const double baseline = secondsToApplyUpdate(250);
    Bench::reportBelow("update_of_4_times_the_cards", secondsToApplyUpdate(1000) / baseline, 4 * tolerance);
    Bench::reportBelow("update_of_16_times_the_cards", secondsToApplyUpdate(4000) / baseline, 16 * tolerance);
}

}  // namespace

BENCH(ScreensAreDrawn) {
    auto screen = Offscreen::create(1334, 750);
    if (!screen) return Bench::skip("this computer has no graphics");
    if (Places::server().empty()) return Bench::skip("the server program is missing");
    OpenGame game;
    if (!game.signIn()) return Bench::skip("the login failed");
    const double frameRate = measureFrameRateGoal();
    measureLogin(game);
    measureHub(game, frameRate);
    measureHandbook(game, frameRate);
    measureUpdates();
}
