/*
 * Creates the shared command record on first use and keeps it.
 */
#include "CoreFight/CommandData.h"

CommandData* CommandData::getInstance() {
    static auto* data = new CommandData;
    return data;
}
