package org.vantel.cpp;

import com.android.login.FacebookLogin;
import com.android.pay.PayGoogle;
import java.lang.reflect.Method;
import java.lang.reflect.Modifier;
import java.util.ArrayList;
import java.util.Arrays;
import java.util.List;
import java.util.concurrent.locks.LockSupport;

// The Java side of the tests. Records what the game calls, and calls the game from other threads.
public class Calls {
    private static final Class<?>[] callers = {JavaToCClass.class, AppActivity.class, FacebookLogin.class,
            PayGoogle.class, sdk360.class, sdkBack.class, sdkXIAOMI.class};
    private static String heard = "";
    private static Thread caller;

    // Records a call. Each method that the game can call uses this.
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

    // Calls a native method of a class with up to two texts.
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

    // Calls all native methods again and again, until `stopCalling`.
    public static void startCalling() {
        caller = new Thread(() -> {
            while (!Thread.interrupted()) {
                for (Method entry : entries()) {
                    if (entry.getParameterCount() > 0) call(entry, new Object[entry.getParameterCount()]);
                }
                JavaToCClass.stopToReLogin();
                LockSupport.parkNanos(300_000_000);
            }
        });
        caller.setDaemon(true);
        caller.start();
    }

    public static void stopCalling() throws InterruptedException {
        caller.interrupt();
        caller.join();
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
