#include <functional>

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
        CardSprite* card = CardSprite::create(definition->id, true);
        card->setCardBase(definition);
        card->id = format("%d_card", 1000 + i);
        card->lv = card->num = 1;
        card->initDatafromLv(false);
        ownCards.pushBack(card);
    }
}

// Returns the seconds of the fastest of three runs. Only `work` is measured.
double fastestAfter(const std::function<void()>& prepare, const std::function<void()>& work) {
    double best = 0;
    for (int i = 0; i < 3; ++i) {
        prepare();
        const double seconds = Bench::fastest(1, work);
        best = i == 0 ? seconds : std::min(best, seconds);
    }
    return best;
}

// Measures how long the game takes to apply a reply that contains this many cards in a random order. It is
// applied twice: first, all cards are new to the player, then they are already there.
double secondsToApplyUpdate(int cards) {
    std::string changes;
    for (int i = 0; i < cards; ++i) {
        const int id = i * 7919 % cards + 1, level = i % 20 + 1;
        changes += format(R"(%s"%d_card":{"num":1,"lv":%d})", i ? "," : "", id, level);
    }
    const JsonDocument update("update", R"({"cards":{)" + changes + "}}");
    Master* master = CGameData::getInstance()->myMaster;
    const double seconds = Bench::fastest(5, [&] {
        master->cards.clear();
        for (int i = 0; i < 2; ++i) RequestData::getInstance()->pare_userinfo(master, update.root(), true);
    });
    master->cards.clear();
    return seconds;
}

void measure(const OpenGame& game) {
    const double goal = std::min(60.0, plainFramesPerSecond() / 2);
    const auto openLogin = [&] {
        RequestData::getInstance()->isLoaded = false;  // as if the player had just returned there
        game.open(Stage::Login);
        OpenGame::play(30);
    };
    const auto logIn = [&] {
        OpenGame::tap("btn_DL");
        game.waitFor(Stage::Hub);
    };
    Bench::report("login_to_hub_seconds", fastestAfter(openLogin, logIn), 2);
    constexpr int frames = 120;
    const double hubSeconds = Bench::fastest(3, [] { OpenGame::play(frames); });
    Bench::reportAtLeast("hub_frames_a_second", frames / hubSeconds, goal);

    giveManyCards();
    const auto openHub = [&] { game.open(Stage::Hub); };
    const auto openHandbook = [&] { game.open(Stage::Handbook); };
    Bench::report("handbook_entry_seconds", fastestAfter(openHub, openHandbook), 0.3);
    int round = 0;
    const double flingSeconds = Bench::fastest(4, [&] { OpenGame::fling(round++); });
    Bench::reportAtLeast("handbook_frames_a_second", 60 / flingSeconds, goal);

    // The time must grow in proportion to the number of cards, and not to its square.
    const double baseline = secondsToApplyUpdate(250);
    Bench::report("update_of_4_times_the_cards", secondsToApplyUpdate(1000) / baseline, 8);
    Bench::report("update_of_16_times_the_cards", secondsToApplyUpdate(4000) / baseline, 32);
}

}  // namespace

BENCH(ScreensAreDrawn) {
    auto screen = Offscreen::create(1334, 750);
    if (!screen || Places::server().empty()) return;
    OpenGame game;
    if (game.signIn()) measure(game);
}
