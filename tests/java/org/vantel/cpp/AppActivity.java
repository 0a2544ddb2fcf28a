package org.vantel.cpp;

// Stands for the app's activity: remembers what the game tells it.
public class AppActivity {
    private static String heard = "";

    public static void TDMixed(String text, int whole, double number, String last) {
        heard += text + "|" + whole + "|" + number + "|" + last;
    }

    public static void TDFails() {
        throw new IllegalStateException("on purpose");
    }

    public static String takeHeard() {
        String all = heard;
        heard = "";
        return all;
    }
}
