import Capacitor
import WebKit

/// External pages are shown in frames of the app's web view. This keeps their messages from reaching the native plug-ins.
class MainFrameViewController: CAPBridgeViewController, WKScriptMessageHandler {
    private var bridgeHandler: WebViewDelegationHandler? { webView?.navigationDelegate as? WebViewDelegationHandler }

    override func capacitorDidLoad() {
        bridgeHandler?.contentController.removeScriptMessageHandler(forName: "bridge")
        bridgeHandler?.contentController.add(self, name: "bridge")
        keepSessionOutOfBackups()
    }

    func userContentController(_ controller: WKUserContentController, didReceive message: WKScriptMessage) {
        if message.frameInfo.isMainFrame { bridgeHandler?.userContentController(controller, didReceive: message) }
    }

    /// Keeps the user's session out of backups: the web view's storage and the app's copy of it.
    private func keepSessionOutOfBackups() {
        let library = FileManager.default.urls(for: .libraryDirectory, in: .userDomainMask)[0]
        for name in ["WebKit", "NoCloud"] {
            var folder = library.appendingPathComponent(name, isDirectory: true)
            var values = URLResourceValues()
            values.isExcludedFromBackup = true
            try? FileManager.default.createDirectory(at: folder, withIntermediateDirectories: true)
            try? folder.setResourceValues(values)
        }
    }
}
