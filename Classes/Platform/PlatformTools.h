#pragma once

#include <string>

// What the Java side and the channel's login say about the player's account, and the calls that go the
// other way.
class PlatformTools {
public:
    static PlatformTools* getInstance();

    void initSDK();
    void loginSDK();
    void logOutSDK();
    void jumpBrowser(const std::string& url);
    void jumpAppStore(const std::string& url);
    void changeLanguage(const std::string& language);
    void compelToLoad();  // back to the login screen, in the next frame

    std::string openid, token, platform, channelValue, faceBookAppId;
};
