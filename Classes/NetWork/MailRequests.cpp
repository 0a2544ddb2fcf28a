// Requests for the mailbox. They identify a mail by its index in the last list from the server.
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
        // Invalid entries are added, too, so that the others keep their index.
        MailData& mail = game->mailList.emplace_back();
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

// Removes the mail's red dot. No screen waits for the reply.
void RequestData::send_readMail(int index) {
    send(RequestKind::None, fromPlayer().add("mail_index", std::to_string(index)), "api/mail/read");
}

void RequestData::send_getMail(int index) {
    send(RequestKind::MailAward, fromPlayer().add("mail_index", index));
}

void RequestData::parse_getMail(Json) {
    post("mail_get");
}
