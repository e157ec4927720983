import { addReason } from '#core/sync/requests/syncDialogs';
import { sync } from '#core/sync/sync';
import { barcode } from '#core/toolkit/barcode/barcode';
import { showScanIgnoredMessage } from '#core/toolkit/barcode/receivers';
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

/** The code for "no location", with which a location is cleared. */
export const NO_LOCATION = 'NULL';

export interface ChosenLocation {
  /** The code of the location in capitals, or `NO_LOCATION`. */
  code: string;
  rows: Code[];
}

/** The status of a code that the office has deleted. */
const DELETED = 'D';

const UNCONFIRMED_TEXT = 'The office could not confirm this location. Please try again.';

/** Reads the locations with this code from the device. `locationCode` is in capitals. */
const readStoredLocations = async (locationCode: string): Promise<Code[]> =>
  (await code.getByCode('Location', locationCode)).filter(({ ccode }) => ccode.toUpperCase() === locationCode);

/**
 * Checks whether there is a location with this code. Always asks the office, because a location that is stored on this
 * device may have been deleted there. If there is none, tells the user, and returns an empty error.
 */
async function check(text: string): Promise<ChosenLocation | { error: string }> {
  const locationCode = text.toUpperCase();
  if (!locationCode) return { error: '' };
  if (locationCode === NO_LOCATION) return { code: locationCode, rows: [] };
  const result = await sync.syncCode('Location', locationCode, true);
  if (result.outcome !== 'done') return { error: addReason(UNCONFIRMED_TEXT, result) };
  const isInOffice = result.updates.Code?.some(
    ({ ccode, csyncstatus }) => String(ccode).toUpperCase() === locationCode && csyncstatus !== DELETED,
  );
  const rows = isInOffice ? await readStoredLocations(locationCode) : [];
  if (rows.length) return { code: locationCode, rows };
  void message.alert('Invalid Location Entered');
  return { error: '' };
}

async function isKnown(text: string): Promise<boolean> {
  if ((await readStoredLocations(text.toUpperCase())).length) return true;
  return getConnection() !== 'none' && 'code' in (await check(text));
}

async function lookup(text: string): Promise<string | undefined> {
  const entries = { kind: 'Location', short: 'ccode', line: 'cdesc', result: 'ccode', location: text } as const;
  return (await globalLookup.pick(entries))?.value;
}

/**
 * Opens the dialog "Set New Location", in which the user types, scans or chooses a location. It closes when the office
 * has confirmed the location. Returns undefined if the user cancels.
 */
function locate(initialText = ''): Promise<ChosenLocation | undefined> {
  const entry = createState({ text: initialText, error: '' });
  const setText = (text: string) => Object.assign(entry, { text, error: '' });
  let isChecking = false;
  let closeDialog: (chosen: ChosenLocation) => void;

  async function save(text = entry.text): Promise<void> {
    if (isChecking) return;
    isChecking = true;
    const result = await check(text).finally(() => {
      isChecking = false;
    });
    if ('code' in result) closeDialog(result);
    else entry.error = result.error;
  }

  const chooseFromList = async () => setText((await lookup(entry.text)) ?? entry.text);
  const dialog = modals.show<ChosenLocation>((close) => {
    closeDialog = close;
    return {
      id: 'locationModal',
      title: 'Set New Location',
      content: scanInput({
        id: 'newlocation',
        label: 'New Location',
        value: entry.text,
        error: entry.error,
        onInput: setText,
        onEnter: () => save(),
        extraControl: button({ text: 'Choose Location', icon: 'search', iconOnly: true, run: chooseFromList }),
      }),
      buttons: [
        { text: 'Cancel', run: () => close() },
        {
          text: 'Barcode',
          icon: 'barcode',
          visible: () => shell.scanButtonState !== 'hidden',
          run: () => barcode.setStatus(),
        },
        { text: 'Clear Location', run: () => save(NO_LOCATION) },
        { text: 'Set Location', run: () => save() },
      ],
    };
  });

  function scan(text: string): void {
    // While a location is being checked, another one isn't accepted. Otherwise, objects could end up in the wrong
    // place.
    if (isChecking) return void showScanIgnoredMessage();
    setText(text);
    void attempt('Set Location', save);
  }
  return barcode.scanDuring(dialog, { scan });
}

/** Lets the user name a location in the warehouse. */
export const location = {
  locate,
  check,
  /** Like `check`, but only asks the office if the location isn't stored on this device. So it also works offline. */
  isKnown,
  /** Opens the list of locations that begin with a text. Returns the chosen code, or undefined if the user cancels. */
  lookup,
};
