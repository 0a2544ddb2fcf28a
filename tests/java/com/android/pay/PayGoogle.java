package com.android.pay;

public class PayGoogle {
    public static native void PayBack(String result, String order);
}
