#include "Parse/ConfigTable.h"

#include "Parse/Json.h"
#include "engine/base/Log.h"

Json ConfigTable::json(const char* file, const char* function, int line) const {
    if (!parsed) {
        parsed = std::make_shared<const JsonDocument>(name, text);
        if (!parsed->isWhole()) {
            engine::log("%s function:%s line:%d", file, function, line);
        }
    }
    return parsed->root();
}
