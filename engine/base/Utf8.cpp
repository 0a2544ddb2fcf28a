#include "engine/base/Utf8.h"

#include <cstdint>

namespace engine {

size_t characterLength(std::string_view text) {
    size_t end = 1;
    while (end < text.size() && !beginsCharacter(text[end])) ++end;
    return end;
}

std::string_view takeCharacter(std::string_view& text) {
    std::string_view character = text.substr(0, characterLength(text));
    text.remove_prefix(character.size());
    return character;
}

std::u32string readUtf8(std::string_view text) {
    std::u32string result;
    result.reserve(text.size());
    for (size_t i = 0; i < text.size();) {
        auto byte = static_cast<uint8_t>(text[i++]);
        int more = byte < 0x80                   ? 0
                   : byte >= 0xc2 && byte < 0xe0 ? 1
                   : (byte & 0xf0) == 0xe0       ? 2
                   : byte >= 0xf0 && byte < 0xf5 ? 3
                                                 : -1;
        char32_t character = more <= 0 ? byte : byte & (0x3f >> more);
        int left = more;
        for (; left > 0 && i < text.size() && !beginsCharacter(text[i]); --left) {
            character = character << 6 | (static_cast<uint8_t>(text[i++]) & 0x3f);
        }
        constexpr char32_t least[] = {0, 0x80, 0x800, 0x10000};
        bool good =
            left == 0 && character >= least[more] && character <= 0x10ffff && (character & ~0x7ffu) != 0xd800;
        result += good ? character : U'\ufffd';
    }
    return result;
}

}  // namespace engine
