import { barcode } from '#core/toolkit/barcode/barcode';
import { tellBusy, usesCamera } from '#core/toolkit/barcode/receivers';
import { attempt } from '#core/view/layers/attempt';
import { message } from '#core/view/layers/message';
import type { Visit } from '#core/view/pages/visit';
import { joinStandIns } from '#records/items/joinStandIns';
import { codeIn, isSameLabel } from '#records/items/labels';
import { remcost } from '#records/items/remcost';
import { UNKNOWN_ITEM } from '#records/items/standIns';
import { current } from '#session/current';
import { turns } from '#values/turns';
import { addItemOfProduct } from '../assets/products';
import { type Line, modeOf } from '../state/line';
import { lines } from '../state/lines';
import { place, storedName } from '../state/place';
import { screen, uses } from '../state/screen';
import { afterAdd } from './afterAdd';
import { storeManualItem } from './manualItem';
import { barcodeAfter, isDigits, labels } from './numbering';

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

/** What shows the user how his scan has ended. */
type Show = () => Promise<unknown>;

/** Tells why the line can't have the code; nothing when it can. */
async function refusalOf(code: string, line: Labelled): Promise<Show | undefined> {
  if (isNumberMode() && !isDigits(code)) return () => message.alert('Barcodes must be a number.');
  const isDouble = await lines.write(() => isTaken(code, line));
  return isDouble ? () => message.alert('Barcode %1 is already in use.', { params: code }) : undefined;
}

/** A label may have been scanned elsewhere before its piece was known. */
async function takeOverLabel(): Promise<void> {
  if (await joinStandIns([current.removal.rnumber])) await lines.reload();
}

async function addScanned(scanned: string, visit: Visit): Promise<Show> {
  const code = labelIn(scanned);
  const { rclot, rctag } = labels;
  const refusal = await refusalOf(code, { tableID: 0, rcto: storedName(place.dest), rclot, rctag });
  if (refusal) return refusal;
  // A product stays chosen while a search hides it.
  const [ticked] = [...lines.ticked(), ...lines.ticks.all];
  if (screen.isAssets && ticked && lines.get(ticked)?.inid) {
    const id = await addItemOfProduct(ticked, code);
    return () => afterAdd(id, visit);
  }
  const label = isNumberMode()
    ? { barcode: '', startManual: 'Y', startNo: String(BigInt(code) - 1n) }
    : { barcode: code };
  const show = await storeManualItem(scannedName(code), label);
  await takeOverLabel();
  return show;
}

/**
 * Each scan adds a line, whatever the user still has to read or to answer about those before. The camera comes back for
 * the next label until he leaves it.
 */
export function enableBarcodes(visit: Visit): void {
  const inTurn = turns();
  const showLater = (show: Show) =>
    attempt('Barcode', async () => {
      await inTurn(show);
      if (usesCamera() && !visit.isOver) barcode.setStatus();
    });
  barcode.enable(visit, {
    force: screen.isAssets,
    enabled: takesScans,
    stores: true,
    scan: async (code) => void showLater(await addScanned(code, visit)),
  });
}

/** Gives a line the next code that is scanned and that it can have. */
export async function scanOnto(tableID: number): Promise<void> {
  const code = labelIn(await barcode.manualScan());
  const line = lines.get(tableID);
  if (!code || !line) return;
  const refusal = await refusalOf(code, line);
  if (refusal) {
    // Who scans on is not yet back at the line, but means no other piece.
    await barcode.during(refusal(), { scan: tellBusy, goesOnWhileAsking: true });
    return scanOnto(tableID);
  }
  await lines.save({ tableID, ...(isNumberMode() ? { rcno: String(BigInt(code)) } : { rcbarcode: code }) });
  if (!isNumberMode()) labels.rcbarcode = barcodeAfter(code);
  await takeOverLabel();
}
