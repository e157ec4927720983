import { barcode } from '#core/toolkit/barcode/barcode';
import { isCameraEnabled, showBusyMessage } from '#core/toolkit/barcode/receivers';
import { attempt } from '#core/view/dialogs/attempt';
import { message } from '#core/view/dialogs/message';
import type { Visit } from '#core/view/pages/visit';
import { codeOfLabel, isSameLabel } from '#records/items/labels';
import { mergePlaceholders } from '#records/items/mergePlaceholders';
import { UNKNOWN_ITEM } from '#records/items/placeholders';
import { remcost } from '#records/items/remcost';
import { current } from '#session/current';
import { createQueue } from '#values/queue';
import { addProductItem } from '../assets/products';
import { type Line, modeOf } from '../state/line';
import { lines } from '../state/lines';
import { inventorySettings, inventoryState } from '../state/screen';
import { selectedPlace, toStoredName } from '../state/selectedPlace';
import { storeManualItem } from './manualItem';
import { incrementBarcode, isDigits, nextLabels } from './numbering';
import { showAddedLine } from './showAddedLine';

export const canScan = (): boolean =>
  inventoryState.mode === 'A' && (inventorySettings.hasBarcodes() || inventoryState.isAssetJob);

const isNumberMode = (): boolean => !inventoryState.isAssetJob && !inventorySettings.hasBarcodeColumn();

const scannedName = (code: string): string => `Scanned Item: ${code}`;

const codeHere = (label: string): string => codeOfLabel(label, current.removal.rnumber);
const labelIn = (scanned = ''): string => (isNumberMode() ? codeHere(scanned) : scanned);

type Labelled = Pick<Line, 'tableID' | 'rcto'> & Partial<Pick<Line, 'rclot' | 'rctag'>>;

/** Whether another line bears the code. Where lines get no numbers, only its description tells. */
async function isTaken(code: string, line: Labelled): Promise<boolean> {
  const bearsIt = ({ rcbarcode, rcdesc }: Line) =>
    isSameLabel(codeHere(code), codeHere(rcbarcode)) || (isNumberMode() && rcdesc === scannedName(code));
  const competes = (other: Line) =>
    other.tableID !== line.tableID &&
    other.rcdesc !== UNKNOWN_ITEM &&
    (inventoryState.isAssetJob || modeOf(other) === 'A');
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
  if (await mergePlaceholders([current.removal.rnumber])) await lines.reload();
}

async function addScanned(scanned: string, visit: Visit): Promise<Show> {
  const code = labelIn(scanned);
  const { rclot, rctag } = nextLabels;
  const refusal = await refusalOf(code, { tableID: 0, rcto: toStoredName(selectedPlace.dest), rclot, rctag });
  if (refusal) return refusal;
  // A product stays chosen while a search hides it.
  const [ticked] = [...lines.tickedIds(), ...lines.ticks.keys];
  if (inventoryState.isAssetJob && ticked && lines.get(ticked)?.inid) {
    const id = await addProductItem(ticked, code);
    return () => showAddedLine(id, visit);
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
  const inTurn = createQueue();
  const showLater = (show: Show) =>
    attempt('Barcode', async () => {
      await inTurn(show);
      if (isCameraEnabled() && !visit.hasEnded) barcode.setStatus();
    });
  barcode.enable(visit, {
    force: inventoryState.isAssetJob,
    enabled: canScan,
    shouldFinishBeforeLeaving: true,
    scan: async (code) => void showLater(await addScanned(code, visit)),
  });
}

/** Gives a line the next code that is scanned and that it can have. */
export async function scanLabelForLine(tableID: number): Promise<void> {
  const code = labelIn(await barcode.manualScan());
  const line = lines.get(tableID);
  if (!code || !line) return;
  const refusal = await refusalOf(code, line);
  if (refusal) {
    // Who scans on is not yet back at the line, but means no other piece.
    await barcode.scanDuring(refusal(), { scan: showBusyMessage, canScanDuringQuestions: true });
    return scanLabelForLine(tableID);
  }
  await lines.save({ tableID, ...(isNumberMode() ? { rcno: String(BigInt(code)) } : { rcbarcode: code }) });
  if (!isNumberMode()) nextLabels.rcbarcode = incrementBarcode(code);
  await takeOverLabel();
}
