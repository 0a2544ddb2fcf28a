#pragma once

#include <string>
#include <vector>

#include "Parse/GameRecords.h"
#include "Prelude.h"

struct SentRequest;

// A purchase with real money, from its start until the game server has granted the goods. The phone's app
// store may reply late, when another player is logged in.
struct Payment {
    // `Failed` is not final: a payment that was reported as failed can still go through. The numbers are
    // saved, so do not change them.
    enum State { Asked = 0, Failed = 1, AwaitsGoods = 2, Granted = 3 };

    std::string payKind, payGoodsIndex;  // the goods, as the game server calls them: "diamond", "3"
    std::string order;                   // the game's own number for the payment
    std::string uid;                     // the player who pays
    std::vector<itemMap> award;
    State state = Asked;
    std::string storeOrder{};  // the app store's number for the payment, if it differs from `order`

    bool isPaid() const { return state == AwaitsGoods || state == Granted; }
    // Returns the number by which the game server can check the payment with the app store.
    const std::string& orderForServer() const { return storeOrder.empty() ? order : storeOrder; }
    // True if this is the game's or the app store's number for the payment. False for "".
    bool hasOrder(const std::string& number) const {
        return !number.empty() && (number == order || number == storeOrder);
    }
};

// Saves payments, so that no player loses money if the connection breaks or the game is closed before the
// game server has granted the goods.
//
// The shop saves a payment before it opens the phone's app store. `ThirdSdkMgr` receives the result and
// reports it to the game server after every login, until the server replies. The reply settles the payment.
class KeptPayments {
public:
    // Returns the saved payments, the oldest first. Some settled ones are kept, because an app store may
    // reply twice.
    static std::vector<Payment> all();
    static void save(std::vector<Payment> payments);
    static void add(Payment payment);
    // Returns the payment in this list that has this order number. Null if the number is "" or unknown.
    static Payment* find(std::vector<Payment>& payments, const std::string& order);
    // Changes the state of the payment that this request has reported to `Granted` or `Failed`. Returns its
    // goods, or an empty list if the player has paid with diamonds.
    static std::vector<itemMap> settle(const SentRequest& purchase, Payment::State result);
};

// Returns the order number of the payment that this request reports, or "" if the player has paid with
// diamonds.
std::string orderOf(const SentRequest& purchase);
