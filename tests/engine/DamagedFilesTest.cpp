// Fuzzing: loads truncated and randomly damaged files of every format. The game may report errors, but it
// must not crash.
#include <random>

#include "Sounds.h"
#include "cmake/ForeignLeaks.h"
#include "engine/Canvas.h"
#include "engine/UiFixture.h"
#include "engine/audio/Audio.h"
#include "engine/base/Format.h"
#include "engine/draw/BitmapLabel.h"
#include "engine/draw/FontFace.h"
#include "engine/draw/Label.h"
#include "engine/draw/Particle.h"
#include "engine/draw/Sprite.h"
#include "engine/io/KeyValueStore.h"
#include "engine/ui/EditBox.h"
#include "engine/ui/RichText.h"
#include "engine/ui/Timeline.h"

using namespace engine;

// The JPEG decoder leaks memory if a file is corrupt. Only this program ignores leaks in SDL, because
// elsewhere they could be caused by our own code.
extern "C" __attribute__((visibility("default"))) const char* __lsan_default_suppressions() {
    // The two literals are joined by the compiler, so FOREIGN_LEAKS must be a string literal too.
    // The leak checker expects one suppression on each line.
    return FOREIGN_LEAKS "leak:libSDL2-2.0.so\n";
}

namespace {

// Intact files, which the tests damage

constexpr const char* skeleton = R"({"parts": [{"name": "hub", "at": [100, 0]},
    {"name": "glow", "in": "hub", "picture": "gem", "at": [0, 50], "opacity": 128, "blend": "add"}],
  "animations": {"burst": {"length": 3, "tracks": {
    "hub": {"turn": [[0, 0], [30, 90]], "opacity": [[0, 255], [30, 0]]}}}}})";

// The frame "gem" is needed by the sheet test and by the part "glow" of the skeleton. Renaming it
// would make the intact files report faults.
constexpr const char* sheet = R"({"picture": "p.png", "frames": {"gem": [0, 0, 10, 12], "b": [2, 2, 5, 5]}})";

// Uses many node types and animation tracks, so that damage reaches as much of the loader as
// possible. The files it names, "p.png" and "part.csb", are written by the constructor of the
// fixture, because the intact layout must load without a fault.
constexpr const char* layout = R"({"size": [420, 200], "nodes": [
    {"type": "panel", "name": "panel", "size": [420, 200], "fill": [0, 0, 0, 150], "clip": true, "nodes": [
      {"type": "image", "name": "image", "size": [42, 20], "picture": "p.png", "slice": [2, 2, 2, 2]},
      {"type": "text", "size": [38, 60], "text": "A b", "px": 28, "outline": [0, 0, 0, 2], "align": "left"},
      {"type": "button", "name": "button", "tag": 7, "picture": "p.png", "text": "Yes", "z": 3}]},
    {"type": "sprite", "picture": "p.png", "flip": true, "scale": [2, 3], "turn": 30},
    {"type": "loading bar", "picture": "p.png", "percent": 40, "from": "right"},
    {"type": "check box", "picture": "p.png", "mark": "p.png", "selected": true},
    {"type": "text field", "size": [100, 30], "hint": "name", "limit": 3},
    {"type": "scroll view", "size": [100, 50], "inner": [100, 150], "nodes": [{"name": "deep"}]},
    {"type": "layout", "file": "part.csb", "opacity": 100}],
  "length": 30, "ranges": {"a": [0, 20]}, "tracks": {"button": {
    "at": [[0, [1, 2]], [9, [3, 4], "out"]], "scale": [[0, 1], [5, [2, 2]]], "picture": [[3, "p.png"]],
    "color": [[0, [1, 2, 3]]], "opacity": [[0, 5], [9, 900, "both"]], "visible": [[4, false]]}}})";

constexpr const char* particles = R"({"picture": "p.png", "blend": "add", "rate": 600, "most": 20,
    "duration": -1, "area": [62, 10], "life": [3, 6], "speed": [[-20, 60], [20, 140]], "size": [14, 4],
    "spin": [-90, 90], "pull": [0, 25], "color": [[255, 190, 80], [255, 60, 20, 0]]})";

