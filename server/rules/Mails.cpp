#include "rules/Mails.h"

#include <algorithm>
#include <charconv>

#include "rules/Purse.h"

namespace {

constexpr std::size_t maxMails = 60;

bool isClaimable(const Mail& mail) {
    return !mail.isClaimed && !mail.award.empty();
}

// Mails with a reward are kept for a year, because a player may come back after months. Others are kept for
// 30 days.
Seconds lifetimeOf(const Mail& mail) {
    constexpr Seconds day = 24 * 3600;
    return mail.award.empty() ? 30 * day : 365 * day;
}

void removeExpired(Turn& turn) {
    std::erase_if(turn.player.mails, [&](const Mail& mail) { return mail.expires <= turn.now; });
}

// If the mailbox is full, deletes expired mails first, then those without a reward, then the oldest.
void makeRoom(Turn& turn) {
    std::vector<Mail>& mails = turn.player.mails;
    if (mails.size() > maxMails) {
        extendRewardMails(turn);
        removeExpired(turn);
    }
    while (mails.size() > maxMails) {
        const auto spare = std::ranges::find_if_not(mails, isClaimable);
        mails.erase(spare == mails.end() ? mails.begin() : spare);
    }
}

std::string withWords(std::string text, const Words& words) {
    for (const auto& [placeholder, value] : words) {
        if (const auto position = text.find(placeholder); position != std::string::npos)
            text.replace(position, placeholder.size(), value);
    }
    return text;
}

// Returns a mail by its index in the list that was last sent to the client. Refuses if it has expired.
Mail& shownMail(Turn& turn, int index) {
    const auto& shown = turn.player.mailsShown;
    if (index >= 0 && index < static_cast<int>(shown.size())) {
        const auto mail =
            std::ranges::find(turn.player.mails, shown[static_cast<std::size_t>(index)], &Mail::id);
        if (mail != turn.player.mails.end() && mail->expires > turn.now) return *mail;
    }
    throw Refusal("This mail is gone.");
}

}  // namespace

void sendMail(Turn& turn, const std::string& name, const Words& words, const Json& award) {
    const Json& text = turn.tables.server("mails")[name];
    Mail mail;
    mail.id = ++turn.player.counts["mails"];
    mail.title = withWords(text["title"].text(), words);
    mail.sender = withWords(text["sender"].text(), words);
    // The client does not show the sender, so the content ends with it.
    mail.content = withWords(text["content"].text(), words) + "\n\n" + mail.sender;
    mail.type = name;
    addAward(mail.award, text["award"]);
    addAward(mail.award, award);
    mail.created = turn.now;
    mail.expires = turn.now + lifetimeOf(mail);
    turn.player.mails.push_back(std::move(mail));
    makeRoom(turn);
}

void extendRewardMails(Turn& turn) {
    for (Mail& mail : turn.player.mails)
        mail.expires = std::max(mail.expires, mail.created + lifetimeOf(mail));
}

bool hasNewMail(const Player& player, Seconds now) {
    return std::ranges::any_of(player.mails, [&](const Mail& mail) {
        return mail.expires > now && (!mail.isRead || isClaimable(mail));
    });
}

bool hasUnclaimedMail(const Player& player, const std::string& name) {
    return std::ranges::any_of(player.mails,
                               [&](const Mail& mail) { return mail.type == name && isClaimable(mail); });
}

void showMails(Turn& turn) {
    Player& player = turn.player;
    removeExpired(turn);
    player.mailsShown.clear();
    Json list = Json::list();
    for (auto mail = player.mails.rbegin(); mail != player.mails.rend(); ++mail) {
        player.mailsShown.push_back(mail->id);
        list.add(Json::object({{"award", isClaimable(*mail) ? mail->award : Json::object()},
                               {"sender", mail->sender},
                               {"title", mail->title},
                               {"content", mail->content},
                               {"has_read", mail->isRead},
                               {"expired_time", mail->expires},
                               {"type", mail->type},
                               {"create_time", utcText(mail->created)}}));
    }
    turn.data.set("mails", std::move(list));
}

void readMail(Turn& turn) {
    const std::string& text =
        turn.text("mail_index");  // in this request, the client sends the index as a text
    int index = -1;
    std::from_chars(text.data(), text.data() + text.size(), index);
    shownMail(turn, index).isRead = true;
}

void getMailAward(Turn& turn) {
    Mail& mail = shownMail(turn, turn.integer("mail_index"));
    require(isClaimable(mail), "There is nothing left in this mail.");
    mail.isRead = mail.isClaimed = true;
    // The reward is copied because giving it may send another mail, which invalidates `mail`.
    const Json award = mail.award;
    give(turn, award);
}
