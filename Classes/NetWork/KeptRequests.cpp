// Saves requests until the server has answered them, in the key-value store.
#include "NetWork/KeptRequests.h"

#include <algorithm>

#include "NetWork/NetworkManager.h"
#include "NetWork/RequestText.h"
#include "Parse/Json.h"
#include "Tools/Settings.h"
#include "engine/io/KeyValueStore.h"

namespace {

constexpr const char* battlesKey = "keptbattles";
constexpr const char* paymentsKey = "keptpayments";
constexpr size_t mostPayments = 20;

struct KeptBattle {
    std::string uid;
    int kind = 0;
    std::string path, text;
    std::string world{};  // the server; "" if an older version of the game has saved the battle
};

bool isOf(const KeptBattle& battle, const std::string& uid) {
    return battle.uid == uid && (battle.world.empty() || battle.world == Settings::current().world());
}

std::string uidIn(const SentRequest& request) {
    return JsonDocument("request", request.text)["uid"].text();
}

JsonDocument stored(const char* key) {
    return {key, KeyValueStore::getInstance()->getString(key, "[]")};
}

void store(const char* key, const std::vector<RequestText>& list) {
    RequestText all;
    all.addList("list", list);
    KeyValueStore::getInstance()->setString(key, toJsonText(all.document["list"]));
}

std::vector<KeptBattle> keptBattles() {
    std::vector<KeptBattle> battles;
    const JsonDocument list = stored(battlesKey);
    for (Json one : list.root().items()) {
        battles.push_back({one["uid"].text(), one["kind"].number(), one["path"].text(), one["text"].text(),
                           one["world"].text()});
    }
    return battles;
}

void store(const std::vector<KeptBattle>& battles) {
    std::vector<RequestText> list;
    for (const KeptBattle& one : battles) {
        list.emplace_back()
            .add("uid", one.uid)
            .add("kind", one.kind)
            .add("path", one.path)
            .add("text", one.text)
            .add("world", one.world);
    }
    store(battlesKey, list);
}

}  // namespace

bool isLessonStart(const SentRequest& request) {
    if (request.kind != RequestKind::FightStart) return false;
    const JsonDocument text("request", request.text);
    return text["dungeon_type"].text() == "conquer" && text.root().has("room");
}

// If the start of any other battle gets lost, the player can simply start again.
bool isBattleStart(int kind) {
    constexpr int kinds[] = {RequestKind::ArenaFightStart, RequestKind::CityWarFightStart,
                             RequestKind::StartBotLadder};
    return std::ranges::count(kinds, kind) > 0;
}

bool isBattleEnd(int kind) {
    constexpr int kinds[] = {RequestKind::FightEnd, RequestKind::ArenaFightEnd, RequestKind::PvpEnd};
    return std::ranges::count(kinds, kind) > 0;
}

// A start does not replace a saved end, because the server may refuse the start. The end comes first in the
// list: if the next battle started before it, the server would count the open battle as lost.
void KeptRequests::keep(const SentRequest& request) {
    const bool isEnd = isBattleEnd(request.kind);
    if (!isEnd && !isBattleStart(request.kind)) return;
    std::vector<KeptBattle> battles = keptBattles();
    const std::string uid = uidIn(request);
    std::erase_if(battles,
                  [&](const KeptBattle& one) { return isOf(one, uid) && isBattleEnd(one.kind) == isEnd; });
    battles.insert(isEnd ? battles.begin() : battles.end(),
                   {uid, request.kind, request.path, request.text, Settings::current().world()});
    store(battles);
}

// No two requests have the same text, because each contains a timestamp of its own.
void KeptRequests::forget(const SentRequest& request) {
    if (!isBattleStart(request.kind) && !isBattleEnd(request.kind)) return;
    std::vector<KeptBattle> battles = keptBattles();
    const auto forgotten =
        std::erase_if(battles, [&](const KeptBattle& one) { return one.text == request.text; });
    if (forgotten > 0) store(battles);
}

RefPtr<SentRequest> KeptRequests::leftOver(const std::string& uid, bool isBattleOpen) {
    std::vector<KeptBattle> battles = keptBattles();
    const auto isUseful = [&](const KeptBattle& one) {
        return isBattleEnd(one.kind) || (isBattleStart(one.kind) && isBattleOpen);
    };
    const auto useless =
        std::erase_if(battles, [&](const KeptBattle& one) { return isOf(one, uid) && !isUseful(one); });
    if (useless > 0) store(battles);
    const auto own = std::ranges::find_if(battles, [&](const KeptBattle& one) { return isOf(one, uid); });
    if (own == battles.end()) return nullptr;
    RefPtr<SentRequest> request = owned(new SentRequest);
    request->kind = static_cast<enum_Interface>(own->kind);
    request->path = own->path;
    request->text = own->text;
    request->isLeftOver = true;
    return request;
}

std::vector<Payment> KeptRequests::payments() {
    std::vector<Payment> payments;
    const JsonDocument list = stored(paymentsKey);
    for (Json one : list.root().items()) {
        Payment& payment = payments.emplace_back();
        payment.payKind = one["kind"].text();
        payment.payGoodsIndex = one["goods"].text();
        payment.order = one["order"].text();
        payment.uid = one["uid"].text();
        payment.receipt = one["receipt"].text();
        payment.state = static_cast<Payment::State>(one["state"].number());
        for (Json item : one["award"].items())
            payment.award.push_back({item["name"].text(), item["count"].number(), item["kind"].text()});
    }
    return payments;
}

// Deletes the oldest payments if there are too many, but never one that is paid and not granted yet.
void KeptRequests::keepPayments(std::vector<Payment> payments) {
    while (payments.size() > mostPayments) {
        const auto over =
            std::ranges::find_if(payments, [](const Payment& one) { return one.state != Payment::Paid; });
        if (over == payments.end()) break;
        payments.erase(over);
    }
    std::vector<RequestText> list;
    for (const Payment& one : payments) {
        std::vector<RequestText> award;
        for (const itemMap& item : one.award)
            award.emplace_back().add("name", item.name).add("count", item.count).add("kind", item.kind);
        list.emplace_back()
            .add("kind", one.payKind)
            .add("goods", one.payGoodsIndex)
            .add("order", one.order)
            .add("uid", one.uid)
            .add("receipt", one.receipt)
            .add("state", static_cast<int>(one.state))
            .addList("award", award);
    }
    store(paymentsKey, list);
}
