// Formatting text with placeholders, and handling UTF-8.
#include <gtest/gtest.h>

#include "engine/base/Faults.h"
#include "engine/base/Format.h"
#include "engine/base/Utf8.h"

using namespace engine;

namespace {

TEST(Format, FillsPlaceholdersInOrderAndKeepsInvalidOnes) {
    struct Case {
        const char* what;
        std::string result, expected;
    };
    // A placeholder whose value is missing or does not fit stays in the text as it is. The 2.25
    // lies exactly between two results and is rounded to the even digit, 2.2. A width includes the
    // sign, so -42 gets only two zeros to fill five places.
    const Case cases[] = {
        {"leading zeros", format("%d min %02d s", 3, 7), "3 min 07 s"},
        {"decimals and a percent sign", format("%.2f%% of %ld", 12.345, 9L), "12.35% of 9"},
        {"a number for a text", format("%s beats %s", "Osric", 7), "Osric beats 7"},
        {"a text for a number", format("%d gold", "many"), "%d gold"},
        {"a missing value", format("%d and %d", 1), "1 and %d"},
        {"a value too many", format("no place", 1, 2), "no place"},
        {"unknown placeholders", format("%n %x %", 5), "%n %x %"},
        {"widths", format("%05d|%3s|%5.1f", -42, "a", 2.25), "-0042|  a|  2.2"},
        {"a huge width", format("%123456789d", 1), "%123456789d"},
        {"a width that is no int", format("%99999999999d", 1), "%99999999999d"},
        {"whole numbers have no decimals", format("%d|%d|%.1d", -7.9, -0.5, 2.9), "-7|0|2"},
        {"widths count characters, not bytes", format("%.2s|%3s", "한국어", "中"), "한국|  中"},
        {"an unsigned number", format("%lu", 8), "8"},
    };
    for (const Case& c : cases) EXPECT_EQ(c.result, c.expected) << c.what;
}

TEST(Format, DoesNotCutLongNumbers) {
    EXPECT_EQ(format("%.99f", 1e308).size(), 309u + 1 + 99) << "digits, the point and decimals";
    // 1e30 has 31 digits, far more than a 64-bit integer can hold, so the value must not be
    // converted to one on the way.
    EXPECT_EQ(format("%d", 1e30).size(), 31u);
}

TEST(Format, ReportsAPlaceholderWithoutAValue) {
    // Other tests may have left reports, such as the one above that formats "%d and %d" with a
    // single value.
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
    // Each case lists the characters that must be found again once they are joined. Five flag
    // letters give two flags and a single letter. An invalid byte counts as a character of its
    // own, and so does an accent after a control character, because it has nothing to sit on.
    const Case cases[] = {
        {"plain", {"a", "é", "中", " "}},
        {"accents by themselves", {"e\u0301", "o\u0302\u0323", "x"}},
        {"flags", {"🇩🇪", "🇫🇷", "🇩"}},
        {"a family, a thumb, a key", {"👩‍👩‍👧", "👍🏽", "1️⃣", "❤️", "☀"}},
        {"heads that nod or shake", {"🙂\u200d↕\ufe0f", "🙂\u200d↔\ufe0f"}},
        {"Korean, whole and in pieces", {"한", "\u1112\u1161\u11ab", "글"}},
        {"broken bytes", {"\x80", "\xff", "a"}},
        {"control characters", {"\b", "\u0301", "\n", "b"}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.what);
        std::string text;
        for (const std::string& character : c.characters) text += character;
        EXPECT_EQ(countGraphemes(text), static_cast<int>(c.characters.size()));
        // `takeGrapheme` shortens only this view, so `text` is still whole when its last character
        // is dropped.
        std::string_view rest = text;
        for (const std::string& character : c.characters) EXPECT_EQ(takeGrapheme(rest), character);
        dropLastGrapheme(text);
        EXPECT_EQ(countGraphemes(text), static_cast<int>(c.characters.size()) - 1);
    }
}

// Java encodes the two surrogates of an emoji separately. They can arrive in two texts, so `takeJavaText`
// leaves a first surrogate at the end of a text for the next call.
TEST(Utf8, JoinsSurrogatePairsFromJava) {
    // The halves are U+D83D and U+DE00, in three bytes each. Together they give 0x10000 + 0x3D *
    // 0x400 + 0x200 = U+1F600, which normal UTF-8 writes in four bytes.
    const std::string firstHalf = "\xed\xa0\xbd", secondHalf = "\xed\xb8\x80", smile = firstHalf + secondHalf;
    const std::string lastCharacter = "\xed\xaf\xbf\xed\xbf\xbf";
    struct Case {
        const char* what;
        std::string given, joined;
        std::string left = "";  // for the next call
    };
    // Only a first half at the very end is held back, since its partner may still come. Anywhere
    // else a single half stays in the text unchanged. The Korean syllable also begins with the
    // byte ED, so that byte alone does not mark a surrogate.
    const Case cases[] = {
        {"whole pairs", "a" + smile + "é" + lastCharacter + "한", "a😀é\U0010ffff한"},
        {"an emoji in normal UTF-8", "😀", "😀"},
        {"a first half at the end", "ab" + firstHalf, "ab", firstHalf},
        {"a first half without a second one", firstHalf + "a", firstHalf + "a"},
        {"a second half without a first one", secondHalf, secondHalf},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.what);
        std::string text = c.given;
        EXPECT_EQ(takeJavaText(text), c.joined);
        EXPECT_EQ(text, c.left);
    }
}

}  // namespace
