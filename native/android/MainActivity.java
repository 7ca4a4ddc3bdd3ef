package APP_ID;

import android.content.Intent;
import android.os.Bundle;
import androidx.activity.EdgeToEdge;
import com.getcapacitor.BridgeActivity;

public class MainActivity extends BridgeActivity {

    @Override
    protected void onCreate(Bundle savedInstanceState) {
        // Whoever comes back from the list of recent apps doesn't want the link opened again that once started this one.
        if ((getIntent().getFlags() & Intent.FLAG_ACTIVITY_LAUNCHED_FROM_HISTORY) != 0) getIntent().setData(null);
        registerPlugin(PhonePermissions.class);
        registerPlugin(PhoneInstaller.class);
        super.onCreate(savedInstanceState);
        EdgeToEdge.enable(this);
    }
}
