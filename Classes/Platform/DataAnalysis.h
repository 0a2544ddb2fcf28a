#pragma once

#include <string>

// Reports the player's actions to the analytics in the app's Java part.
class DataAnalysis {
public:
    static DataAnalysis* getInstance();

    void CountPlayerAccout(const std::string& account, int n);
    void setPlayerLevel(int level);
    void PaySuccess(const std::string& order);
    void PayRequest(const std::string& order, const std::string& purchaseId, double amount,
                    double virtualAmount);
    void startLoad();
    void endLoad();
    void ConsumeItem(const std::string& item, int count, double price);
    void MissionState(int state, const std::string& mission, const std::string& reason);

    std::string missionId;  // the last mission that has been started
};
