package org.vantel.cpp;

public class sdkBack {
    public static native void SdkLoginSuccess(String token, String openid);
    public static native void PayBack(String result, String order);
}
