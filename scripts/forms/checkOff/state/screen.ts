import { isAssetJob } from '#core/app/fineArt';
import { getSetting, isYes } from '#session/codes';
import { current, drawable } from '#session/current';
import { idOf } from '#values/varcheck';

/** What the user has chosen lasts for one visit: the next may be another job's. */
export const freshVisit = () => ({
  isDiary: false,
  isFineArt: false,
  /** The names of the job's checks, and the number of the one at work. */
  names: [] as readonly string[],
  num: 1,
  /** Stamped on every line that is checked. */
  location: '',
  /** Where each diary entry is a check: the one that was tapped in the summary. */
  chosenDiary: '',
  /** The row of the summary that was tapped last. */
  checkIndex: -1,
  /** Only the lines of this destination; "" is a destination too. */
  method: undefined as string | undefined,
  numberPick: '',
  hideChecked: false,
  isEditorMuted: false,
});

export const screen = drawable(freshVisit());

/** How the company checks off. */
export const uses = {
  visits: () => isYes('SingleCheckOffByDiary'),
  severalChecks: () => isYes('MultipleCheckMode'),
  containers: () => isYes('InventoryCheckOffByContainer'),
  locations: () => isYes('InventoryCheckOffShowLocation'),
  noTaps: (): boolean => getSetting('DisableCheckoffTap').check('yes'),
  /** A label is compared with the lines' barcodes, not with their numbers. */
  barcodes: (): boolean => screen.isFineArt || isAssetJob() || isYes('UseBarcodeField'),
  asksAboutUnknown: (): boolean => getSetting('AllowErroneousScan').value === 'No',
};

/** The id of the current diary entry; "" without one. */
export const currentEntry = (): string => idOf(current.diary.ddid);

/** The entry to whose lines the screen is limited; "" for the whole job. */
export const scopeEntry = (): string => (screen.isDiary || screen.isFineArt ? currentEntry() : '');

/** Where each diary entry is a check: the one at work. */
export const checkEntry = (): string => screen.chosenDiary || currentEntry();

export const groupColumn = (): 'rcpackshortcut' | 'rcto' => (uses.containers() ? 'rcpackshortcut' : 'rcto');

export const getCheckIndex = (): number => screen.checkIndex;
