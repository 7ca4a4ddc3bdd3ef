package APP_ID;

import android.content.Intent;
import android.os.Bundle;
import androidx.activity.EdgeToEdge;
import com.getcapacitor.BridgeActivity;

public class MainActivity extends BridgeActivity {

    @Override
    protected void onCreate(Bundle savedInstanceState) {
        // When the user returns to the app from the list of recent apps, or after Android has closed it, the link that started it
        // must not open again.
        boolean fromHistory = (getIntent().getFlags() & Intent.FLAG_ACTIVITY_LAUNCHED_FROM_HISTORY) != 0;
        if (fromHistory || savedInstanceState != null) getIntent().setData(null);
        registerPlugin(PhonePermissions.class);
        registerPlugin(PhoneInstaller.class);
        super.onCreate(savedInstanceState);
        EdgeToEdge.enable(this);
    }
}
