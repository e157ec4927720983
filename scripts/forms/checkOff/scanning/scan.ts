import { barcode, type ScanReceiver } from '#core/toolkit/barcode/barcode';
import { usesCamera } from '#core/toolkit/barcode/receivers';
import { attempt } from '#core/view/layers/attempt';
import { message } from '#core/view/layers/message';
import type { Visit } from '#core/view/pages/visit';
import { whereKnown } from '#records/base/filter';
import { remcost } from '#records/items/remcost';
import { isUnknown, SCANNED_OBJECT } from '#records/items/standIns';
import { current } from '#session/current';
import { events } from '#session/events';
import { checkGroup, isReady, linesInContainer, selectItem } from '../checking/selectItem';
import type { Line } from '../state/line';
import { isChecked, letterOf, stock } from '../state/marks';
import { currentEntry, screen, uses } from '../state/screen';
import { codeOf, numberIn } from './labels';
import { unmatched } from './unmatched';

/** Where a label stands. One without a number stays a barcode, on the line that was made for it too. */
function labelIn(code: string) {
  const number = uses.barcodes() ? undefined : numberIn(code);
  return number ? (['rcno', number] as const) : (['rcbarcode', code] as const);
}

/**
 * What speaks against a line being the piece that was scanned, where several have its label: each destination may have its
 * own piece 1, and two phones may have given one number. The weightiest comes first.
 */
const doubts = (line: Line): number[] => [
  Number(isUnknown(line)),
  Number(screen.method !== undefined && line.rcto !== screen.method),
  Number(!letterOf.value(line)),
  Number(!!isChecked(line)),
  Number.parseInt(line.rcno, 10) || 0,
];

function byDoubts(one: Line, other: Line): number {
  const others = doubts(other);
  return doubts(one).reduce((difference, doubt, place) => difference || doubt - others[place]!, 0);
}

/** The piece with this label, whatever the screen shows of the job at the moment. */
async function lineOf(code: string): Promise<Line | undefined> {
  const [column, value] = labelIn(code);
  const [held] = stock.lines.filter((line) => line[column] === value).sort(byDoubts);
  if (held) return held;
  const diary = screen.isFineArt ? currentEntry() : '';
  const filter = { rp: current.removal.rnumber, estAct: 'A', ...whereKnown({ diary }) };
  const [line] = await remcost.get({ ...filter, conditions: [{ name: column, op: 'key', val: value }] }, { limit: 1 });
  return line;
}

/** The office gives a scanned object a reference of its own; the label lives on in its description. */
const objectAddedFor = (code: string): Line | undefined =>
  stock.lines.find(({ rcdesc }) =>
    [code, SCANNED_OBJECT].every((part) => rcdesc.toLowerCase().includes(part.toLowerCase())),
  );

function withoutLine(code: string): Promise<unknown> {
  const object = objectAddedFor(code);
  if (!object) return unmatched(code);
  return message.alert("Object %1 has already been added with the scan of '%2'", { params: [object.rcbarcode, code] });
}

const isContainer = (code: string): boolean =>
  uses.containers() && uses.barcodes() && /p/i.test(code) && linesInContainer(code).length > 0;

/** A line that was made for the label before its container had come is not what the label stands for. */
function checkOff(code: string, line?: Line): Promise<unknown> {
  const container = code.toUpperCase();
  if ((!line || isUnknown(line)) && isContainer(container)) return checkGroup(container, linesInContainer);
  return line ? selectItem(line) : withoutLine(code);
}

/** Comes back as soon as the code is placed: the next one waits neither for a write nor for an answer of the user. */
async function scanBarcode(scanned: string, visit: Visit): Promise<void> {
  const code = codeOf(scanned, current.removal.rnumber);
  if (code === undefined) {
    const text = 'Item is not assigned to this job. Please double-check your item.';
    return events.emit('notice', { title: 'Barcode Failed', text });
  }
  if (!code) return;
  const line = await visit.keep(lineOf(code));
  void attempt('Barcode', async () => {
    await visit.keep(checkOff(code, line));
    if (usesCamera() && !screen.isNamingCheck) barcode.setStatus(true);
  });
}

/** Codes that come while the lines are still read wait for them. */
export const scanner = (visit: Visit, opened: Promise<unknown>): ScanReceiver => ({
  scan: (code) => opened.then(() => scanBarcode(code, visit)),
  enabled: () => !screen.isNamingCheck,
  goesOnWhileAsking: true,
  init(fade) {
    const canScan = isReady();
    if (!canScan && stock.lines.length) fade();
    return canScan;
  },
});