// The text of the test, "0é", uses both glyphs. As "é" takes two bytes and a file this short is
// cut at every length, one cut falls inside the character.
constexpr const char* font = R"({"picture": "p.png", "height": 64, "gap": -4,
    "glyphs": {"0": [0, 0, 4, 6], "é": [6, 0, 3, 6]}})";

constexpr bool isLoop = true;  // for animations

struct DamagedFilesTest : UiTest {
    using Use = std::function<void()>;

    // Writes the intact companions of the damaged files. A test must damage a file under another
    // name, because `attempt` overwrites the file it is given and does not restore these.
    DamagedFilesTest() {
        writePicture("p.png", 24, 16);
        write("part.csb", R"({"size": [50, 60], "nodes": [{"name": "inner"}]})");
        write("whole.json", skeleton);
        write("whole.atlas", sheet);
    }

    // Creating a node from a damaged file may give null, which is skipped here.
    void show(Node* node) {
        if (node) scene->addChild(node);
    }

    // Says whether each truncated version must report a fault. Text, for example, is still valid
    // when it is shorter.
    enum class WhenTruncated { IsReported, MayBeValid };

    // Loads the file intact, then truncated in many places, then with bytes that are changed, removed or
    // repeated at random. After a crash, the file that caused it is still in `folder`.
    void testCorruptVersions(const std::string& name, const std::string& whole, const Use& use,
                             WhenTruncated whenTruncated = WhenTruncated::IsReported) {
        // If the intact file already reported faults, the faults of the truncated versions would
        // prove nothing.
        attempt(name, whole, use);
        EXPECT_EQ(faults(), std::vector<std::string>()) << "the intact file";
        const size_t cuts = std::min<size_t>(whole.size(), 300);
        for (size_t i = 0; i < cuts; ++i) {
            // Spreads the cuts evenly, from an empty file to just short of the whole one. With
            // 1000 bytes and 300 cuts the lengths are 0, 3, 6, 10 and so on up to 996. A file of
            // up to 300 bytes is cut at every length.
            const size_t length = whole.size() * i / cuts;
            attempt(name, whole.substr(0, length), use);
            if (whenTruncated == WhenTruncated::MayBeValid) continue;
            EXPECT_FALSE(faults().empty()) << "truncated after " << length;
        }
        // The fixed seed gives the same versions in each run, so the number in the trace is enough
        // to find a failure again.
        std::mt19937 random(7);
        for (int version = 0; version < 300; ++version) {
            SCOPED_TRACE("damaged version " + std::to_string(version));
            // Faults are not checked here, since a changed file can still be valid.
            attempt(name, damage(whole, random), use);
        }
    }

private:
    static std::string damage(std::string bytes, std::mt19937& random) {
        // Characters that have a meaning in JSON or in its numbers and words. A change to one of
        // them can leave a file that parses further than one with a random byte.
        static const std::string syntaxCharacters = "0123456789-+.eE\"[]{},:truefalsn \\u";
        // Makes one to four changes. It stops when nothing is left, because the remainder by a
        // size of zero below is undefined.
        for (unsigned changes = random() % 4 + 1; changes > 0 && !bytes.empty(); --changes) {
            size_t at = random() % bytes.size(), length = random() % 12;
            switch (random() % 4) {
                case 0: bytes[at] = static_cast<char>(random()); break;
                case 1: bytes[at] = syntaxCharacters[random() % syntaxCharacters.size()]; break;
                // `length` is 0 to 11 and may reach past the end, where `erase` and `substr`
                // simply stop. Only the start has to lie within the text.
                case 2: bytes.erase(at, length); break;
                // Repeats a piece from anywhere in the file. `substr` makes a copy, so inserting
                // it into the same string is fine.
                default: bytes.insert(at, bytes.substr(random() % bytes.size(), length));
            }
        }
        return bytes;
    }

