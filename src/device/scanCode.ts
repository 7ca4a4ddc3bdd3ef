import { throwPluginFailure } from './throwPluginFailure'

/** Opens the scanner and returns the text of the QR code. Rejects with `Cancelled` if the user closes the scanner. */
export async function scanCode(): Promise<string> {
  const { CapacitorBarcodeScanner, CapacitorBarcodeScannerTypeHint } = await import('@capacitor/barcode-scanner')
  const { ScanResult } = await CapacitorBarcodeScanner.scanBarcode({
    hint: CapacitorBarcodeScannerTypeHint.QR_CODE,
    scanInstructions: '请将二维码对准方框',
  }).catch(throwPluginFailure)
  return ScanResult
}
