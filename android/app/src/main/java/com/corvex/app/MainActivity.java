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
        // Through it a page of any server, in a frame too, could write our cookies.
        webView.removeJavascriptInterface("CapacitorCookiesAndroidInterface");
        // The system's factor enlarges text, but not the boxes around it.
        webView.getSettings().setTextZoom(100);
        if (isTooOld(webView)) webView.loadUrl(getBridge().getErrorUrl());
    }

    /** Photos taken in the app stay there for ever, though only the page that they were taken for could read them. */
    private void dropPhotos() {
        File folder = getExternalFilesDir(Environment.DIRECTORY_PICTURES);
        File[] photos = folder == null ? null : folder.listFiles();
        if (photos != null) for (File photo : photos) photo.delete();
    }

    /** From the list of recent apps Android starts it with its first link once more, which may bring the login of somebody else. */
    private boolean isComingBack(Bundle savedInstanceState) {
        return savedInstanceState != null || (getIntent().getFlags() & Intent.FLAG_ACTIVITY_LAUNCHED_FROM_HISTORY) != 0;
    }

    /** Capacitor asks for the version of the package, which some makers count in their own way. */
    private boolean isTooOld(WebView webView) {
        Matcher engine = Pattern.compile("Chrome/(\\d+)").matcher(webView.getSettings().getUserAgentString());
        return engine.find() && Integer.parseInt(engine.group(1)) < getBridge().getConfig().getMinWebViewVersion();
    }
}