    // Loads, runs and draws one version. The faults remain afterwards, so that the caller can
    // check them until the next attempt.
    void attempt(const std::string& name, const std::string& bytes, const Use& use) {
        write(name, bytes);
        // The versions share one name, so what was loaded under it must be forgotten first.
        // Otherwise `use` would get the result of an earlier version. Fonts, sounds and settings
        // are not covered here, and their tests do this in `use`.
        Files::refresh();
        Layouts::forget();
        Spine::forget();
        FrameCache::getInstance()->clear();
        TextureCache::getInstance()->removeAll();
        // Must come directly before `use`, so that the list describes this version alone.
        Faults::clear();
        use();
        // Some damage shows only when an animation advances or a node is drawn, not while the file
        // is loaded.
        step(2);
        canvas.draw(scene);
        scene->removeAllChildren();
    }

    // As a member it is created after the `UiTest` part and destroyed before it, so the sizes that
    // it restores are back when the base class cleans up.
    Canvas canvas;
};

TEST_F(DamagedFilesTest, DamagedLayoutsDoNotCrashTheGame) {
    testCorruptVersions("x.csb", layout, [&] {
        // The root and the timeline are used without a check for null, so both functions have to
        // return an object even for a damaged layout.
        Node* root = Layouts::load("x.csb");
        show(root);
        Timeline* timeline = Layouts::timeline("x.csb");
        root->runAction(timeline);
        timeline->play(0, isLoop);
    });
}

TEST_F(DamagedFilesTest, DamagedSheetsDoNotCrashTheGame) {
    testCorruptVersions("x.plist", sheet, [&] {
        FrameCache::getInstance()->addSheet("x.plist");
        show(Sprite::create("gem"));
    });
}

TEST_F(DamagedFilesTest, DamagedSkeletalAnimationsDoNotCrashTheGame) {
    // Takes both names, so that one file can be damaged while its partner stays intact.
    auto play = [this](const std::string& json, const std::string& atlas) {
        Spine* spine = Spine::create(folder + json, folder + atlas);
        if (spine) spine->playForever("burst");
        show(spine);
    };
    testCorruptVersions("x.json", skeleton, [&] { play("x.json", "whole.atlas"); });
    testCorruptVersions("x.atlas", sheet, [&] { play("whole.json", "x.atlas"); });
}

TEST_F(DamagedFilesTest, DamagedParticleEffectsDoNotCrashTheGame) {
    testCorruptVersions("x.plist", particles, [&] { show(Particle::create("x.plist")); });
}

TEST_F(DamagedFilesTest, DamagedBitmapFontsDoNotCrashTheGame) {
    testCorruptVersions("x.fnt", font, [&] { show(BitmapLabel::create("x.fnt", "0é")); });
}

TEST_F(DamagedFilesTest, DamagedPicturesDoNotCrashTheGame) {
    SDL_Surface* picture = SDL_CreateRGBSurfaceWithFormat(0, 24, 16, 32, SDL_PIXELFORMAT_RGBA32);
    // Treats the pixels as one block, which works because a row of 24 pixels of 4 bytes has no
    // padding. The squares give an uneven pattern: 0, 1, 4, 9 up to 225, then 256 wraps to 0.
    for (int i = 0; i < 24 * 16 * 4; ++i)
        static_cast<uint8_t*>(picture->pixels)[i] = static_cast<uint8_t>(i * i);
    IMG_SavePNG(picture, (folder + "a.png").c_str());
    IMG_SaveJPG(picture, (folder + "a.jpg").c_str(), 90);
    SDL_FreeSurface(picture);
    // Hides the errors that the decoders print. To see the report of a crash, remove both calls that end with
    // "Stderr".
    testing::internal::CaptureStderr();
    // The game detects the format from the content, so the extension may be wrong.
    for (const char* whole : {"a.png", "a.jpg"}) {
        testCorruptVersions("x.png", Files::read(whole), [&] { show(Sprite::create("x.png")); });
    }
    // Ends the capture and discards the text. GoogleTest allows one capture of stderr at a time,
    // so each start needs this call.
    testing::internal::GetCapturedStderr();
}

