package APP_ID;

import android.Manifest.permission;
import android.content.Intent;
import android.content.pm.PackageManager;
import android.net.Uri;
import android.os.Build;
import android.provider.Settings;
import androidx.activity.result.ActivityResultLauncher;
import androidx.activity.result.contract.ActivityResultContracts.RequestMultiplePermissions;
import com.getcapacitor.JSArray;
import com.getcapacitor.JSObject;
import com.getcapacitor.Plugin;
import com.getcapacitor.PluginCall;
import com.getcapacitor.PluginMethod;
import com.getcapacitor.annotation.CapacitorPlugin;
import java.util.ArrayList;
import java.util.List;
import org.json.JSONException;

/** Requests permissions, and distinguishes a refusal from a permanent one. */
@CapacitorPlugin(name = "PhonePermissions")
public class PhonePermissions extends Plugin {

    private ActivityResultLauncher<String[]> question;
    private PluginCall asking;
    private List<String> wanted;

    @Override
    public void load() {
        question = bridge.registerForActivityResult(new RequestMultiplePermissions(), (answers) -> answer());
    }

    @PluginMethod
    public void request(PluginCall call) throws JSONException {
        asking = call;
        wanted = call.getArray("permissions").toList();
        List<String> names = new ArrayList<>(wanted);
        // Android grants the precise location only together with the approximate one.
        if (names.contains(permission.ACCESS_FINE_LOCATION)) names.add(permission.ACCESS_COARSE_LOCATION);
        question.launch(names.toArray(new String[0]));
    }

    private void answer() {
        // Android may have closed the app while the permission dialog was open.
        if (asking == null) return;
        JSArray granted = new JSArray();
        JSArray deniedOnce = new JSArray();
        JSArray deniedAlways = new JSArray();
        for (String name : wanted) {
            if (isGranted(name)) granted.put(name);
            else if (getActivity().shouldShowRequestPermissionRationale(name)) deniedOnce.put(name);
            else deniedAlways.put(name);
        }
        asking.resolve(new JSObject().put("granted", granted).put("deniedOnce", deniedOnce).put("deniedAlways", deniedAlways));
    }

    private boolean isGranted(String name) {
        // Newer Android versions never grant it. The user chooses single pictures instead.
        if (name.equals(permission.READ_EXTERNAL_STORAGE) && Build.VERSION.SDK_INT >= Build.VERSION_CODES.TIRAMISU) return true;
        // The approximate location is enough to find the nearest depot.
        String enough = name.equals(permission.ACCESS_FINE_LOCATION) ? permission.ACCESS_COARSE_LOCATION : name;
        return getContext().checkSelfPermission(enough) == PackageManager.PERMISSION_GRANTED;
    }

    /** Opens the app's page in the phone's settings. */
    @PluginMethod
    public void openSettings(PluginCall call) {
        Uri app = Uri.fromParts("package", getContext().getPackageName(), null);
        getActivity().startActivity(new Intent(Settings.ACTION_APPLICATION_DETAILS_SETTINGS, app));
        call.resolve();
    }
}
