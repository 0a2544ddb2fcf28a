/*
 * Stands in for the two chest pop-ups with a message box; the arguments have no influence on it.
 */
#include "Pending/PlainPopup.h"
#include "UI/Chests/ChestBoxShow.h"
#include "UI/Chests/ChestDeblockLayer.h"

ChestBoxShow* ChestBoxShow::create(const std::string&) {
    return plainPopup<ChestBoxShow>("A chest");
}

ChestDeblockLayer* ChestDeblockLayer::create(int, int, const ChestData&) {
    return plainPopup<ChestDeblockLayer>("A chest");
}
