package com.corvex.app;

import android.Manifest;
import android.content.ContentResolver;
import android.content.ContentValues;
import android.net.Uri;
import android.os.Build;
import android.provider.MediaStore;
import com.getcapacitor.PermissionState;
import com.getcapacitor.Plugin;
import com.getcapacitor.PluginCall;
import com.getcapacitor.PluginMethod;
import com.getcapacitor.annotation.CapacitorPlugin;
import com.getcapacitor.annotation.Permission;
import com.getcapacitor.annotation.PermissionCallback;
import java.io.OutputStream;
import java.nio.file.Files;
import java.nio.file.Paths;

@CapacitorPlugin(name = "Album", permissions = @Permission(alias = "album", strings = Manifest.permission.WRITE_EXTERNAL_STORAGE))
public class AlbumPlugin extends Plugin {

    /** Copies a file of the app to the phone's pictures. */
    @PluginMethod
    public void save(PluginCall call) {
        if (isAllowed()) copy(call);
        else requestPermissionForAlias("album", call, "afterAnswer");
    }

    @PermissionCallback
    private void afterAnswer(PluginCall call) {
        if (isAllowed()) copy(call);
        else call.reject("Pictures may not be saved", "DENIED");
    }

    /** Since Android 11, no permission is needed. */
    private boolean isAllowed() {
        return Build.VERSION.SDK_INT >= Build.VERSION_CODES.R || getPermissionState("album") == PermissionState.GRANTED;
    }

    private void copy(PluginCall call) {
        ContentResolver media = getContext().getContentResolver();
        ContentValues values = new ContentValues();
        values.put(MediaStore.MediaColumns.DISPLAY_NAME, call.getString("name"));
        values.put(MediaStore.MediaColumns.MIME_TYPE, call.getString("type"));
        Uri picture = null;
        try {
            picture = media.insert(MediaStore.Images.Media.EXTERNAL_CONTENT_URI, values);
            try (OutputStream album = media.openOutputStream(picture)) {
                Files.copy(Paths.get(Uri.parse(call.getString("uri")).getPath()), album);
            }
            call.resolve();
        } catch (Exception failure) {
            if (picture != null) media.delete(picture, null, null);
            call.reject("The picture was not saved", failure);
        }
    }
}
