// The mail box. A mail is named by its place in the list that the server sent last.
#include "NetWork/RequestData.h"
#include "NetWork/RequestText.h"
#include "Parse/CGameData.h"
#include "Parse/Json.h"
#include "engine/base/NotificationCenter.h"

void RequestData::send_queryMailList() {
    send(RequestKind::MailList, fromPlayer());
}

void RequestData::parse_MailList(Json json) {
    if (!json["mails"].isArray()) return;
    CGameData* game = CGameData::getInstance();
    game->mailList.clear();
    for (Json one : json["mails"].items()) {
        MailData& mail = game->mailList.emplace_back();  // odd ones too: they keep the others' places
        mail.award = game->GetAwardJsonToItemMap(one["award"]);
        one.get("sender", mail.sender);
        one.get("title", mail.title);
        one.get("content", mail.content);
        one.get("has_read", mail.hasRead);
        one.get("expired_time", mail.expiredTime);
        one.get("type", mail.type);
        one.get("create_time", mail.createTime);
    }
    post("mail_list");
}

// Nothing waits for this reply; it only takes the red dot away.
void RequestData::send_readMail(int index) {
    send(RequestKind::None, fromPlayer().add("mail_index", std::to_string(index)), "api/mail/read");
}

void RequestData::send_getMail(int index) {
    send(RequestKind::MailAward, fromPlayer().add("mail_index", index));
}

void RequestData::parse_getMail(Json) {
    post("mail_get");
}
