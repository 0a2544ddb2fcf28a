package org.vantel.cpp;

public class sdkXIAOMI {
    public static native void SdkLoginSuccess(String token, String openid);
    public static native void PayBack(String result, String order);
    public static native void sdkBack(String text);
}
