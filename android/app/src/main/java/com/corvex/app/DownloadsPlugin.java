package com.corvex.app;

import android.net.Uri;
import android.webkit.ServiceWorkerClient;
import android.webkit.ServiceWorkerController;
import android.webkit.WebResourceRequest;
import android.webkit.WebResourceResponse;
import android.webkit.WebView;
import com.getcapacitor.Bridge;
import com.getcapacitor.BridgeWebViewClient;
import com.getcapacitor.Plugin;
import com.getcapacitor.PluginCall;
import com.getcapacitor.PluginMethod;
import com.getcapacitor.annotation.CapacitorPlugin;
import java.io.ByteArrayInputStream;
import java.util.Map;
import java.util.Queue;
import java.util.concurrent.ConcurrentLinkedQueue;

/**
 * Through a local URL, Capacitor loads files from other servers with the login. Other people's content in a frame could call the platform
 * that way, so only URLs that the app has announced are allowed, each once.
 */
@CapacitorPlugin(name = "Downloads")
public class DownloadsPlugin extends Plugin {

    private final Queue<String> announced = new ConcurrentLinkedQueue<>();

    @Override
    public void load() {
        getBridge().setWebViewClient(
            new BridgeWebViewClient(getBridge()) {
                @Override
                public WebResourceResponse shouldInterceptRequest(WebView view, WebResourceRequest request) {
                    return answer(request);
                }
            }
        );
        ServiceWorkerController.getInstance().setServiceWorkerClient(
            new ServiceWorkerClient() {
                @Override
                public WebResourceResponse shouldInterceptRequest(WebResourceRequest request) {
                    return answer(request);
                }
            }
        );
    }

    @PluginMethod
    public void announce(PluginCall call) {
        announced.add(call.getString("url", ""));
        call.resolve();
    }

    private WebResourceResponse answer(WebResourceRequest request) {
        if (isAllowed(request.getUrl())) return getBridge().getLocalServer().shouldInterceptRequest(request);
        return new WebResourceResponse("text/plain", "UTF-8", 403, "Forbidden", Map.of(), new ByteArrayInputStream(new byte[0]));
    }

    private boolean isAllowed(Uri address) {
        String path = address.getPath();
        if (path == null || !path.startsWith(Bridge.CAPACITOR_HTTP_INTERCEPTOR_START)) return true;
        String url = address.getQueryParameter(Bridge.CAPACITOR_HTTP_INTERCEPTOR_URL_PARAM);
        return url != null && announced.remove(url);
    }
}
