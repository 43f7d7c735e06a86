import { type ScannedCode, type ScannerOptions, scanBarcode } from '../../platform/barcode_scanner'

/** Scans the codes that receipts bear; as the phone's scanner does by itself, until it is initialized. */
export const barcode_reader = {
  config: {} as Partial<ScannerOptions>,
  initialize(): void {
    barcode_reader.config = {
      preferFrontCamera: false,
      showFlipCameraButton: true,
      showTorchButton: true,
      torchOn: false,
      saveHistory: false,
      prompt: 'Coloque el código dentro del recuadro',
      resultDisplayDuration: 5000,
      formats: 'QR_CODE,PDF_417',
      orientation: 'portrait',
      disableAnimations: true,
      disableSuccessBeep: false,
    }
  },
  scan: (): Promise<ScannedCode> => scanBarcode(barcode_reader.config),
}
