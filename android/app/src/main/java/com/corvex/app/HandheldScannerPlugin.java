package com.corvex.app;

import com.getcapacitor.annotation.CapacitorPlugin;

/** The scanner service of handheld terminals; active while the app is visible. */
@CapacitorPlugin(name = "HandheldScanner")
public class HandheldScannerPlugin extends BroadcastPlugin {

    public HandheldScannerPlugin() {
        super("com.android.server.scannerservice.broadcast", "scannerdata");
    }

    @Override
    protected void handleOnStart() {
        listen(null);
    }

    @Override
    protected void handleOnStop() {
        stopListening();
    }
}
