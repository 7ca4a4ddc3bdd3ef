import Capacitor
import WebKit

/// Outside pages stand in frames of the app's own web view. What they post never reaches the plug-ins.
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

    /// A session stays on the phone on which it began: in the storage of web pages, and in the app's copy of it.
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
