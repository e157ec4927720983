import { TEXT_FIELD_SELECTOR } from '../controls/typing';
import { currentVisit, type PageVisit } from './visit';

/** In milliseconds. After a scan, the user may need this long to walk to the next item and scan its barcode. */
const TIME_BETWEEN_SCANS = 2 * 60_000;

let lastScan: { visit: PageVisit; time: number } | undefined;

/** Call this when a barcode was scanned, or typed into a field for barcodes. */
export function noteScanTime(): void {
  lastScan = { visit: currentVisit(), time: Date.now() };
}

const isScanning = (): boolean => lastScan?.visit === currentVisit() && Date.now() - lastScan.time < TIME_BETWEEN_SCANS;

/** On a phone, the field loses the focus when the keyboard closes. */
function isWriting(): boolean {
  const field = document.activeElement;
  return !!field?.matches(TEXT_FIELD_SELECTOR) && (field as HTMLInputElement).value !== '';
}

export const isUserBusy = (): boolean => isWriting() || isScanning();
