package org.vantel.cpp;

public class JavaToCClass {
    public static native void getPlayId(String id);
    public static native void getPlayToken(String token);
    public static native void getPlatform(String name);
    public static native void stopToReLogin();
}
