/*
 * Carries one payment from the code that fills it in to the calls of the store SDKs. Those read
 * only the amount, the order number and the shop id, and pass them to Java as three strings.
 */
#pragma once

#include <string>

#include "engine/base/Ref.h"

// The data of a payment, for the SDK of an app store.
class PaySdkData : public engine::Ref {
public:
    // The SDK calls turn this into text with `std::to_string`, which writes six decimals: 6
    // becomes "6.000000".
    virtual float getMoney() const { return money; }
    virtual void setMoney(float value) { money = value; }
    virtual std::string getOrder() const { return order; }
    // Takes its own copy and moves it into the field, so the caller's string stays untouched
    // unless it is moved in.
    virtual void setOrder(std::string text) { order = std::move(text); }
    virtual std::string getUid() const { return uid; }
    virtual void setUid(std::string text) { uid = std::move(text); }
    virtual std::string getUserName() const { return userName; }
    virtual void setUserName(std::string text) { userName = std::move(text); }
    virtual std::string getAccountName() const { return accountName; }
    virtual void setAccountName(std::string text) { accountName = std::move(text); }
    virtual std::string getChanName() const { return chanName; }
    virtual void setChanName(std::string text) { chanName = std::move(text); }
    virtual std::string getshopId() const { return shopId; }
    virtual void setshopId(std::string text) { shopId = std::move(text); }

    float money = 0;
    std::string order, uid, userName, accountName, chanName, shopId;
};
