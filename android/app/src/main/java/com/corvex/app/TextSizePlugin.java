package com.corvex.app;

import com.getcapacitor.JSObject;
import com.getcapacitor.Plugin;
import com.getcapacitor.PluginCall;
import com.getcapacitor.PluginMethod;
import com.getcapacitor.annotation.CapacitorPlugin;

@CapacitorPlugin(name = "TextSize")
public class TextSizePlugin extends Plugin {

    /** The system's text size as a factor; 1 is normal. */
    @PluginMethod
    public void get(PluginCall call) {
        call.resolve(new JSObject().put("scale", (double) getContext().getResources().getConfiguration().fontScale));
    }
}
