import { TEXT_FIELD_SELECTOR } from '../controls/typing';
import { currentVisit, type Visit } from './visit';

/** Whoever scans walks from piece to piece: for so long, his next code may follow. */
const NEXT_CODE = 2 * 60_000;

let last: { visit: Visit; time: number } | undefined;

/** A code was scanned, or typed where codes are asked for. */
export function recordScan(): void {
  last = { visit: currentVisit(), time: Date.now() };
}

const isScanning = (): boolean => last?.visit === currentVisit() && Date.now() - last.time < NEXT_CODE;

/** The cursor stands in a text. On a phone, the field loses it with the on-screen keyboard. */
function isWriting(): boolean {
  const field = document.activeElement;
  return !!field?.matches(TEXT_FIELD_SELECTOR) && (field as HTMLInputElement).value !== '';
}

/** Whether the user is in the middle of a text or of a run of scans on his page, where nothing may come between. */
export const isUserBusy = (): boolean => isWriting() || isScanning();
