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

// The real cards, again and again under other names.
void ownManyCards() {
    auto* game = CGameData::getInstance();
    auto& own = game->myMaster->cards;
    own.clear();
    for (int i = 0; i < manyCards; ++i) {
        const CardBase* definition = game->allCardBase[static_cast<size_t>(i) % 30];
        CardSprite* card = CardSprite::create(definition->id, true);
        card->setCardBase(definition);
        card->id = format("%d_card", 1000 + i);
        card->lv = card->num = 1;
        card->initDatafromLv(false);
        own.pushBack(card);
    }
}

// The shortest of three, with what comes before each of them uncounted.
double shortest(const std::function<void()>& prepare, const std::function<void()>& work) {
    double best = 0;
    for (int i = 0; i < 3; ++i) {
        prepare();
        const double seconds = Bench::fastest(1, work);
        best = i == 0 ? seconds : std::min(best, seconds);
    }
    return best;
}

// An update with so many cards, in no order, that are new to the player at first and changed the second time.
double secondsToTakeOver(int cards) {
    std::string changes;
    for (int i = 0; i < cards; ++i) {
        changes += format(R"(%s"%d_card":{"num":1,"lv":%d})", i ? "," : "", i * 7919 % cards + 1, i % 20 + 1);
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
    const double enough = std::min(60.0, plainFrames() / 2);
    const auto toLogin = [&] {
        RequestData::getInstance()->isLoaded = false;  // as every way back there does
        game.open(Stage::Login);
        OpenGame::play(30);
    };
    const auto toHub = [&] { game.open(Stage::Hub); };
    Bench::report("login_to_hub_seconds",
                  shortest(toLogin,
                           [&] {
                               OpenGame::tap("btn_DL");
                               game.until(Stage::Hub);
                           }),
                  2);
    constexpr int frames = 120;
    const double hub = Bench::fastest(3, [] { OpenGame::play(frames); });
    Bench::reportAtLeast("hub_frames_a_second", frames / hub, enough);

    ownManyCards();
    const double entry = shortest(toHub, [&] { game.open(Stage::Handbook); });
    Bench::report("handbook_entry_seconds", entry, 0.3);
    int round = 0;
    const double flings = Bench::fastest(4, [&] { OpenGame::fling(round++); });
    Bench::reportAtLeast("handbook_frames_a_second", 60 / flings, enough);

    // As many times as large takes about as many times as long, not the square of it.
    const double once = secondsToTakeOver(250);
    Bench::report("update_of_4_times_the_cards", secondsToTakeOver(1000) / once, 8);
    Bench::report("update_of_16_times_the_cards", secondsToTakeOver(4000) / once, 32);
}

}  // namespace

BENCH(ScreensAreDrawn) {
    auto screen = Offscreen::create(1334, 750);
    if (!screen || Places::server().empty()) return;
    OpenGame game;
    if (game.signIn()) measure(game);
}
