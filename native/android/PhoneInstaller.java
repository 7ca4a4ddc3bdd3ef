package APP_ID;

import android.content.ActivityNotFoundException;
import android.content.Intent;
import android.net.Uri;
import androidx.core.content.FileProvider;
import com.getcapacitor.Plugin;
import com.getcapacitor.PluginCall;
import com.getcapacitor.PluginMethod;
import com.getcapacitor.annotation.CapacitorPlugin;
import java.io.File;

/** Opens a package in the phone's installer, which asks the user for permission. */
@CapacitorPlugin(name = "PhoneInstaller")
public class PhoneInstaller extends Plugin {

    @PluginMethod
    public void open(PluginCall call) {
        File file = new File(call.getString("path"));
        // Gives the installer read access to this file only.
        Uri address = FileProvider.getUriForFile(getContext(), getContext().getPackageName() + ".fileprovider", file);
        Intent installer = new Intent(Intent.ACTION_VIEW)
            .setDataAndType(address, "application/vnd.android.package-archive")
            .addFlags(Intent.FLAG_GRANT_READ_URI_PERMISSION);
        try {
            getActivity().startActivity(installer);
            call.resolve();
        } catch (ActivityNotFoundException error) {
            call.reject(error.getMessage());
        }
    }
}
