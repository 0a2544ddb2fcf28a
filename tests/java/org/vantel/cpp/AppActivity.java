package org.vantel.cpp;

import static org.vantel.cpp.Calls.hear;

// The part of the app's activity that the game uses.
public class AppActivity {
    public static native void SdkLoginSuccess(String token, String openid);
    public static native void PayBack(String result, String order);
    public static native void loseTouches();

    public static void initSDK(String name) { hear(name); }
    public static void LoginSdk() { hear(); }
    public static void LogOutSdk() { hear(); }
    public static void ExitSdk() { hear(); }
    public static void Pay(String amount, String order, String goods) { hear(amount, order, goods); }

    public static void jumpBrower(String url) { hear(url); }
    public static void setAccount(String uid) { hear(uid); }
    public static void setLevel(String a, String b, String c, String d) { hear(a, b, c, d); }
    public static void paySuccess() { hear(); }
    public static void exitSdk() { throw new IllegalStateException("on purpose"); }
    public static void setbattleState(String a, String b) { hear(a, b); }
    public static void setbattleLoseState(String a, String b, String c) { hear(a, b, c); }
    public static void pay360Request(String a, String b, String c, String d, String e) { hear(a, b, c, d, e); }
    public static void PurchaseItemState(String a, String b) { hear(a, b); }

    public static void TDCountPlayerAccout(String account, int n) { hear(account, n); }
    public static void TDsetPlayerLevel(int level) { hear(level); }
    public static void TDPayRequest(String order, String id, String currency, String way, double amount,
            double virtual) {
        hear(order, id, currency, way, amount, virtual);
    }
    public static void TDPaySuccess(String order) { hear(order); }
    public static void TDstartLoad(String text) { hear(text); }
    public static void TDendLoad(String text) { hear(text); }
    public static void TDConsumeItem(String item, int count, double price) { hear(item, count, price); }
    public static void TDMissionState(int state, String mission, String reason) { hear(state, mission, reason); }
}
