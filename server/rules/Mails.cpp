// A player's mailbox. Mails come from the table "mails", and some of them contain a reward that the player
// can claim once.
#include "rules/Mails.h"

#include <algorithm>
#include <charconv>

#include "rules/Purse.h"

namespace {

constexpr std::size_t maxMails = 60;
constexpr const char* mailIsGone = "This mail is gone.";

bool isClaimable(const Mail& mail) {
    return !mail.isClaimed && !mail.award.empty();
}

// Mails are kept for 30 days after they were sent. Two kinds are kept for a year: mails with an unclaimed
// reward, because a player may come back after months, and mails with a reward in the table, because players
// get them only once.
Seconds lifetimeOf(const Mail& mail, const Tables& tables) {
    constexpr Seconds day = 24 * 3600;
    const bool isSentOnce = !tables.server("mails")[mail.type]["award"].empty();
    return isSentOnce || isClaimable(mail) ? 365 * day : 30 * day;
}

void removeExpired(Turn& turn) {
    updateMailExpiry(turn);
    std::erase_if(turn.player.mails, [&](const Mail& mail) { return mail.expires <= turn.now; });
}

// Deletes mails if there are too many: first the expired ones, then the oldest ones without an unclaimed
// reward (possibly the mail that has just arrived), and only then the oldest ones with a reward.
void limitMails(Turn& turn) {
    std::vector<Mail>& mails = turn.player.mails;
    if (mails.size() <= maxMails) return;
    removeExpired(turn);
    while (mails.size() > maxMails) {
        const auto oldest = mails.begin();
        const auto oldestSpare = std::ranges::find_if_not(mails, isClaimable);
        mails.erase(oldestSpare == mails.end() ? oldest : oldestSpare);
    }
}

// Replaces placeholders such as "%d". Each of them occurs only once in a text.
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
    require(index >= 0 && index < static_cast<int>(shown.size()), mailIsGone);
    const auto mail = std::ranges::find(turn.player.mails, shown[static_cast<std::size_t>(index)], &Mail::id);
    require(mail != turn.player.mails.end() && mail->expires > turn.now, mailIsGone);
    return *mail;
}

}  // namespace

void sendMail(Turn& turn, const std::string& type, const Words& words, const Json& award) {
    const Json& row = turn.tables.server("mails")[type];
    Mail mail;
    int& lastId = turn.player.counts["mails"];
    ++lastId;
    mail.id = lastId;
    mail.type = type;
    mail.title = withWords(row["title"].text(), words);
    mail.sender = withWords(row["sender"].text(), words);
    // The client does not show a mail's sender, so their name is added at the end of the text.
    mail.content = withWords(row["content"].text(), words) + "\n\n" + mail.sender;
    addAward(mail.award, row["award"]);
    addAward(mail.award, award);
    mail.created = turn.now;
    mail.expires = turn.now + lifetimeOf(mail, turn.tables);
    turn.player.mails.push_back(std::move(mail));
    limitMails(turn);
}

void updateMailExpiry(Turn& turn) {
    for (Mail& mail : turn.player.mails) {
        if (mail.created > 0) mail.expires = mail.created + lifetimeOf(mail, turn.tables);
    }
}

bool hasNewMail(const Player& player, Seconds now) {
    return std::ranges::any_of(player.mails, [&](const Mail& mail) {
        return mail.expires > now && (!mail.isRead || isClaimable(mail));
    });
}

bool hasUnclaimedMail(const Player& player, const std::string& type) {
    return std::ranges::any_of(player.mails,
                               [&](const Mail& mail) { return mail.type == type && isClaimable(mail); });
}

// Shows the newest mail first, and stores the ids in this order, because later requests name a mail by its
// index.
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
    // In this request, the client sends the index as a string.
    const std::string& text = turn.text("mail_index");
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
