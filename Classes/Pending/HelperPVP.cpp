// There is no line to another player yet: nothing is sent, and nobody answers.
#include "NetWork/HelperPVP.h"

#include "CoreFight/Cards/CardSendData.h"
#include "CoreFight/Cards/Debuff.h"
#include "Parse/Json.h"

HelperPVP::HelperPVP() = default;
HelperPVP::~HelperPVP() = default;

// One object serves the whole run; it is made on the first call and never deleted.
HelperPVP* HelperPVP::getInstance() {
    static auto* line = new HelperPVP;
    return line;
}

void HelperPVP::setUrlPath(bool) {}
// False tells the caller at once that there is no connection. No socket is opened, so none calls
// the handlers at the end.
bool HelperPVP::connect() {
    return false;
}
void HelperPVP::close(bool) {}
void HelperPVP::initNode(Node*) {}
void HelperPVP::delayLogic(float) {}
void HelperPVP::send_heartcheck() {}
void HelperPVP::reqFightEnd(bool, const std::string&) {}
void HelperPVP::reqFightCancal() {}
void HelperPVP::reqSeedArray(Ref*) {}
// The battle commands drop their arguments: a move made here reaches no opponent.
void HelperPVP::fight_command_moveCell(int, int) {}
void HelperPVP::fight_command_moveActionOver(Army*, Army*, const std::map<std::string, int>&) {}
void HelperPVP::fight_synControlRight() {}
void HelperPVP::fight_command_setturnstage() {}
void HelperPVP::fight_changeStage(enum_GameStageType) {}
// The pointers are neither kept nor freed, so the buffs stay with the caller.
void HelperPVP::fight_command_buffUpdate(const std::vector<buffsimple*>&) {}
void HelperPVP::fight_command_fightSkill(int, int, int) {}
void HelperPVP::fight_command_sendRanNum(int) {}
// A move from the other side is not read or applied to the board.
void HelperPVP::fight_command_parsemoveCell(Json) {}
void HelperPVP::onOpen(WebSocket*) {}
void HelperPVP::onMessage(WebSocket*, const char*, size_t, bool) {}
void HelperPVP::onClose(WebSocket*) {}
void HelperPVP::onError(WebSocket*, int) {}
