package com.android.login;

import static org.vantel.cpp.Calls.hear;

public class FacebookLogin {
    public static native void SdkLoginSuccess(String token, String openid);

    public static void initSDK(String name) { hear(name); }
    public static void LoginSdk() { hear(); }
    public static void ExitSdk() { hear(); }
}
