#include "host/drive/Driver.h"

#include <chrono>
#include <cmath>
#include <cstdio>
#include <sstream>
#include <thread>
#include <utility>

#include "Numbers.h"
#include "SceneManager.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/net/WebSocket.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Touch.h"
#include "host/Entrance.h"
#include "host/Game.h"
#include "host/Headless.h"
#include "host/NewPlayer.h"
#include "host/NodeTree.h"
#include "host/drive/Showcase.h"
#include "host/players/Pupil.h"

using engine::Director;
using engine::Input;

namespace {

constexpr float sixtieth = 1.0f / 60;
constexpr int longestStart = 1200;    // frames
constexpr int longestFight = 216000;  // frames
constexpr auto longestWait = std::chrono::minutes(1);

std::string restOf(std::istringstream& words) {
    std::string rest;
    std::getline(words >> std::ws, rest);
    while (!rest.empty() && std::isspace(static_cast<unsigned char>(rest.back()))) rest.pop_back();
    return rest;
}

std::string unescaped(const std::string& text) {
    std::string result;
    for (size_t i = 0; i < text.size(); ++i) {
        char next = text[i] == '\\' && i + 1 < text.size() ? text[i + 1] : '\0';
        if (next == 'n' || next == 'b') {
            result += next == 'n' ? '\n' : '\b';
            ++i;
        } else {
            result += text[i];
        }
    }
    return result;
}

engine::Node* shownScene() {
    return Director::getInstance()->getRunningScene();
}

}  // namespace

struct Driver::Command {
    const char* name;
    std::string (Driver::*run)(Words&);
};

const Driver::Command Driver::commands[] = {
    {"login", &Driver::login},   {"stage", &Driver::stage},   {"step", &Driver::step},
    {"tap", &Driver::tap},       {"drag", &Driver::drag},     {"key", &Driver::key},
    {"text", &Driver::text},     {"shot", &Driver::shot},     {"tree", &Driver::tree},
    {"log", &Driver::log},       {"expect", &Driver::expect}, {"until", &Driver::until},
    {"play", &Driver::play},     {"learn", &Driver::learn},   {"press", &Driver::press},
    {"lift", &Driver::lift},     {"move", &Driver::move},     {"film", &Driver::film},
    {"cancel", &Driver::cancel}, {"away", &Driver::away},     {"layout", &Driver::layout},
    {"effect", &Driver::effect}, {"gems", &Driver::gems},
};

Driver::Driver(bool pictures, int speed) : camera(pictures), beat(16667 / speed) {
    engine::Clock::use(&clock);
}

Driver::~Driver() {
    engine::setLogSink(nullptr);
    engine::Clock::use(nullptr);
}

bool Driver::run(std::istream& script) {
    std::string line;
    for (int number = 1; std::getline(script, line); ++number) {
        Words words(line);
        std::string name;
        if (!(words >> name) || name.front() == '#') continue;
        std::string problem = "unknown command";
        for (const Command& command : commands) {
            if (name == command.name) problem = (this->*command.run)(words);
        }
        if (problem.empty()) continue;
        std::fprintf(stderr, "line %d, \"%s\": %s\n", number, line.c_str(), problem.c_str());
        return false;
    }
    Headless::settle();
    return true;
}

void Driver::frame() {
    auto start = std::chrono::steady_clock::now();
    Headless::settle();
    Director::getInstance()->step(sixtieth);
    if (engine::WebSocket::connections() > 0) {
        std::this_thread::sleep_until(start + beat);
    }
    camera.pass();
}

void Driver::frames(int count) {
    for (int i = 0; i < count; ++i) frame();
}

bool Driver::reachTitle() {
    const auto* scenes = SceneManager::getInctanse();
    for (int i = 0; i < longestStart && scenes->m_curStage == Stage::Updater; ++i) frame();
    return scenes->m_curStage != Stage::Updater;
}

std::string Driver::login(Words& words) {
    std::vector<std::string> patches;
    if (const std::string name = restOf(words); !name.empty()) {
        std::ifstream file(name);
        patches.emplace_back(std::istreambuf_iterator<char>(file), std::istreambuf_iterator<char>());
        if (!file) return "the file cannot be read";
    }
    if (!reachTitle()) return "the title does not come";
    const std::string problem = logInNewPlayer(patches);
    // The login screen clears away all pictures as it goes, also those that the next one has read.
    Director::getInstance()->replaceScene(engine::Scene::create());
    frame();
    return problem;
}

std::string Driver::stage(Words& words) {
    int number = -1;
    if (!(words >> number)) return "the number is missing";
    const std::string problem = enterStage(number);
    if (!problem.empty()) return problem;
    frame();
    const int shown = SceneManager::getInctanse()->m_curStage;
    const bool isThere = shown == number || (number == Stage::Start && shown == Stage::Updater);
    return isThere ? "" : engine::format("screen %d comes in its place", shown);
}

std::string Driver::step(Words& words) {
    double seconds = 0;
    if (!(words >> seconds)) return "the seconds are missing";
    frames(static_cast<int>(std::lround(seconds * 60)));
    return "";
}

std::string Driver::findPlace(Words& words, engine::Vec2& place) {
    const std::string where = restOf(words);
    Words numbers(where);
    if (numbers >> place.x >> place.y) return "";
    engine::Node* node = findShown(shownScene(), where);
    if (!node) return "nothing like that is visible";
    place = middleOf(node);
    return "";
}

