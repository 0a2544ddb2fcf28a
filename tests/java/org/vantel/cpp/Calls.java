package org.vantel.cpp;

import com.android.login.FacebookLogin;
import com.android.pay.PayGoogle;
import java.lang.reflect.Method;
import java.lang.reflect.Modifier;
import java.util.ArrayList;
import java.util.Arrays;
import java.util.List;
import java.util.concurrent.locks.LockSupport;

// The tests' hand on the Java side: knows what the game has called, and calls the game from other threads.
public class Calls {
    private static final Class<?>[] callers = {JavaToCClass.class, AppActivity.class, FacebookLogin.class,
            PayGoogle.class, sdk360.class, sdkBack.class, sdkXIAOMI.class};
    private static String heard = "";
    private static Thread impatient;

    // Each method that the game calls begins with this.
    public static void hear(Object... values) {
        StackTraceElement method = new Throwable().getStackTrace()[1];
        heard += method.getClassName() + "." + method.getMethodName() + Arrays.toString(values);
    }

    public static String takeHeard() {
        String all = heard;
        heard = "";
        return all;
    }

    public static void load(String library) {
        if (library.contains("/")) {
            System.load(library);
        } else {
            System.loadLibrary(library);
        }
    }

    public static void fromAnotherThread(String type, String method, String first, String second)
            throws Exception {
        for (Method entry : entries()) {
            if (!entry.getDeclaringClass().getName().equals(type) || !entry.getName().equals(method)) continue;
            Object[] values = Arrays.copyOf(new Object[] {first, second}, entry.getParameterCount());
            Thread thread = new Thread(() -> call(entry, values));
            thread.start();
            thread.join();
        }
    }

    // What an impatient app does: everything at once, again and again, and in the end it asks for a new login.
    public static void everything() {
        impatient = new Thread(() -> {
            while (!Thread.interrupted()) {
                for (Method entry : entries()) {
                    if (entry.getParameterCount() > 0) call(entry, new Object[entry.getParameterCount()]);
                }
                JavaToCClass.stopToReLogin();
                LockSupport.parkNanos(300_000_000);
            }
        });
        impatient.setDaemon(true);
        impatient.start();
    }

    public static void nothing() throws InterruptedException {
        impatient.interrupt();
        impatient.join();
    }

    private static void call(Method entry, Object[] values) {
        try {
            entry.invoke(null, values);
        } catch (ReflectiveOperationException e) {
            throw new IllegalStateException(e);
        }
    }

    private static List<Method> entries() {
        List<Method> all = new ArrayList<>();
        for (Class<?> caller : callers) {
            for (Method method : caller.getDeclaredMethods()) {
                if (Modifier.isNative(method.getModifiers())) all.add(method);
            }
        }
        return all;
    }
}
