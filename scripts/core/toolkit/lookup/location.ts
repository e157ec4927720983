import { addReason } from '#core/sync/requests/syncDialogs';
import { sync } from '#core/sync/sync';
import { barcode } from '#core/toolkit/barcode/barcode';
import { showBusyMessage } from '#core/toolkit/barcode/receivers';
import { globalLookup } from '#core/toolkit/lookup/globalLookup';
import { button } from '#core/view/controls/commands';
import { scanInput } from '#core/view/controls/scanInput';
import { attempt } from '#core/view/dialogs/attempt';
import { message } from '#core/view/dialogs/message';
import { modals } from '#core/view/dialogs/modals';
import { getConnection } from '#core/view/dialogs/networkCheck';
import { shell } from '#core/view/shell/shellState';
import type { Code } from '#database/rows';
import { code } from '#records/codes/code';
import { createState } from '#session/current';

/** What stands for no location at all. */
export const NO_LOCATION = 'NULL';

export interface ChosenLocation {
  /** In capitals, or `NO_LOCATION`. */
  code: string;
  rows: Code[];
}

const UNCHECKED = 'The office could not confirm this location. Please try again.';

const onDevice = async (wanted: string): Promise<Code[]> =>
  (await code.getByCode('Location', wanted)).filter(({ ccode }) => ccode.toUpperCase() === wanted);

/** The office is always asked first: a place that only this device remembers may be gone. */
async function check(text: string): Promise<ChosenLocation | { error: string }> {
  const wanted = text.toUpperCase();
  if (!wanted) return { error: '' };
  if (wanted === NO_LOCATION) return { code: wanted, rows: [] };
  const answer = await sync.syncCode('Location', wanted, true);
  if (answer.outcome !== 'done') return { error: addReason(UNCHECKED, answer) };
  const isThere = answer.updates.Code?.some(
    ({ ccode, csyncstatus }) => String(ccode).toUpperCase() === wanted && csyncstatus !== 'D',
  );
  const rows = isThere ? await onDevice(wanted) : [];
  if (rows.length) return { code: wanted, rows };
  void message.alert('Invalid Location Entered');
  return { error: '' };
}

async function isKnown(text: string): Promise<boolean> {
  if ((await onDevice(text.toUpperCase())).length) return true;
  return getConnection() !== 'none' && 'code' in (await check(text));
}

async function lookup(text: string): Promise<string | undefined> {
  const entries = { kind: 'Location', short: 'ccode', line: 'cdesc', result: 'ccode', location: text } as const;
  return (await globalLookup.pick(entries))?.value;
}

function locate(start = ''): Promise<ChosenLocation | undefined> {
  const entry = createState({ text: start, error: '' });
  const write = (text: string) => Object.assign(entry, { text, error: '' });
  let isChecking = false;
  let accept: (chosen: ChosenLocation) => void;

  async function save(text = entry.text): Promise<void> {
    if (isChecking) return;
    isChecking = true;
    const answer = await check(text).finally(() => {
      isChecking = false;
    });
    if ('code' in answer) accept(answer);
    else entry.error = answer.error;
  }

  const pick = async () => write((await lookup(entry.text)) ?? entry.text);
  const dialog = modals.show<ChosenLocation>((close) => {
    accept = close;
    return {
      id: 'locationModal',
      title: 'Set New Location',
      content: scanInput({
        id: 'newlocation',
        label: 'New Location',
        value: entry.text,
        error: entry.error,
        onInput: write,
        onEnter: () => save(),
        extraControl: button({ text: 'Choose Location', icon: 'search', iconOnly: true, run: pick }),
      }),
      buttons: [
        { text: 'Cancel', run: () => close() },
        { text: 'Barcode', icon: 'barcode', visible: () => shell.barcode !== 'hidden', run: () => barcode.setStatus() },
        { text: 'Clear Location', run: () => save(NO_LOCATION) },
        { text: 'Set Location', run: () => save() },
      ],
    };
  });

  /** A code that comes while another is looked up could move objects to where nobody meant. */
  function scan(text: string): void {
    if (isChecking) return void showBusyMessage();
    write(text);
    void attempt('Set Location', save);
  }
  return barcode.scanDuring(dialog, { scan });
}

/** Naming a place in the warehouse. */
export const location = {
  /** The window "Set New Location"; nothing for a cancel. It has the scanner for as long as it is open. */
  locate,
  /** Checks a text without the window. Of an invalid one the user is told; `error` says why it could not be checked. */
  check,
  /** For work that goes on without a network: the office is asked only about a place that the device does not hold. */
  isKnown,
  /** The list of locations, opened on this text. */
  lookup,
};
