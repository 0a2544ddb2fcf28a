// The flags of the guides that explain single screens. `Guides.h` describes the life cycle of a guide.

#include "UI/Helpers/Guides.h"

#include "Parse/CGameData.h"
#include "UI/NoviceGuide/MaskLayer.h"

bool isGuideUnfinished(const std::string& flag) {
    return CGameData::getInstance()->valueOfNewBieType(flag) > 0;
}

void enableGuide(const std::string& flag) {
    if (isGuideUnfinished(flag)) CGameData::getInstance()->isFunctionGuide = true;
}

bool isGuideEnabled(const std::string& flag) {
    return CGameData::getInstance()->isFunctionGuide && isGuideUnfinished(flag);
}

bool isCurrentGuide(const std::string& flag) {
    return CGameData::getInstance()->guideFlagName == flag && isGuideUnfinished(flag);
}

void continueGuide(const std::string& flag) {
    if (isGuideUnfinished(flag)) MaskLayer::getInstance()->MaskCallbackTarget();
}
