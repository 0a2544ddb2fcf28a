#include <chrono>
#include <functional>
#include <thread>

#include "Bench.h"
#include "CoreFight/Cards/CardSprite.h"
#include "Frames.h"
#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "Parse/Json.h"
#include "Parse/Master.h"
#include "SceneManager.h"
#include "Tools/SaveLoadData.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/io/Files.h"
#include "engine/io/KeyValueStore.h"
#include "engine/render/Offscreen.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Touch.h"
#include "engine/scene/View.h"
#include "host/Beat.h"
#include "host/NewPlayer.h"
#include "host/Places.h"
#include "host/Session.h"

namespace {

constexpr int manyCards = 300;

// The whole game with a server of its own, and a player who has seen all lessons.
class Evening {
public:
    explicit Evening(const std::string& folder)
        : session({.data = folder,
                   .server = "",
                   .isTest = true,
                   .roots = {Places::pack() + "/packaged", Places::pack() + "/unpacked"},
                   .seed = 1}) {
        setLogSink([](const std::string&) {});
        View::create("Pelmix");
        View::setFrameSize(Director::getInstance()->getVisibleSize());
        Director::getInstance()->setRenderer(makeGlesRenderer());
        KeyValueStore::getInstance()->setBool("isfirst", false);  // the resources stand unpacked in the roots
        session.launch();
        until(Stage::Login);
    }
    ~Evening() {
        session.end();
        CGameData::forget();
        Director::getInstance()->setRenderer(nullptr);
        setLogSink(nullptr);
    }

    bool signIn() {
        const bool isIn =
            logInNewPlayer({R"({"name":"Tansy","lv":20,"capital_city":"0","cities":{"0":{"status":2}},
            "guidesDone":["conquer","gacha","cards","city","opencity","task","charactor","arena_pve","pvp",
                          "invade","arena_pvp"]})"})
                .empty();
        SaveLoadData::getInstance()->saveUIDData(CGameData::getInstance()->myMaster->uid);
        return isIn;
    }
    // In real time, as a window draws it. Half a minute at most.
    void until(int stage) const {
        Beat beat;
        const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(30);
        while (scenes->m_curStage != stage && std::chrono::steady_clock::now() < end) {
            if (const int sixtieths = beat.take()) {
                drawFrame(static_cast<float>(sixtieths) / 60);
            } else {
                std::this_thread::sleep_for(std::chrono::milliseconds(1));
            }
        }
    }
    void open(enum_LyaerStage stage) const {
        scenes->RunScece(stage);
        drawFrame();
    }
    static void play(int frames) {
        for (int frame = 0; frame < frames; ++frame) drawFrame();
    }
    static void tap(const char* name) {
        Node* node = find(Director::getInstance()->getRunningScene(), name);
        if (!node) return;
        const Size size = node->getContentSize();
        const Vec2 place = node->convertToWorldSpace({size.width / 2, size.height / 2});
        Input::touch(0, TouchPhase::Began, place);
        drawFrame();
        Input::touch(0, TouchPhase::Ended, place);
    }

    SceneManager* scenes = SceneManager::getInctanse();

private:
    Session session;
};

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

// From one end to the other and back, again and again.
void fling(int round) {
    const float way = round % 8 < 4 ? -500.f : 500.f;
    Input::touch(0, TouchPhase::Began, {667 - way / 2, 400});
    for (int i = 1; i <= 4; ++i) {
        Input::touch(0, TouchPhase::Moved, {667 - way / 2 + way * static_cast<float>(i) / 4, 400});
        drawFrame();
    }
    Input::touch(0, TouchPhase::Ended, {667 + way / 2, 400});
    Evening::play(55);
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

void measure(const Evening& evening) {
    const double enough = std::min(60.0, plainFrames() / 2);
    const auto toLogin = [&] {
        RequestData::getInstance()->isLoaded = false;  // as every way back there does
        evening.open(Stage::Login);
        Evening::play(30);
    };
    const auto toHub = [&] { evening.open(Stage::Hub); };
    Bench::report("login_to_hub_seconds",
                  shortest(toLogin,
                           [&] {
                               Evening::tap("btn_DL");
                               evening.until(Stage::Hub);
                           }),
                  2);
    constexpr int frames = 120;
    const double hub = Bench::fastest(3, [] { Evening::play(frames); });
    Bench::reportAtLeast("hub_frames_a_second", frames / hub, enough);

    ownManyCards();
    const double entry = shortest(toHub, [&] { evening.open(Stage::Handbook); });
    Bench::report("handbook_entry_seconds", entry, 0.3);
    int round = 0;
    const double flings = Bench::fastest(4, [&] { fling(round++); });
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
    const std::string writable = Files::getWritablePath();
    const auto roots = Files::getResourceRoots(), paths = Files::getSearchPaths();
    const std::string folder = writable + "evening";
    {
        Evening evening(folder);
        if (evening.signIn()) measure(evening);
    }
    Files::setWritablePath(writable);
    Files::setResourceRoots(roots);
    Files::setSearchPaths(paths);
}
