#include "CoreFight/PlayLayer.h"
#include "Platform/PlatformTools.h"
#include "SystemManager.h"
#include "UI/HelpUILayer/TIPLayer.h"
#include "UI/Hub/SystemSettiing.h"
#include "UI/ScreenTools.h"
#include "engine/base/NotificationCenter.h"

// Registers the messages that the rest of the game sends to a battle.
void PlayLayer::initObserver() {
    struct Command {
        const char* name;
        void (PlayLayer::*handler)(Ref*);
    };
    static constexpr Command commands[] = {
        {"cmd_refresh", &PlayLayer::refreshUI},
        {"cmd_refreshAndremove", &PlayLayer::refreshUIAndRemove},
        {"cmd_dishurt", &PlayLayer::Sign_Hurt},
        {"cmd_changeright", &PlayLayer::changeRightStart},
        {"cmd_ailogic", &PlayLayer::AILogic},
        {"cmd_changegamestage", &PlayLayer::changeGameStage},
        {"cmd_pvp_resettime", &PlayLayer::resetTime},
        {"cmd_pvp_resetmytime", &PlayLayer::DisplayMytime},
        {"cmd_pvp_resetenemytime", &PlayLayer::DisplayEnerytime},
        // The dark layer behind a skill appears, fades out, and is removed.
        {"cmd_skilleffectstart", &PlayLayer::openbackground},
        {"cmd_skilleffectfades", &PlayLayer::fadeDimLayer},
        {"cmd_skilleffectover", &PlayLayer::closebackground},
        {"cmd_updatetargetzorder", &PlayLayer::updateZorder},
        {"cmd_skilleffect_enhance_attack", &PlayLayer::cardEffect_Enhance_attack},
        {"cmd_sskilleffect_enhance_arror", &PlayLayer::cardEffect_Enhance_arror},
        {"cmd_skilleffect_enhance_hp", &PlayLayer::cardEffect_Enhance_hp},
        {"cmd_skilleffect_enhance_magic", &PlayLayer::cardEffect_Enhance_magic},
        {"cmd_skilleffect_enhance_power", &PlayLayer::cardEffect_Enhance_power},
        {"cmd_skilleffect_weaken_attack", &PlayLayer::cardEffect_Weaken_attack},
        {"cmd_sskilleffect_weaken_arror", &PlayLayer::cardEffect_Weaken_arror},
        {"cmd_skilleffect_weaken_hp", &PlayLayer::cardEffect_Weaken_hp},
        {"cmd_skilleffect_weaken_magic", &PlayLayer::cardEffect_Weaken_magic},
        {"cmd_updatebuffer", &PlayLayer::updateBuffer},
        {"cmd_movecell", &PlayLayer::MoveCell},
        {"cmd_updateturn", &PlayLayer::DisplayTurn},
        {"cmd_enemyfightskill", &PlayLayer::SkillAtionStateEnemy},
        {"cmd_pvpchangeturn", &PlayLayer::PvpChangeTurn},
        {"cmd_actioncheck", &PlayLayer::actionCheck},
        {"cmd_synpvpdata", &PlayLayer::SynPVPData},
        {"cmd_changetirggerstage", &PlayLayer::armyTrigger},
        {"cmd_changeturnstage", &PlayLayer::updateTurnStage},
        {"cmd_rebulidtable", &PlayLayer::PVPWashingUpAllSushiSprite},
        {"cmd_endfight", &PlayLayer::EndGame},
        {"cmd_connecterrornotback", &PlayLayer::reportRefused},
        {"cmd_refusalread", &PlayLayer::refusalRead},
        {"cmd_pvpnonrealend", &PlayLayer::pvpNonRealEnd},
        {"cmd_shakealllayer", &PlayLayer::ScreenVibrationEffectcy},
        {"cmd_hasbreaknet", &PlayLayer::hasBreakNet},
        {"cmd_fightremovedeadcard", &PlayLayer::CardDeadAtcion},
        {"cmd_fightWinLayer", &PlayLayer::winLayerShow},
        {"cmd_fightLoseLayer", &PlayLayer::loseLayerShow},
        {"CMD_challengeFightEnenyQuit", &PlayLayer::enenyQuitFight},
        {"cmd_createCardIn", &PlayLayer::CreateCardByNotifation},
        {"cmd_displayExtrahuihe", &PlayLayer::displayEeaihuiheEffect},
        {"cmd_cardFloatShow", &PlayLayer::cardFloatShow},
        {"cmd_cardRemoveFloatShow", &PlayLayer::cardRemoveFloatShow},
        {"CMD_BackToArmLayer", &PlayLayer::backToArmylayer},
    };
    for (const Command& command : commands) {
        NotificationCenter::getInstance()->addObserver(this, command.handler, command.name);
    }
}

void PlayLayer::SettingLayerShow(Ref*) {
    playClick();
    auto* system = SystemManager::getInstance();
    if (!isFightActive || system->settingsLayer) return;
    SystemSettiing* settings = SystemSettiing::create();
    system->settingsLayer = settings;
    settings->ADDUITarget({this, &PlayLayer::QuitGame});
    constexpr int aboveEverythingZ = 100000;
    addChild(settings, aboveEverythingZ);
}

// The connection of a duel is lost, so the battle is over.
void PlayLayer::backToArmylayer(Ref*) {
    if (isBackToLogin) return;
    isBackToLogin = true;
    CreateTIPLayer(textOf("key827"), {this, &PlayLayer::backToArmylayerBack}, TIPLayer::Ok, nullptr);
}

void PlayLayer::backToArmylayerBack(Ref*) {
    PlatformTools::getInstance()->compelToLoad();
}
