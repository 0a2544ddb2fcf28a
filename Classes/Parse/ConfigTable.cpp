#include "Parse/ConfigTable.h"

#include "Parse/Json.h"
#include "engine/base/Log.h"

namespace {

// "int CGameData::getCurrentConquerStamina(...)" is called getCurrentConquerStamina.
std::string plainName(std::string function) {
    function = function.substr(0, function.find('('));
    return function.substr(function.find_last_of(": ") + 1);
}

}  // namespace

Json ConfigTable::json(std::source_location asking) const {
    if (!parsed) {
        parsed = std::make_shared<const JsonDocument>(name, text);
        if (!parsed->isWhole()) {
            engine::log("%s function:%s line:%d", asking.file_name(),
                        plainName(asking.function_name()).c_str(), static_cast<int>(asking.line()));
        }
    }
    return parsed->root();
}
