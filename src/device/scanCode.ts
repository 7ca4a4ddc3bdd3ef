import { throwPluginFailure } from './throwPluginFailure'

/** The text of the QR code that the user holds before the camera; a closed scanner rejects with `Cancelled`. */
export async function scanCode(): Promise<string> {
  const { CapacitorBarcodeScanner, CapacitorBarcodeScannerTypeHint } = await import('@capacitor/barcode-scanner')
  const { ScanResult } = await CapacitorBarcodeScanner.scanBarcode({
    hint: CapacitorBarcodeScannerTypeHint.QR_CODE,
    scanInstructions: '请将二维码对准方框',
  }).catch(throwPluginFailure)
  return ScanResult
}
