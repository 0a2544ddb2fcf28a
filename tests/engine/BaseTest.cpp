/*
 * Checks the engine's basic services: formatting, splitting text into characters, weak pointers,
 * notifications, random numbers and time. Tables of cases hold given and expected values where
 * many inputs matter, while the object tests follow what happens when something is deleted or
 * changed in the middle of a call. Faults, observers, random streams and the time zone are global,
 * so a test that depends on one of them sets or clears it first. The notification test expects no
 * observers to be left at its end, so other tests in this program must not leave any registered.
 */
#include <gtest/gtest.h>

#include "engine/base/Clock.h"
#include "engine/base/Faults.h"
#include "engine/base/Format.h"
#include "engine/base/NotificationCenter.h"
#include "engine/base/Random.h"
#include "engine/base/Utf8.h"

using namespace engine;

namespace {

// Records the notifications that it receives. `then` is called inside the notification.
struct Listener : Ref {
    std::vector<Ref*> heard;
    std::function<void()> then;
    // `then` may delete this listener, so the object is recorded before the call and no member may
    // be used after it.
    void hear(Ref* object) {
        heard.push_back(object);
        if (then) then();
    }
};

TEST(Format, FillsPlaceholdersInOrderAndKeepsInvalidOnes) {
    struct Case {
        std::string result, expected;
    };
    // Values are converted to what the placeholder asks for: "%s" accepts 7, and "%d" cuts -7.9 to
    // -7. A placeholder stays as it is if its value does not fit, is missing, or its form is not
    // supported, as with "%n" or a huge width. Surplus values are ignored. For texts, width and
    // precision count characters, not bytes, so "%.2s" keeps two Korean syllables of three bytes
    // each.
    const Case cases[] = {
        {format("%d min %02d s", 3, 7), "3 min 07 s"},
        {format("%.2f%% of %ld", 12.345, 9L), "12.35% of 9"},
        {format("%s beats %s", "Osric", 7), "Osric beats 7"},
        {format("%d gold", "many"), "%d gold"},
        {format("%d and %d", 1), "1 and %d"},
        {format("%n %x %", 5), "%n %x %"},
        {format("%05d|%3s|%5.1f", -42, "a", 2.25), "-0042|  a|  2.2"},
        {format("%123456789d", 1), "%123456789d"},
        {format("%99999999999d", 1), "%99999999999d"},
        {format("%.1d|%d|%d", 2.9, -7.9, -0.5), "2|-7|0"},
        {format("%.2s|%3s", "한국어", "中"), "한국|  中"},
        {format("no place", 1, 2), "no place"},
        {format("%lu", 8), "8"},
    };
    for (const Case& c : cases) EXPECT_EQ(c.result, c.expected);
    // 309 digits before the point, the point and 99 digits after it make 409, so the result must
    // not depend on a small fixed buffer.
    EXPECT_EQ(format("%.99f", 1e308).size(), 409u);
    // 1e30 has 31 digits and fits no integer type, so it cannot simply be cast.
    EXPECT_EQ(format("%d", 1e30).size(), 31u);
}

TEST(Format, ReportsAPlaceholderWithoutAValue) {
    // The list is shared, and the invalid placeholders of other tests may have left entries in it.
    Faults::clear();
    format("%d of %d", 1, 2);
    EXPECT_TRUE(Faults::list().empty());
    format("%d of %d", 1);
    ASSERT_EQ(Faults::list().size(), 1u);
    EXPECT_EQ(Faults::list()[0].name, "%d of %d");
    Faults::clear();
}

TEST(Utf8, SplitsTextIntoVisibleCharacters) {
    struct Case {
        const char* what;
        std::vector<std::string> characters;
    };
    // Each inner string must count as one character. Flags are pairs of letters, so the third,
    // single one stands alone. An invalid byte counts as one character, and an accent does not
    // attach to a control character such as a backspace.
    const Case cases[] = {
        {"plain", {"a", "é", "中", " "}},
        {"accents by themselves", {"e\u0301", "o\u0302\u0323", "x"}},
        {"flags", {"🇩🇪", "🇫🇷", "🇩"}},
        {"a family, a thumb, a key", {"👩‍👩‍👧", "👍🏽", "1️⃣", "❤️", "☀"}},
        {"Korean, whole and in pieces", {"한", "\u1112\u1161\u11ab", "글"}},
        {"broken bytes", {"\x80", "\xff", "a"}},
        {"signs of the keyboard", {"\b", "\u0301", "\n", "b"}},
    };
    for (const Case& c : cases) {
        std::string text;
        for (const std::string& character : c.characters) text += character;
        EXPECT_EQ(countGraphemes(text), static_cast<int>(c.characters.size())) << c.what;
        // `rest` points into `text` and shrinks from the front, so it must be used up before
        // `dropLastGrapheme` changes `text`.
        std::string_view rest = text;
        for (const std::string& character : c.characters) EXPECT_EQ(takeGrapheme(rest), character) << c.what;
        dropLastGrapheme(text);
        EXPECT_EQ(countGraphemes(text), static_cast<int>(c.characters.size()) - 1) << c.what;
    }
}

TEST(Utf8, JoinsTheSurrogatePairsOfJava) {
    // Java's modified UTF-8 writes each half of a surrogate pair as three bytes. The first text is
    // U+1F600 as the halves D83D and DE00, the second is the highest code point, U+10FFFF.
    const std::string smile = "\xed\xa0\xbd\xed\xb8\x80", last = "\xed\xaf\xbf\xed\xbf\xbf";
    // `joined` is returned and `left` stays in the text. A first half at the very end stays there,
    // since its partner may still arrive. Halves that can no longer find a partner are passed on
    // unchanged.
    const struct {
        std::string given, joined, left;
    } cases[] = {
        {"a" + smile + "é" + last + "한", "a😀é\U0010ffff한", ""},
        {"😀", "😀", ""},
        {"ab" + smile.substr(0, 3), "ab", smile.substr(0, 3)},
        {smile.substr(0, 3) + "a", smile.substr(0, 3) + "a", ""},
        {smile.substr(3), smile.substr(3), ""},
    };
    for (const auto& one : cases) {
        std::string text = one.given;
        EXPECT_EQ(takeJavaText(text), one.joined) << one.given;
        EXPECT_EQ(text, one.left) << one.given;
    }
}

TEST(WeakPtr, IsNullAsSoonAsTheDestructorRuns) {
    struct Watched : Ref {
        WeakPtr<Watched>* watcher = nullptr;
        bool seenWhileDying = true;
        bool* report = nullptr;
        // This body runs before the destructor of `Ref`, so clearing weak pointers there would be
        // too late.
        ~Watched() override { *report = watcher->get() != nullptr; }
    };
    // Starts as true, so the test also fails if `release` does not run the destructor.
    bool seen = true;
    auto* object = new Watched;
    WeakPtr<Watched> weak = object;
    WeakPtr<Watched> copy = weak;
    object->watcher = &weak;
    object->report = &seen;
    EXPECT_EQ(copy.get(), object);
    object->release();
    EXPECT_FALSE(seen);
    EXPECT_EQ(copy.get(), nullptr);
}

TEST(Notifications, ArriveInOrderEvenIfTheObserversChange) {
    auto* center = NotificationCenter::getInstance();
    auto* a = new Listener;
    auto* b = new Listener;
    auto* late = new Listener;
    center->addObserver(a, &Listener::hear, "bell");
    center->addObserver(b, &Listener::hear, "bell");
    // `a` is called first and changes the list while the notification is under way: `b` must be
    // skipped although it was registered at the start, and `late` must wait.
    a->then = [&] {
        center->addObserver(late, &Listener::hear, "bell");  // receives only the next notification
        center->removeAllObservers(b);                       // receives no more notifications
        // Has to stay the last statement, because it destroys the function that is running,
        // together with its captures.
        a->then = nullptr;
    };
    center->postNotification("bell", numberAsObject(7));
    EXPECT_EQ(objectAsNumber(a->heard.at(0)), 7);
    EXPECT_TRUE(b->heard.empty());
    EXPECT_TRUE(late->heard.empty());

    late->then = [&] { late->release(); };  // deleted inside its own notification
    center->postNotification("bell");
    center->postNotification("bell");
    // One call for each of the three posts. The third one must no longer reach `late`, which was
    // deleted during the second.
    EXPECT_EQ(a->heard.size(), 3u);
    a->release();
    b->release();
    // `a` and `late` were never removed by hand, so deleting an observer must also unregister it.
    EXPECT_EQ(center->observers(), 0);
}

TEST(Random, GivesTheSameNumbersOnEveryMachine) {
    Random::srand48(1);
    // The numbers that the POSIX functions of the same names give for seed 1.
    EXPECT_EQ(Random::lrand48(), 89400484);
    EXPECT_EQ(Random::lrand48(), 976015093);
    Random::seed(5);
    uint32_t bits = Random::arc4random();
    // Drawn between two numbers of the main stream. If it used that stream, `next` would differ
    // from the second number after seeding again.
    Random::forEffects(0, 1);
    uint32_t next = Random::arc4random();
    Random::seed(5);
    EXPECT_EQ(Random::arc4random(), bits);
    EXPECT_EQ(Random::arc4random(), next);  // `look` does not affect the other streams
}

TEST(Clock, ConvertsTimesToTheLocalTimeZone) {
    const long moment = timeFromText("2026-05-04 09:30:00");
    // The text is read as UTC, whatever the time zone of the machine.
    EXPECT_EQ(moment, 1777887000);
    EXPECT_EQ(timeFromText("tomorrow"), 0);
    // POSIX zone texts count hours west of Greenwich, so "HST10" is ten hours behind UTC and shows
    // the evening before, while "NZST-12" is twelve hours ahead.
    const std::pair<const char*, const char*> places[] = {{"UTC0", "2026.05.04 09:30:00"},
                                                          {"HST10", "2026.05.03 23:30:00"},
                                                          {"NZST-12", "2026.05.04 21:30:00"}};
    for (const auto& [zone, shown] : places) {
        setenv("TZ", zone, 1);
        tzset();
        EXPECT_EQ(timeToText(moment, "%Y.%m.%d %H:%M:%S"), shown) << zone;
    }
    // Otherwise later tests in this process would run in the last of these zones.
    unsetenv("TZ");
    tzset();
}

}  // namespace