std::string Driver::tap(Words& words) {
    engine::Vec2 place;
    const std::string problem = findPlace(words, place);
    if (problem.empty()) finger.tap(place);
    return problem;
}

std::string Driver::press(Words& words) {
    engine::Vec2 place;
    const std::string problem = findPlace(words, place);
    if (problem.empty()) finger.press(place);
    return problem;
}

std::string Driver::move(Words& words) {
    engine::Vec2 to;
    double seconds = 0;
    if (!(words >> to.x >> to.y >> seconds)) return "needs a point and the seconds";
    finger.moveTo(to, seconds);
    return "";
}

std::string Driver::lift(Words&) {
    finger.lift();
    return "";
}

// The phone takes the touch away: somebody calls, or pulls the notifications down.
std::string Driver::cancel(Words&) {
    Input::cancelTouches();
    frame();
    return "";
}

// Only a server that obeys tests sleeps as long.
std::string Driver::away(Words& words) {
    double seconds = 0;
    if (!(words >> seconds)) return "the seconds are missing";
    tellServer("clock", engine::format(R"({"add":%d})", std::lround(seconds)));
    Game::sleep();
    clock.slept += std::llround(seconds * 1e6);
    Game::wake();
    frame();
    return "";
}

std::string Driver::drag(Words& words) {
    engine::Vec2 from, to;
    double seconds = 0;
    if (!(words >> from.x >> from.y >> to.x >> to.y >> seconds)) return "needs two points and the seconds";
    finger.draw({from, to}, seconds);
    return "";
}

std::string Driver::key(Words& words) {
    if (restOf(words) != "back") return "the only key is \"back\"";
    Input::key(engine::KeyListener::backKey);
    frame();
    return "";
}

std::string Driver::text(Words& words) {
    if (!Input::hasTextReader()) return "no text field is open";
    Input::text(unescaped(restOf(words)));
    frame();
    return "";
}

std::string Driver::shot(Words& words) {
    return camera.shoot(restOf(words));
}

std::string Driver::film(Words& words) {
    camera.film(restOf(words));
    return "";
}

std::string Driver::tree(Words& words) {
    std::ofstream file(restOf(words));
    file << describeTree(shownScene());
    file.close();
    return file ? "" : "the file cannot be written";
}

std::string Driver::expect(Words& words) {
    return findShown(shownScene(), restOf(words)) ? "" : "nothing like that is visible";
}

// Requests and downloads run beside the frames here, as they do for a player.
std::string Driver::until(Words& words) {
    std::string wanted = restOf(words);
    auto next = std::chrono::steady_clock::now(), end = next + longestWait;
    for (; next < end; std::this_thread::sleep_until(next)) {
        Director::getInstance()->step(sixtieth);
        if (findShown(shownScene(), wanted)) return "";
        next += beat;
    }
    return "nothing like that has come";
}

std::string Driver::play(Words& words) {
    const std::string wanted = restOf(words);
    const int stage = SceneManager::getInctanse()->m_curStage;
    const bool isTest = stage == Stage::TestBattle;
    if (!isTest && stage != Stage::Battle && stage != Stage::BattleLoading) return "no battle has begun";
    fighter.fate();
    for (int i = 0; i < longestFight; ++i) {
        const auto touch = fighter.next();
        if (touch)
            finger.draw(*touch);
        else
            frame();
        const std::string fate = fighter.fate();
        if (fate == wanted || (touch && touch->deed == wanted)) return "";
        if (fate != "win" && fate != "defeat") continue;
        if (wanted == "end") return "";
        if (!isTest) return "the battle is over before that: " + fate;
        frames(60);
        enterStage(Stage::TestBattle);  // he tries again
        frame();
    }
    return "it does not happen";
}

// He reads for half a second before each touch.
std::string Driver::learn(Words& words) {
    const std::string wanted = restOf(words);
    for (int i = 0; i < longestFight; i += 30) {
        frames(30);
        if (!wanted.empty() && findShown(shownScene(), wanted)) return "";
        if (const auto touch = Pupil::next()) finger.draw(*touch);
        if (wanted.empty()) return "";
    }
    return "it does not come to that";
}

std::string Driver::log(Words& words) {
    logFile = std::ofstream(restOf(words));
    if (!logFile) return "the file cannot be written";
    engine::setLogSink([this](const std::string& line) { logFile << line << std::endl; });
    return "";
}

std::string Driver::layout(Words& words) {
    std::string name;
    if (!(words >> name)) return "the name is missing";
    float at = -1;
    if (!(words >> at)) at = -1;
    if (!reachTitle()) return "the title does not come";
    const std::string problem = showLayout(name, at);
    frame();
    return problem;
}

std::string Driver::effect(Words& words) {
    std::string name, animation;
    double seconds = 0;
    if (!(words >> name >> seconds)) return "needs a name and the seconds";
    bool isLight = false;
    for (std::string word; words >> word;) {
        if (word == "light")
            isLight = true;
        else
            animation = word;
    }
    if (!reachTitle()) return "the title does not come";
    const std::string problem = showEffect(name, animation, isLight);
    if (problem.empty()) frames(std::max(1, static_cast<int>(std::lround(seconds * 60))));
    return problem;
}

std::string Driver::gems(Words& words) {
    std::vector<std::string> rows;
    for (std::string row; words >> row;) rows.push_back(row);
    for (int i = 0; i < longestStart && gemsMove(); ++i) frame();
    const std::string problem = layGems(rows);
    frame();
    return problem;
}
