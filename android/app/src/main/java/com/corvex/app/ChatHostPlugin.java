package com.corvex.app;

import android.content.Intent;
import com.getcapacitor.PluginCall;
import com.getcapacitor.PluginMethod;
import com.getcapacitor.annotation.CapacitorPlugin;

/** The app that shows the chats. Messages contain logins, so both apps hold a permission that only apps with the same signature get. */
@CapacitorPlugin(name = "ChatHost")
public class ChatHostPlugin extends BroadcastPlugin {

    private static final String TO_HOST = "com.corvex.chat.uniCallApp";
    private static final String FROM_HOST = "com.corvex.chat.onShow";
    private static final String TEXT = "data";

    public ChatHostPlugin() {
        super(FROM_HOST, TEXT);
    }

    @Override
    public void load() {
        listen(permission());
    }

    @Override
    protected void handleOnDestroy() {
        stopListening();
    }

    @PluginMethod
    public void send(PluginCall call) {
        getContext().sendBroadcast(new Intent(TO_HOST).putExtra(TEXT, call.getString("text")), permission());
        call.resolve();
    }

    private String permission() {
        return getContext().getPackageName() + ".permission.CHAT";
    }
}
