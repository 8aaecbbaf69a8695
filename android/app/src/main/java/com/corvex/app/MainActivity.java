package com.corvex.app;

import android.content.Intent;
import android.os.Bundle;
import android.os.Environment;
import android.webkit.WebView;
import androidx.activity.EdgeToEdge;
import com.getcapacitor.BridgeActivity;
import java.io.File;
import java.util.List;
import java.util.regex.Matcher;
import java.util.regex.Pattern;

public class MainActivity extends BridgeActivity {

    @Override
    protected void onCreate(Bundle savedInstanceState) {
        if (isComingBack(savedInstanceState)) getIntent().setData(null);
        dropPhotos();
        registerPlugins(
            List.of(
                AlbumPlugin.class,
                ChatHostPlugin.class,
                DeviceSettingsPlugin.class,
                DownloadsPlugin.class,
                HandheldScannerPlugin.class,
                InstalledAppsPlugin.class,
                TextSizePlugin.class
            )
        );
        super.onCreate(savedInstanceState);
        EdgeToEdge.enable(this);
        // The phone has no web view at all.
        if (getBridge() == null) return;

        WebView webView = getBridge().getWebView();
        // This interface lets pages of any server write our cookies, even in a frame.
        webView.removeJavascriptInterface("CapacitorCookiesAndroidInterface");
        // The system's factor enlarges text, but not the boxes around it.
        webView.getSettings().setTextZoom(100);
        if (isTooOld(webView)) webView.loadUrl(getBridge().getErrorUrl());
    }

    /** Deletes photos taken in the app: nothing else does, though only the page for which they were taken could read them. */
    private void dropPhotos() {
        File folder = getExternalFilesDir(Environment.DIRECTORY_PICTURES);
        File[] photos = folder == null ? null : folder.listFiles();
        if (photos != null) for (File photo : photos) photo.delete();
    }

    /** From the list of recent apps, Android starts the app with its first link again, which may contain another user's login. */
    private boolean isComingBack(Bundle savedInstanceState) {
        return savedInstanceState != null || (getIntent().getFlags() & Intent.FLAG_ACTIVITY_LAUNCHED_FROM_HISTORY) != 0;
    }

    /** Checks the engine's version: Capacitor checks that of the package, which some makers number differently. */
    private boolean isTooOld(WebView webView) {
        Matcher engine = Pattern.compile("Chrome/(\\d+)").matcher(webView.getSettings().getUserAgentString());
        return engine.find() && Integer.parseInt(engine.group(1)) < getBridge().getConfig().getMinWebViewVersion();
    }
}