TEST_F(DamagedFilesTest, DamagedFontsDoNotCrashTheGame) {
    const std::string face = "/usr/share/fonts/truetype/adf/RomandeADFStd-DemiBold.otf";
    const std::string bytes = contentOf(face);
    // Without the font there would be nothing to cut or damage, and the test would pass without
    // testing anything.
    ASSERT_FALSE(bytes.empty()) << face << " is missing.";
    // Characters that the damaged font lacks are taken from the default font. It is loaded again each time,
    // so the test uses a small one.
    std::filesystem::remove(folder + "msyh.ttf");
    // `create_symlink` fails if the name is taken, hence the removal before it. The link leads to
    // the intact font, so only "x.ttf" is damaged.
    std::filesystem::create_symlink(face, folder + "msyh.ttf");
    auto showText = [&] {
        // `attempt` does not forget fonts, so without this call the label could use the face of an
        // earlier version.
        FontFace::forgetAll();
        show(Label::create("Hä, 12", "x.ttf", 20));
    };
    testCorruptVersions("x.ttf", bytes, showText, WhenTruncated::MayBeValid);
    scene->removeAllChildren();
    // Keeps the last damaged face from being used by later tests.
    FontFace::forgetAll();
}

// Names and messages of players can contain anything, and so can translations, which are used as format
// strings.
TEST_F(DamagedFilesTest, DamagedNamesAndMessagesDoNotCrashTheGame) {
    auto showText = [&] {
        // The file itself is the format string. Intact, its placeholders match the three values,
        // but damage can change their types or number. The result then goes through three kinds of
        // text node.
        const std::string words = format(Files::read("x.txt"), 5, "Ann", 2.5);
        show(Label::create(words, "msyh.ttf", 20, {50, 0}));
        EditBox* box = EditBox::create({100, 30});
        box->setText(words);
        show(box);
        RichText* flow = RichText::create({50, 0});
        flow->addText(0, {}, 255, words, "msyh.ttf", 20, RichText::Underline);
        show(flow);
    };
    testCorruptVersions("x.txt", "%02d Gegner für %s:\n你好，世界 %.1f%%", showText,
                        WhenTruncated::MayBeValid);
}

TEST_F(DamagedFilesTest, DamagedSoundsDoNotCrashTheGame) {
    // An ID3 header has ten bytes: "ID3", the version 4, its revision, the flags and four bytes
    // for the size. The five zeros are the revision, the flags and the upper three bytes of the
    // size.
    const std::string tag = "ID3\x04" + std::string(5, '\0') + "\x03tag";  // 3 is the length of "tag"
    const std::string sound = tag + silentFrame() + silentFrame();
    auto play = [&] {
        // `attempt` does not clear sounds, so a cached one would hide the new version.
        Audio::uncache("x.mp3");
        // Stopping at once keeps the sounds of hundreds of versions from adding up to the limit.
        // An invalid id is ignored.
        Audio::stop(Audio::play("x.mp3"));
    };
    testCorruptVersions("x.mp3", sound, play, WhenTruncated::MayBeValid);
}

TEST_F(DamagedFilesTest, DamagedSettingsDoNotCrashTheGame) {
    auto* store = KeyValueStore::getInstance();
    // Has to come before the first use of the store, so that "settings.db" is created in the
    // folder where `attempt` replaces it.
    Files::setWritablePath(folder);
    store->setString("name", "Ann");
    // The file is read next, so the store must have finished writing it.
    store->close();
    std::string whole = Files::read(folder + "settings.db");
    auto use = [&] {
        store->getString("name");
        // Writing as well as reading makes the store change a damaged file. This does not spoil
        // later versions, because each is made from `whole`.
        store->setInt("level", 3);
        // The next attempt replaces the file, so the store must not keep it open. The next access
        // opens it again.
        store->close();
    };
    testCorruptVersions("settings.db", whole, use, WhenTruncated::MayBeValid);
}

}  // namespace
