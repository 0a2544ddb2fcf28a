// The commands of `pelmix-drive`. `host/README.md` explains each of them and its arguments.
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
#include "host/drive/Gems.h"
#include "host/drive/Showcase.h"
#include "host/players/Pupil.h"

using engine::Director;
using engine::Input;
using namespace std::chrono_literals;

namespace {

constexpr int framesPerSecond = 60;
constexpr float frameSeconds = 1.0f / framesPerSecond;

constexpr const char* notVisible = "no visible node has this name or text";

// Returns the remaining text of the line without spaces at its ends.
std::string restOf(std::istringstream& words) {
    std::string rest;
    // If no text is left, the read fails and `rest` stays empty. Commands with an optional
    // argument, such as `film` and `login`, rely on that.
    std::getline(words >> std::ws, rest);
    while (!rest.empty() && std::isspace(static_cast<unsigned char>(rest.back()))) rest.pop_back();
    return rest;
}

// Replaces the two characters "\n" with a line break, and "\b" with a backspace.
std::string unescaped(const std::string& text) {
    std::string result;
    for (size_t i = 0; i < text.size(); ++i) {
        // At the last character, `substr` returns just that one, so a lone backslash at the end
        // matches neither pair and is copied like any other character.
        const std::string pair = text.substr(i, 2);
        if (pair == R"(\n)") {
            result += '\n';
            ++i;
        } else if (pair == R"(\b)") {
            result += '\b';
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

// One entry of the command table. `name` is the first word of a script line, and `run` receives
// the stream positioned after it, so each command parses its own arguments.
struct Driver::Command {
    const char* name;
    std::string (Driver::*run)(Words&);  // returns "", or a description of the problem
};

// A new command needs an entry here and a member function. Names must be unique, because
// `Driver::run` does not stop at the first match: both functions would run, and the second result
// would replace the first.
const Driver::Command Driver::commands[] = {
    // screens and time
    {"login", &Driver::login},
    {"stage", &Driver::stage},
    {"step", &Driver::step},
    {"away", &Driver::away},
    // touches and keys
    {"tap", &Driver::tap},
    {"press", &Driver::press},
    {"move", &Driver::move},
    {"lift", &Driver::lift},
    {"cancel", &Driver::cancel},
    {"drag", &Driver::drag},
    {"key", &Driver::key},
    {"text", &Driver::text},
    // looking at the game
    {"shot", &Driver::shot},
    {"film", &Driver::film},
    {"tree", &Driver::tree},
    {"expect", &Driver::expect},
    {"until", &Driver::until},
    {"log", &Driver::log},
    // automatic players
    {"play", &Driver::play},
    {"learn", &Driver::learn},
    // tools for developers
    {"layout", &Driver::layout},
    {"effect", &Driver::effect},
    {"gems", &Driver::gems},
};

// `frameTime` is the real time per frame in whole microseconds: 1,000,000 / 60 = 16,666 at speed
// 1, and 4,166 at speed 4. `speed` must not be 0, because it is a divisor.
Driver::Driver(bool savesPictures, int speed)
    : camera(savesPictures), frameTime(std::chrono::microseconds(1s) / framesPerSecond / speed) {
    engine::Clock::use(&clock);
}

// The log sink and the clock both refer to members of this object, so they must be unset before
// those members are destroyed.
Driver::~Driver() {
    engine::setLogSink(nullptr);  // the command "log" may have set it
    engine::Clock::use(nullptr);
}

// Runs the script line by line and stops at the first command that returns a problem, because
// later commands usually build on earlier ones. Blank lines and lines starting with "#" are
// skipped but still counted, so the reported number matches the script.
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
    // Waits for replies to the last command as well before the script counts as successful.
    Headless::settle();
    return true;
}

// Advances the game by one frame of fixed length, however long the computer needs for it. Waiting
// for replies first means that a slow server costs no game time. The camera comes last, so that it
// sees the finished frame.
void Driver::runFrame() {
    const auto start = std::chrono::steady_clock::now();
    Headless::settle();  // waits for replies
    Director::getInstance()->step(frameSeconds);
    // In a duel or a chat, the server and the other player run in real time, so the game must not be faster.
    const bool isConnected = engine::WebSocket::connections() > 0;
    // The wait counts from the start of the frame, so work already done is included, and a frame
    // that took longer than `frameTime` does not wait at all. Without a connection, frames follow
    // each other as fast as possible.
    if (isConnected) std::this_thread::sleep_until(start + frameTime);
    camera.afterFrame();
}

void Driver::runFrames(int count) {
    for (int i = 0; i < count; ++i) runFrame();
}

// Runs up to 1200 frames, 20 seconds of game time, until the updater screen is gone. If another
// screen is showing already, it returns true without running a frame.
bool Driver::finishUpdate() {
    constexpr int longestUpdate = 20 * framesPerSecond;
    const auto* scenes = SceneManager::getInctanse();
    for (int i = 0; i < longestUpdate && scenes->m_curStage == Stage::Updater; ++i) runFrame();
    return scenes->m_curStage != Stage::Updater;
}

// Accepts two numbers or the name or text of a visible node. The numbers are tried first: "3 wins"
// fails at the second one, so the whole text is looked up, but "12 40 gold" counts as a position.
// After a problem, `position` may be half filled, so callers must check the result before using
// it.
std::string Driver::readPosition(Words& words, engine::Vec2& position) {
    const std::string text = restOf(words);
    Words numbers(text);
    if (numbers >> position.x >> position.y) return "";
    const engine::Node* node = findShown(shownScene(), text);
    if (!node) return notVisible;
    position = middleOf(node);
    return "";
}

// --- Screens and time

std::string Driver::login(Words& words) {
    std::vector<std::string> patches;
    if (const std::string name = restOf(words); !name.empty()) {
        std::ifstream file(name);
        if (!file) return "cannot read the file";
        // The whole file becomes a single entry. Without a file name, the list stays empty.
        patches.emplace_back(std::istreambuf_iterator<char>(file), std::istreambuf_iterator<char>());
    }
    if (!finishUpdate()) return "the login screen has not opened";
    // The problem is kept until the end, so that the login screen is replaced even if the login
    // fails.
    const std::string problem = logInNewPlayer(patches);
    // Close the login screen before another screen opens, because it deletes all pictures when it closes,
    // even those that the next screen has already loaded.
    Director::getInstance()->replaceScene(engine::Scene::create());
    runFrame();
    return problem;
}

std::string Driver::stage(Words& words) {
    int number = -1;
    if (!(words >> number)) return "expected the number of a screen";
    const std::string problem = enterStage(number);
    if (!problem.empty()) return problem;
    runFrame();
    const int shown = SceneManager::getInctanse()->m_curStage;
    // The start screen may already have moved on to the updater after this one frame, which counts
    // as success.
    const bool hasStartOpenedUpdater = number == Stage::Start && shown == Stage::Updater;
    const bool isOpen = shown == number || hasStartOpenedUpdater;
    return isOpen ? "" : engine::format("screen %d has opened instead", shown);
}

std::string Driver::step(Words& words) {
    double seconds = 0;
    if (!(words >> seconds)) return "expected a number of seconds";
    // Rounds to whole frames: 0.5 s gives 30 frames, 0.01 s gives one, and 0.005 s gives none.
    runFrames(static_cast<int>(std::lround(seconds * framesPerSecond)));
    return "";
}

// Simulates a player who leaves the app and returns after this time, by setting the clocks of the game and
// the server forward. The server's clock can only be set if the server runs with `--test`.
std::string Driver::away(Words& words) {
    double seconds = 0;
    if (!(words >> seconds)) return "expected a number of seconds";
    tellServer("clock", engine::format(R"({"add":%d})", std::lround(seconds)));
    Game::sleep();
    // The jump must lie between `sleep` and `wake`, so that the game finds the time gone when it
    // wakes. This clock counts microseconds, while the server was told whole seconds, so whole
    // numbers move both clocks equally.
    clock.skipped += std::llround(seconds * 1e6);
    Game::wake();
    runFrame();
    return "";
}

// --- Touches and keys

std::string Driver::tap(Words& words) {
    engine::Vec2 position;
    const std::string problem = readPosition(words, position);
    if (problem.empty()) finger.tap(position);
    return problem;
}

std::string Driver::press(Words& words) {
    engine::Vec2 position;
    const std::string problem = readPosition(words, position);
    if (problem.empty()) finger.press(position);
    return problem;
}

std::string Driver::move(Words& words) {
    engine::Vec2 to;
    double seconds = 0;
    if (!(words >> to.x >> to.y >> seconds)) return "expected X, Y and a number of seconds";
    finger.moveTo(to, seconds);
    return "";
}

std::string Driver::lift(Words&) {
    finger.lift();
    return "";
}

std::string Driver::cancel(Words&) {
    Input::cancelTouches();
    runFrame();
    return "";
}

std::string Driver::drag(Words& words) {
    engine::Vec2 from, to;
    double seconds = 0;
    if (!(words >> from.x >> from.y >> to.x >> to.y >> seconds))
        return "expected X1, Y1, X2, Y2 and a number of seconds";
    finger.drag({from, to}, seconds);
    return "";
}

std::string Driver::key(Words& words) {
    if (restOf(words) != "back") return "the only supported key is \"back\"";
    Input::key(engine::KeyListener::backKey);
    runFrame();
    return "";
}

std::string Driver::text(Words& words) {
    // Fails here, so that a script does not continue as if its text had been entered.
    if (!Input::hasTextReader()) return "no text field is open";
    Input::text(unescaped(restOf(words)));
    runFrame();
    return "";
}

// --- Looking at the game

std::string Driver::shot(Words& words) {
    return camera.shoot(restOf(words));
}

std::string Driver::film(Words& words) {
    camera.film(restOf(words));  // without a name, this stops the recording
    return "";
}

std::string Driver::tree(Words& words) {
    std::ofstream file(restOf(words));
    file << describeTree(shownScene());
    // Closing writes out what is still buffered, so the check below also notices errors that occur
    // only then, such as a full disk.
    file.close();
    return file ? "" : "cannot write the file";
}

std::string Driver::expect(Words& words) {
    return findShown(shownScene(), restOf(words)) ? "" : notVisible;
}

// Unlike all other commands, this one does not stop game time while the server answers a request.
std::string Driver::until(Words& words) {
    constexpr auto longestUntil = 1min;  // of real time
    const std::string nameOrText = restOf(words);
    auto nextFrame = std::chrono::steady_clock::now();
    const auto end = nextFrame + longestUntil;
    // Frames follow a fixed schedule in real time, one per `frameTime`. After a slow frame,
    // `nextFrame` may already be past, so the next ones run without waiting until they have caught
    // up. The limit applies to this schedule: about 3600 frames at speed 1, and four times as many
    // at speed 4.
    for (; nextFrame < end; std::this_thread::sleep_until(nextFrame)) {
        Director::getInstance()->step(frameSeconds);
        camera.afterFrame();
        if (findShown(shownScene(), nameOrText)) return "";
        nextFrame += frameTime;
    }
    return "no node with this name or text has appeared";
}

std::string Driver::log(Words& words) {
    logFile = std::ofstream(restOf(words));
    if (!logFile) return "cannot write the file";
    // `std::endl` flushes each line, so the file is complete up to the last message even if the
    // program crashes.
    engine::setLogSink([this](const std::string& line) { logFile << line << std::endl; });
    return "";
}

// --- Automatic players

std::string Driver::play(Words& words) {
    const std::string wanted = restOf(words);
    const int stage = SceneManager::getInctanse()->m_curStage;
    const bool isTestBattle = stage == Stage::TestBattle;
    if (!isTestBattle && stage != Stage::Battle && stage != Stage::BattleLoading)
        return "no battle has begun";
    fighter.takeEvent();  // ignores what happened before this command
    constexpr int longestBattle = 3600 * framesPerSecond;
    for (int i = 0; i < longestBattle; ++i) {
        // Each round either makes the touch that the fighter suggests or, if there is none, lets
        // one frame pass.
        const auto touch = Fighter::next();
        if (touch) {
            finger.drag(*touch);
        } else {
            runFrame();
        }
        const std::string event = fighter.takeEvent();
        // The wanted event can come from the battle or from the touch itself. This is checked
        // before the end of the battle, so waiting for "win" or "defeat" succeeds when exactly
        // that happens.
        if (event == wanted || (touch && touch->event == wanted)) return "";
        const bool isOver = event == "win" || event == "defeat";
        if (!isOver) continue;
        if (wanted == "end") return "";
        if (!isTestBattle) return "the battle has ended before that: " + event;
        // A test battle can be repeated: after one more second it is entered again, and the search
        // for the event goes on in the new battle. The limit of the loop covers all these battles
        // together.
        runFrames(framesPerSecond);
        enterStage(Stage::TestBattle);
        runFrame();
    }
    return "this has not happened within an hour of game time";
}

std::string Driver::learn(Words& words) {
    constexpr int framesPerTouch = framesPerSecond / 2;
    constexpr int longestTutorial = 3600 * framesPerSecond;
    const std::string nameOrText = restOf(words);
    // Each round waits half a second, 30 frames, so that the game can react to the previous touch.
    // That allows 7200 rounds; the time that the drags take is not counted.
    for (int i = 0; i < longestTutorial; i += framesPerTouch) {
        runFrames(framesPerTouch);
        // Looked up before the next touch, so that the pupil does not move on past the wanted
        // screen.
        if (!nameOrText.empty() && findShown(shownScene(), nameOrText)) return "";
        const auto touch = Pupil::next();
        if (touch) finger.drag(*touch);
        // Without a name, the command makes at most one touch and succeeds even if the pupil had
        // nothing to do.
        if (nameOrText.empty()) return "";
    }
    return "no node with this name or text has appeared";
}

// --- Tools for developers

std::string Driver::layout(Words& words) {
    std::string name;
    if (!(words >> name)) return "expected the name of a layout";
    constexpr float withoutAnimation = -1;
    float frame = 0;
    // A missing or unreadable frame selects -1, which stands for no animation. Frame 0 is a valid
    // request, so 0 cannot have that meaning.
    const bool hasFrame = static_cast<bool>(words >> frame);
    if (!finishUpdate()) return "the login screen has not opened";
    const std::string problem = showLayout(name, hasFrame ? frame : withoutAnimation);
    runFrame();
    return problem;
}

std::string Driver::effect(Words& words) {
    std::string name, animation;
    double seconds = 0;
    if (!(words >> name >> seconds)) return "expected the name of an effect and a number of seconds";
    bool isLight = false;
    // The words after the seconds may come in any order. "light" sets the flag, and any other word
    // is the animation; if there are several, the last one counts.
    for (std::string word; words >> word;) {
        if (word == "light") {
            isLight = true;
        } else {
            animation = word;
        }
    }
    if (!finishUpdate()) return "the login screen has not opened";
    const std::string problem = showEffect(name, animation, isLight);
    if (!problem.empty()) return problem;
    // Runs at least one frame, even for 0 seconds, so that the game has processed the new effect
    // before the next command, such as `shot`.
    runFrames(std::max(1, static_cast<int>(std::lround(seconds * framesPerSecond))));
    return "";
}

std::string Driver::gems(Words& words) {
    std::vector<std::string> rows;
    for (std::string row; words >> row;) rows.push_back(row);
    constexpr int longestBoardMove = 20 * framesPerSecond;
    // Lets moves on the board finish first, for up to 1200 frames or 20 seconds. If the battle is
    // still busy then, `setGems` is called all the same, and its result decides whether the
    // command fails.
    for (int i = 0; i < longestBoardMove && isBattleBusy(); ++i) runFrame();
    const std::string problem = setGems(rows);
    runFrame();
    return problem;
}
