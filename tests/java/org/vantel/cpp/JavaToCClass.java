package org.vantel.cpp;

// The way into the game, as the app has it.
public class JavaToCClass {
    public static native void getPlayId(String id);
    public static native void stopToReLogin();

    public static void sendIdFromAnotherThread(String id) throws InterruptedException {
        Thread thread = new Thread(() -> getPlayId(id));
        thread.start();
        thread.join();
    }

    // What the app does once its library is loaded; the game answers on its own thread.
    public static void loginAgainSoon(String library) {
        System.load(library);
        Thread thread = new Thread(() -> {
            try {
                Thread.sleep(2000);
            } catch (InterruptedException e) {
                return;
            }
            stopToReLogin();
        });
        thread.setDaemon(true);
        thread.start();
    }
}
