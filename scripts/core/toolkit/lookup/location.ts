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
import type { ReferenceData } from '#database/rows';
import { code } from '#records/codes/code';
import { createState } from '#session/current';

/** The code for "no location", with which a location is cleared. */
export const NO_LOCATION = 'NULL';

export interface ChosenLocation {
  /** The code of the location in capitals, or `NO_LOCATION`. */
  code: string;
  rows: ReferenceData[];
}

const DELETED = 'D';

const UNCONFIRMED_TEXT = 'The office could not confirm this location. Please try again.';

/** The `locationCode` is in capitals. */
async function readStoredLocations(locationCode: string): Promise<ReferenceData[]> {
  const locations = await code.getByCode('Location', locationCode);
  return locations.filter(({ ccode: storedCode }) => storedCode.toUpperCase() === locationCode);
}

/**
 * Always asks the server, because a location that is stored on this device may have been deleted there. An unknown
 * location results in an empty error, because the user has already read a message about it.
 */
async function checkLocationOnServer(text: string): Promise<ChosenLocation | { error: string }> {
  const locationCode = text.toUpperCase();
  if (!locationCode) return { error: '' };
  if (locationCode === NO_LOCATION) return { code: locationCode, rows: [] };
  const result = await sync.syncCode('Location', locationCode);
  if (result.outcome !== 'done') return { error: addReason(UNCONFIRMED_TEXT, result) };
  const existsOnServer = result.updates.Code?.some(
    ({ ccode: receivedCode, csyncstatus: status }) =>
      String(receivedCode).toUpperCase() === locationCode && status !== DELETED,
  );
  const rows = existsOnServer ? await readStoredLocations(locationCode) : [];
  if (rows.length) return { code: locationCode, rows };
  void message.alert('Invalid Location Entered');
  return { error: '' };
}

async function isKnown(text: string): Promise<boolean> {
  const storedLocations = await readStoredLocations(text.toUpperCase());
  if (storedLocations.length) return true;
  const isOnline = getConnection() !== 'none';
  return isOnline && 'code' in (await checkLocationOnServer(text));
}

async function chooseFromList(text: string): Promise<string | undefined> {
  const options = { kind: 'Location', short: 'ccode', line: 'cdesc', result: 'ccode', location: text } as const;
  return (await globalLookup.pick(options))?.value;
}

/** The dialog stays open until the server has confirmed the location, or the user cancels. */
function openLocationDialog(initialText = ''): Promise<ChosenLocation | undefined> {
  const entry = createState({ text: initialText, error: '' });
  const setText = (text: string) => Object.assign(entry, { text, error: '' });
  let isChecking = false;
  let closeDialog: (chosen: ChosenLocation) => void;

  async function save(text = entry.text): Promise<void> {
    if (isChecking) return;
    isChecking = true;
    const result = await checkLocationOnServer(text).finally(() => {
      isChecking = false;
    });
    if ('code' in result) closeDialog(result);
    else entry.error = result.error;
  }

  const fillInFromList = async () => setText((await chooseFromList(entry.text)) ?? entry.text);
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
        extraControl: button({ text: 'Choose Location', icon: 'search', iconOnly: true, run: fillInFromList }),
      }),
      buttons: [
        { text: 'Cancel', run: () => close() },
        {
          text: 'Barcode',
          icon: 'barcode',
          visible: () => shell.scanButtonState !== 'hidden',
          run: () => barcode.setStatus(), // starts scanning, like the scan button in the header
        },
        { text: 'Clear Location', run: () => save(NO_LOCATION) },
        { text: 'Set Location', run: () => save() },
      ],
    };
  });

  function scan(text: string): void {
    // Don't accept another location while the server is checking one. Otherwise, objects could get the wrong location.
    if (isChecking) return void showScanIgnoredMessage();
    setText(text);
    void attempt('Set Location', save);
  }
  return barcode.scanDuring(dialog, { scan });
}

export const location = {
  locate: openLocationDialog,
  check: checkLocationOnServer,
  /** Like `check`, but only asks the server if the location isn't stored on this device. So this also works offline. */
  isKnown,
  /** Opens the list of locations that match a text, and returns the chosen code. */
  lookup: chooseFromList,
};
