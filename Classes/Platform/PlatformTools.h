#pragma once

#include <string>

// The player's account, as the app's Java part reports it, and some calls to that part.
class PlatformTools {
public:
    static PlatformTools* getInstance();

    void initSDK();
    void loginSDK();
    void logOutSDK();
    void jumpBrowser(const std::string& url);
    void jumpAppStore(const std::string& url);
    void changeLanguage(const std::string& language);
    void compelToLoad();  // returns to the login screen in the next frame

    std::string openid, token, platform, channelValue, faceBookAppId;
};
