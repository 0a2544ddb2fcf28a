#include "CoreFight/PlayLayer.h"
#include "Platform/PlatformTools.h"
#include "SystemManager.h"
#include "UI/HelpUILayer/TIPLayer.h"
#include "UI/Hub/SystemSettiing.h"
#include "UI/ScreenTools.h"
#include "engine/base/NotificationCenter.h"

// The messages that the battle receives, and two dialogs: the settings, and the loss of a duel's connection.

// Connects each message with its handler. The comments in the table say what the handler does.
void PlayLayer::initObserver() {
    struct Command {
        const char* name;
        void (PlayLayer::*handler)(Ref*);
    };
    static constexpr Command commands[] = {
        // Turns
        {"cmd_changegamestage", &PlayLayer::changeGameStage},
        {"cmd_updateturn", &PlayLayer::DisplayTurn},        // starts a turn that has waited for a death
        {"cmd_changeright", &PlayLayer::changeRightStart},  // uses up the action of the side
        {"cmd_displayExtrahuihe", &PlayLayer::displayEeaihuiheEffect},  // announces an extra turn
        {"cmd_ailogic", &PlayLayer::AILogic},                           // asks the computer for a move
        // Skills that wait for an event or for a moment of a turn
        {"cmd_changetirggerstage", &PlayLayer::armyTrigger},
        {"cmd_changeturnstage", &PlayLayer::updateTurnStage},
        // Skills. The dark layer behind them appears, fades out, and is removed.
        {"cmd_enemyfightskill", &PlayLayer::SkillAtionStateEnemy},
        {"cmd_skilleffectstart", &PlayLayer::openbackground},
        {"cmd_skilleffectfades", &PlayLayer::fadeDimLayer},
        {"cmd_skilleffectover", &PlayLayer::closebackground},
        {"cmd_refreshAndremove", &PlayLayer::refreshUIAndRemove},  // clears the gems that a skill has marked
        {"cmd_refresh", &PlayLayer::refreshUI},                    // redraws cards and gems
        // Cards
        {"cmd_dishurt", &PlayLayer::Sign_Hurt},  // shows damage
        {"cmd_fightremovedeadcard", &PlayLayer::CardDeadAtcion},
        {"CMD_challengeFightEnenyQuit", &PlayLayer::enenyQuitFight},  // lets an enemy run away
        {"cmd_createCardIn", &PlayLayer::CreateCardByNotifation},
        {"cmd_cardFloatShow", &PlayLayer::cardFloatShow},
        {"cmd_cardRemoveFloatShow", &PlayLayer::cardRemoveFloatShow},
        {"cmd_updatetargetzorder", &PlayLayer::updateZorder},  // draws a flying card in front
        {"cmd_shakealllayer", &PlayLayer::ScreenVibrationEffectcy},
        // Animations for changed values of cards
        {"cmd_skilleffect_enhance_attack", &PlayLayer::cardEffect_Enhance_attack},
        {"cmd_sskilleffect_enhance_arror", &PlayLayer::cardEffect_Enhance_arror},
        {"cmd_skilleffect_enhance_hp", &PlayLayer::cardEffect_Enhance_hp},
        {"cmd_skilleffect_enhance_magic", &PlayLayer::cardEffect_Enhance_magic},
        {"cmd_skilleffect_enhance_power", &PlayLayer::cardEffect_Enhance_power},
        {"cmd_skilleffect_weaken_attack", &PlayLayer::cardEffect_Weaken_attack},
        {"cmd_sskilleffect_weaken_arror", &PlayLayer::cardEffect_Weaken_arror},
        {"cmd_skilleffect_weaken_hp", &PlayLayer::cardEffect_Weaken_hp},
        {"cmd_skilleffect_weaken_magic", &PlayLayer::cardEffect_Weaken_magic},
        // Duels: the clock
        {"cmd_pvp_resettime", &PlayLayer::resetTime},
        {"cmd_pvp_resetmytime", &PlayLayer::DisplayMytime},
        {"cmd_pvp_resetenemytime", &PlayLayer::DisplayEnerytime},
        // Duels: the commands of the opponent's device
        {"cmd_pvpchangeturn", &PlayLayer::PvpChangeTurn},
        {"cmd_movecell", &PlayLayer::MoveCell},                        // repeats a swap
        {"cmd_updatebuffer", &PlayLayer::updateBuffer},                // repeats changes of statuses
        {"cmd_synpvpdata", &PlayLayer::SynPVPData},                    // compares the values of all cards
        {"cmd_rebulidtable", &PlayLayer::PVPWashingUpAllSushiSprite},  // repeats a shuffle
        // The end of the battle
        {"cmd_endfight", &PlayLayer::EndGame},  // shows the result after the server's reply
        {"cmd_fightWinLayer", &PlayLayer::winLayerShow},
        {"cmd_fightLoseLayer", &PlayLayer::loseLayerShow},
        {"cmd_connecterrornotback", &PlayLayer::reportRefused},  // continues after a rejected report
        {"cmd_refusalread", &PlayLayer::refusalRead},            // reports a decided battle again
        {"CMD_BackToArmLayer", &PlayLayer::backToArmylayer},     // ends a duel that has lost its connection
        // At the moment, nothing sends these.
        {"cmd_actioncheck", &PlayLayer::actionCheck},
        {"cmd_hasbreaknet", &PlayLayer::hasBreakNet},
        {"cmd_pvpnonrealend", &PlayLayer::pvpNonRealEnd},
    };
    for (const Command& command : commands) {
        NotificationCenter::getInstance()->addObserver(this, command.handler, command.name);
    }
}

// --- Dialogs

// True while a challenge room shows a line of its story.
bool PlayLayer::isRoomTalking() const {
    return SystemManager::getInstance()->dialogue != nullptr;
}

// Opens the settings, where the player can also leave the battle.
void PlayLayer::SettingLayerShow(Ref*) {
    playClick();
    const bool areSettingsOpen = SystemManager::getInstance()->settingsLayer != nullptr;
    if (!isFightActive || areSettingsOpen) return;
    SystemSettiing* settings = SystemSettiing::create();
    settings->ADDUITarget({this, &PlayLayer::QuitGame});
    constexpr int aboveEverythingZ = 100000;
    addChild(settings, aboveEverythingZ);
}

// The connection of a duel is lost, so the battle is over. `HelperPVP` reports this every two seconds, but
// one message box is enough. After it, the player has to log in again.
void PlayLayer::backToArmylayer(Ref*) {
    if (isBackToLogin) return;
    isBackToLogin = true;
    const std::string connectionLost = textOf("key827");  // "... Please log in again."
    CreateTIPLayer(connectionLost, {this, &PlayLayer::backToArmylayerBack}, TIPLayer::Ok);
}

void PlayLayer::backToArmylayerBack(Ref*) {
    PlatformTools::getInstance()->compelToLoad();  // opens the login screen
}
