import { barcode } from '#core/toolkit/barcode/barcode';
import { usesCamera } from '#core/toolkit/barcode/receivers';
import { message } from '#core/view/layers/message';
import type { Visit } from '#core/view/pages/visit';
import { joinStandIns } from '#records/items/joinStandIns';
import { remcost } from '#records/items/remcost';
import { codeIn, isSameLabel } from '#records/items/scannedLabels';
import { UNKNOWN_ITEM } from '#records/items/standIns';
import { current } from '#session/current';
import { addItemOfProduct } from '../assets/products';
import { type Line, modeOf } from '../state/line';
import { lines } from '../state/lines';
import { place, storedName } from '../state/place';
import { preserved, screen, uses } from '../state/screen';
import { afterAdd } from './afterAdd';
import { isDigits } from './counting';
import { addManualItem } from './manualItem';

export const takesScans = (): boolean => screen.mode === 'A' && (uses.barcodes() || screen.isAssets);

const isNumberMode = (): boolean => !screen.isAssets && !uses.barcodeColumn();

const scannedName = (code: string): string => `Scanned Item: ${code}`;

const codeHere = (label: string): string => codeIn(label, current.removal.rnumber);
const labelIn = (scanned = ''): string => (isNumberMode() ? codeHere(scanned) : scanned);

type Labelled = Pick<Line, 'tableID' | 'rcto'> & Partial<Pick<Line, 'rclot' | 'rctag'>>;

/** Whether another line bears the code. Where lines get no numbers, only its description tells. */
async function isTaken(code: string, line: Labelled): Promise<boolean> {
  const bearsIt = ({ rcbarcode, rcdesc }: Line) =>
    isSameLabel(codeHere(code), codeHere(rcbarcode)) || (isNumberMode() && rcdesc === scannedName(code));
  const competes = (other: Line) =>
    other.tableID !== line.tableID && other.rcdesc !== UNKNOWN_ITEM && (screen.isAssets || modeOf(other) === 'A');
  if (lines.all().some((other) => competes(other) && bearsIt(other))) return true;
  if (!isNumberMode()) return false;
  return !(await remcost.checkrcno({
    ...line,
    rpidnumber: current.removal.rnumber,
    rcactuals: 'A',
    rcno: String(BigInt(code)),
  }));
}

/** Tells the user why, when the line can't have the code. */
async function isRefused(code: string, line: Labelled): Promise<boolean> {
  if (isNumberMode() && !isDigits(code)) return message.alert('Barcodes must be a number.');
  const isDouble = await lines.write(() => isTaken(code, line));
  return isDouble && message.alert('Barcode %1 is already in use.', { params: code });
}

/** A label may have been scanned elsewhere before its piece was known. */
async function takeOverLabel(): Promise<void> {
  if (await joinStandIns([current.removal.rnumber])) await lines.reload();
}

async function addScanned(scanned: string, visit: Visit): Promise<void> {
  const code = labelIn(scanned);
  const { rclot, rctag } = preserved;
  if (await isRefused(code, { tableID: 0, rcto: storedName(place.dest), rclot, rctag })) return;
  // A product stays chosen while a search hides it.
  const [ticked] = [...lines.ticked(), ...lines.ticks.all];
  if (screen.isAssets && ticked && lines.get(ticked)?.inid)
    return afterAdd(await addItemOfProduct(ticked, code), visit);
  const label = isNumberMode()
    ? { barcode: '', startManual: 'Y', startNo: String(BigInt(code) - 1n) }
    : { barcode: code };
  await addManualItem(scannedName(code), label);
  await takeOverLabel();
}

/** Each scan adds a line. The camera comes back for the next label until the user leaves it. */
export function enableBarcodes(visit: Visit): void {
  barcode.enable(visit, {
    force: screen.isAssets,
    enabled: takesScans,
    async scan(code) {
      if (code) await visit.keep(addScanned(code, visit));
      if (usesCamera()) barcode.setStatus();
    },
  });
}

/** Gives a line the next code that is scanned. */
export async function scanOnto(tableID: number): Promise<void> {
  const code = labelIn(await barcode.manualScan());
  const line = lines.get(tableID);
  if (!code || !line || (await isRefused(code, line))) return;
  await lines.save({ tableID, ...(isNumberMode() ? { rcno: String(BigInt(code)) } : { rcbarcode: code }) });
  await takeOverLabel();
}
