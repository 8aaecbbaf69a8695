package com.corvex.app;

import android.Manifest;
import android.content.ActivityNotFoundException;
import android.content.Intent;
import android.net.Uri;
import android.provider.Settings;
import com.getcapacitor.Plugin;
import com.getcapacitor.PluginCall;
import com.getcapacitor.PluginMethod;
import com.getcapacitor.annotation.CapacitorPlugin;
import com.getcapacitor.annotation.Permission;

@CapacitorPlugin(
    name = "DeviceSettings",
    permissions = @Permission(alias = "location", strings = Manifest.permission.ACCESS_COARSE_LOCATION)
)
public class DeviceSettingsPlugin extends Plugin {

    @PluginMethod
    public void open(PluginCall call) {
        Intent page = switch (call.getString("page", "system")) {
            case "app" -> new Intent(
                Settings.ACTION_APPLICATION_DETAILS_SETTINGS,
                Uri.fromParts("package", getContext().getPackageName(), null)
            );
            case "location" -> new Intent(Settings.ACTION_LOCATION_SOURCE_SETTINGS);
            default -> new Intent(Settings.ACTION_SETTINGS);
        };
        try {
            getActivity().startActivity(page);
            call.resolve();
        } catch (ActivityNotFoundException failure) {
            call.reject("The phone has no such page", failure);
        }
    }
}
