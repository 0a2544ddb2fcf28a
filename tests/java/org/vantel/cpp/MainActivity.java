package org.vantel.cpp;

import static org.vantel.cpp.Calls.hear;

public class MainActivity {
    public static void LoginSdk(String name) { hear(name); }
    public static void Pay(String amount, String order, String goods) { hear(amount, order, goods); }
    public static void ExitSdk() { hear(); }
}
