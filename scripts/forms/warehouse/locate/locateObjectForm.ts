import { sync, type Updates } from '#core/sync/sync';
import { barcode } from '#core/toolkit/barcode/barcode';
import { dynamicModal } from '#core/toolkit/editor/dynamicModal';
import { location } from '#core/toolkit/lookup/location';
import type { Command } from '#core/view/controls/commands';
import { message } from '#core/view/dialogs/message';
import { DataSource } from '#core/view/lists/dataSource';
import type { PageEvent } from '#core/view/pages/page';
import { storage } from '#device/storage';
import { createState, userKey } from '#session/current';
import { translate } from '#session/language/translation';
import { isWarehouseCustomer } from '../records/objectRecords';
import { SEARCH_FAILED, showRequestError, toRequestObjects } from '../records/objectRequests';
import { storeChangedColumns } from '../records/storedObjects';
import { countMoved, locationTarget, type MoveTarget, palletTarget, TO_LOCATE_HEADER } from './targets';

export interface ScannedObject {
  objectnumber: string;
  /** What the last request did with it. */
  objectstatus: string;
}

const NOT_KNOWN =
  'The office did not answer. It is not known whether the objects were moved. Your list is still here: it is safe to send it again.';

const scannedObjects = new DataSource<ScannedObject>({ key: ({ objectnumber }) => objectnumber });
const state = createState({ text: '', header: '', target: undefined as MoveTarget | undefined });

const keyOf = () => `objectsToLocate ${userKey()}`;

/** The list may be an hour's walk through the warehouse: an empty battery must not take it. */
const keep = (): void =>
  storage.set(keyOf(), JSON.stringify(scannedObjects.rows.map(({ objectnumber }) => objectnumber)));

function takeUp(): void {
  const numbers: string[] = JSON.parse(storage.get(keyOf()) ?? '[]');
  if (scannedObjects.rows.length || !numbers.length) return;
  scannedObjects.set(numbers.map((objectnumber) => ({ objectnumber, objectstatus: '' })));
  showCount();
}

function showCount(header = TO_LOCATE_HEADER): void {
  state.header = translate(header, scannedObjects.rows.length);
}

function add(objectnumber = state.text): void {
  state.text = '';
  if (!objectnumber) return;
  // Nobody waits for the alert: the scanner's next codes are on their way.
  if (scannedObjects.rows.some((row) => row.objectnumber === objectnumber))
    return void message.alert('%1 Already In List', { params: objectnumber });
  const row = { objectnumber, objectstatus: '' };
  scannedObjects.upsert(row);
  scannedObjects.scrollToRow(row);
  keep();
  showCount();
}

function remove(row: ScannedObject): void {
  scannedObjects.remove(row);
  keep();
  showCount();
}

async function clearList(): Promise<void> {
  const question = 'Are you sure you want to clear the Object List?';
  if (!(await message.askYesNo(question, { title: 'Delete Item', danger: true }))) return;
  scannedObjects.set([]);
  keep();
  state.header = '';
}

function aim(target: MoveTarget): void {
  state.target = target;
  if (!scannedObjects.rows.length) return;
  scannedObjects.set(scannedObjects.rows.map((row) => ({ ...row, objectstatus: '' })));
  showCount(target.header);
}

async function setLocation(): Promise<void> {
  const chosen = await location.locate();
  if (chosen) aim(locationTarget(chosen));
}

async function setPallet(): Promise<void> {
  const values = [{ text: 'Airline Pallet', value: 'pallet' } as const];
  const answer = await dynamicModal.open<{ pallet: string }>({ title: 'Set Pallet', item: {}, values });
  if (answer) aim(palletTarget(answer.row.pallet ?? ''));
}

/** What was scanned while the office was asked has not been sent: it gets no status, and is not cleared away. */
async function showOutcome(sent: readonly ScannedObject[], { Code = [] }: Updates, target: MoveTarget): Promise<void> {
  const numbers = sent.map(({ objectnumber }) => objectnumber);
  const counts = countMoved(numbers, Code, target);
  const moved = new Set(numbers.filter((_, place) => counts[place]));
  const marked = (row: ScannedObject) => ({ ...row, objectstatus: moved.has(row.objectnumber) ? target.status : '' });
  if (Code.length) scannedObjects.set(scannedObjects.rows.map(marked));
  state.header = translate(target.total, [moved.size, sent.length, target.name]);
  await storeChangedColumns(Code, target.changes);
  const report = translate(target.report, [counts.reduce((sum, count) => sum + count, 0), sent.length]);
  const question = `${report}\n\n${translate('Do you wish to clear the objects list?')}`;
  if (!(await message.askYesNo(question, { title: 'Clear List?' }))) return;
  scannedObjects.remove(...sent);
  keep();
}

async function locate(): Promise<void> {
  const [{ target }, sent] = [state, scannedObjects.rows];
  if (!target) return void message.alert('No Location Set');
  if (!sent.length) return void message.alert('Nothing To Locate');
  if (!(await message.askYesNo(target.question, { title: 'Proceed?', params: ['', '', target.name] }))) return;
  const reply = await sync.sendRequest(target.request(toRequestObjects(sent.map(({ objectnumber }) => objectnumber))));
  showRequestError(reply, SEARCH_FAILED, reply.outcome === 'unanswered' ? NOT_KNOWN : '');
  if (reply.outcome === 'done') await showOutcome(sent, reply.updates, target);
}

const commands: Command[] = [
  { text: 'Set Location', icon: 'extraLocation', run: setLocation },
  { text: 'Set Airline Pallet', icon: 'extraAirplane', visible: isWarehouseCustomer, run: setPallet },
  { text: 'Clear List', icon: 'trash', run: clearList },
];

/** List and target stay from one visit to the next, and the list for its user until he clears it. */
export const locateObjectForm = {
  state,
  scannedObjects,
  commands,
  add,
  remove,
  locate,
  show({ visit }: PageEvent): void {
    takeUp();
    barcode.enable(visit, { scan: add, canScanDuringQuestions: true });
  },
  reset(): void {
    scannedObjects.clear();
    Object.assign(state, { text: '', header: '', target: undefined });
  },
};
