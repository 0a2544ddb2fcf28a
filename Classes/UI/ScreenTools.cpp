#include "UI/ScreenTools.h"

#include "NetWork/RequestData.h"
#include "Parse/CGameData.h"
#include "Tools/AudioManager.h"

void playSound(const std::string& file) {
    AudioManager::getInstance()->PlaySound(file);
}

void playClick() {
    playSound("common_click.mp3");
}

// Asks the server for the goods. The shop opens when they have arrived.
void openShop(ShopTab::Value tab) {
    CGameData::getInstance()->storeTab = tab;
    RequestData::getInstance()->send_getStoreConfig();
}
