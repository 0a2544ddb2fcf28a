// Player names. They are unique and permanent. Invisible characters are refused, because two different names
// could otherwise look the same.
#include "rules/Names.h"

#include <algorithm>
#include <span>
#include <string_view>

#include "rules/Mails.h"

namespace {

constexpr std::size_t maxLength = 15;  // in code points
constexpr int suggestions = 10;

// The first and the last code point of a range.
using Range = std::pair<char32_t, char32_t>;

bool isIn(char32_t character, std::span<const Range> ranges) {
    return std::ranges::any_of(ranges, [character](const Range& range) {
        return character >= range.first && character <= range.second;
    });
}

// Characters that are invisible, look like a space, or change the direction of the text.
constexpr Range invalidCharacters[] = {
    {0, 0x1f},           // control characters
    {0x7f, 0x9f},        // more control characters
    {0xd800, 0xf8ff},    // surrogates and characters for private use
    {0xfff0, 0xfffd},    // special characters
    {0xe0000, 0xe0fff},  // tags
    // spaces and characters that look like one
    {0xa0, 0xa0},
    {0x115f, 0x1160},
    {0x1680, 0x1680},
    {0x2000, 0x200a},
    {0x2028, 0x2029},
    {0x202f, 0x202f},
    {0x205f, 0x205f},
    {0x2800, 0x2800},
    {0x3000, 0x3000},
    {0x3164, 0x3164},
    {0xffa0, 0xffa0},
    // invisible characters, also those that change the direction of the text
    {0xad, 0xad},
    {0x34f, 0x34f},
    {0x61c, 0x61c},
    {0x17b4, 0x17b5},
    {0x180b, 0x180f},
    {0x200b, 0x200c},
    {0x200e, 0x200f},
    {0x202a, 0x202e},
    {0x2060, 0x206f},
    {0xfeff, 0xfeff},
    // The client replaces the text between two of these.
    {'&', '&'},
};

// Symbols and emoji.
constexpr Range emoji[] = {
    {0x2190, 0x2bff},
    {0x1f000, 0x1faff},
    // four emoji among the Chinese and Japanese symbols: 〰️, 〽️, ㊗️ and ㊙️
    {0x3030, 0x3030},
    {0x303d, 0x303d},
    {0x3297, 0x3297},
    {0x3299, 0x3299},
};
// The zero-width joiner combines two emoji, and a variation selector changes the look of one. Next to
// letters, both would be invisible, so they are only valid after an emoji.
constexpr char32_t joiner = 0x200d;
constexpr Range variationSelectors[] = {{0xfe00, 0xfe0f}};

// Returns the code points of a valid UTF-8 text.
std::u32string codePoints(const std::string& text) {
    std::u32string result;
    for (const char byte : text) {
        const auto bits = static_cast<unsigned char>(byte);
        const bool isContinuation = (bits & 0xC0) == 0x80;
        if (isContinuation) {
            if (!result.empty()) result.back() = (result.back() << 6) | (bits & 0x3F);
        } else if (bits < 0x80) {
            result += bits;
        } else {
            const int payload = bits < 0xE0 ? 0x1F : bits < 0xF0 ? 0x0F : 0x07;
            result += static_cast<char32_t>(bits & payload);
        }
    }
    return result;
}

// True if a name may contain `character` directly after `before`, which is 0 for the first character.
// Selectors and joiners are only valid in sequences such as "emoji, selector, joiner, emoji".
bool mayFollow(char32_t before, char32_t character) {
    if (isIn(character, variationSelectors)) return isIn(before, emoji);
    if (character == joiner) return isIn(before, emoji) || isIn(before, variationSelectors);
    if (isIn(character, invalidCharacters)) return false;
    return before != joiner || isIn(character, emoji);
}

bool isValidName(const std::string& name) {
    const std::u32string characters = codePoints(name);
    char32_t before = 0;
    for (const char32_t character : characters) {
        if (!mayFollow(before, character)) return false;
        before = character;
    }
    return !characters.empty() && characters.size() <= maxLength && characters.back() != joiner;
}

}  // namespace

std::string withoutOuterBlanks(const std::string& text) {
    const std::size_t first = text.find_first_not_of(' ');
    return first == std::string::npos ? "" : text.substr(first, text.find_last_not_of(' ') - first + 1);
}

// Suggests names from the table that are not taken yet. If there are not enough, adds numbers to them.
void getNames(Turn& turn) {
    const std::vector<std::string> all = turn.tables.server("names").texts();
    Json suggested = Json::list();
    const auto suggest = [&](const std::string& name) {
        if (!turn.store.isNameTaken(name)) suggested.add(name);
    };
    std::vector<std::string> untried = all;
    while (suggested.size() < suggestions && !untried.empty()) {
        const std::string name = turn.dice.pick(untried);
        std::erase(untried, name);
        suggest(name);
    }
    while (suggested.size() < suggestions)  // terminates, because few numbered names are taken
        suggest(turn.dice.pick(all) + std::to_string(turn.dice.between(2, 9999)));
    turn.data.set("names", std::move(suggested));
}

void initCharacter(Turn& turn) {
    const std::string name = withoutOuterBlanks(turn.text("name"));
    const int picture = turn.integer("picture");
    require(turn.player.name.empty(), "You have a name already.");
    require(isValidName(name), "This name cannot be used. Plain letters work best.");
    require(picture == 0 || picture == 1, "There is no such portrait.");
    require(!turn.store.isNameTaken(name), "Somebody else has this name. Try another one.");
    turn.player.name = name;
    turn.player.picture = picture;
    turn.update.set("name", name).set("picture", picture);
    sendMail(turn, "welcome");
}

// The client can send this request, but names are permanent, so the server always refuses it.
void rename(Turn&) {
    throw Refusal("You have a name already, and it is yours for good.");
}
