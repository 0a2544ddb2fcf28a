package org.vantel.lib;

import static org.vantel.cpp.Calls.hear;

public class VantelActivity {
    public static void addNoticfy(String a, String b, int x, int y, int z) { hear(a, b, x, y, z); }
    public static void cancelNotify(int id) { hear(id); }
    public static void openUrl(String url) { hear(url); }
}
