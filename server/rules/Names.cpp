#include "rules/Names.h"

#include <algorithm>

#include "rules/Mails.h"

namespace {

constexpr std::size_t maxLength = 15;  // in code points

// Characters that are invisible, look like a space, or change the direction of the text. With them, two
// different names could look the same.
constexpr std::pair<char32_t, char32_t> invalidCharacters[] = {
    {0, 0x1f},        {'&', '&'},        {0x7f, 0xa0},     {0xad, 0xad},     {0x34f, 0x34f},
    {0x61c, 0x61c},   {0x115f, 0x1160},  {0x1680, 0x1680}, {0x17b4, 0x17b5}, {0x180b, 0x180f},
    {0x2000, 0x200c}, {0x200e, 0x200f},  {0x2028, 0x202f}, {0x205f, 0x206f}, {0x2800, 0x2800},
    {0x3000, 0x3000}, {0x3164, 0x3164},  {0xd800, 0xf8ff}, {0xfeff, 0xfeff}, {0xffa0, 0xffa0},
    {0xfff0, 0xfffd}, {0xe0000, 0xe0fff}};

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

constexpr char32_t zeroWidthJoiner = 0x200d, firstEmoji = 0x2190;

// True for characters that combine or colour emoji. Next to letters, they would be invisible.
bool isJoiner(char32_t sign) {
    return sign == zeroWidthJoiner || (sign >= 0xfe00 && sign <= 0xfe0f);
}

bool isValidName(const std::string& name) {
    char32_t before = 0;
    for (const char32_t sign : codePoints(name)) {
        const bool isInvalid = std::ranges::any_of(invalidCharacters, [sign](const auto& range) {
            return sign >= range.first && sign <= range.second;
        });
        if (isInvalid || (isJoiner(sign) && before < firstEmoji)) return false;
        before = sign;
    }
    return before != 0 && before != zeroWidthJoiner && codePoints(name).size() <= maxLength;
}

}  // namespace

std::string withoutOuterBlanks(const std::string& text) {
    const std::size_t first = text.find_first_not_of(' ');
    return first == std::string::npos ? "" : text.substr(first, text.find_last_not_of(' ') - first + 1);
}

void getNames(Turn& turn) {
    std::vector<std::string> names = turn.tables.server("names").texts();
    Json free = Json::list();
    while (free.size() < 10 && !names.empty()) {
        const std::string name = turn.dice.pick(names);
        std::erase(names, name);
        if (!turn.store.isNameTaken(name)) free.add(name);
    }
    // If the plain names are taken, the suggestions get a number.
    for (const std::vector<std::string> all = turn.tables.server("names").texts(); free.size() < 10;) {
        const std::string name = turn.dice.pick(all) + std::to_string(turn.dice.between(2, 9999));
        if (!turn.store.isNameTaken(name)) free.add(name);
    }
    turn.data.set("names", std::move(free));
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

void rename(Turn&) {
    refuse("You have a name already, and it is yours for good.");
}
