package com.corvex.app;

import android.content.BroadcastReceiver;
import android.content.Context;
import android.content.Intent;
import android.content.IntentFilter;
import androidx.core.content.ContextCompat;
import com.getcapacitor.JSObject;
import com.getcapacitor.Plugin;

/** Passes texts that another app broadcasts to the page, as the event "message". */
abstract class BroadcastPlugin extends Plugin {

    private final String action;
    private final String extra;

    private final BroadcastReceiver receiver = new BroadcastReceiver() {
        @Override
        public void onReceive(Context context, Intent intent) {
            String text = intent.getStringExtra(extra);
            if (text != null) notifyListeners("message", new JSObject().put("text", text), true);
        }
    };

    BroadcastPlugin(String action, String extra) {
        this.action = action;
        this.extra = extra;
    }

    /** With a permission, only senders that hold it are accepted. */
    void listen(String permission) {
        IntentFilter filter = new IntentFilter(action);
        ContextCompat.registerReceiver(getContext(), receiver, filter, permission, null, ContextCompat.RECEIVER_EXPORTED);
    }

    void stopListening() {
        getContext().unregisterReceiver(receiver);
    }
}
