import { isAssetJob } from '#records/jobs/fineArt';
import { getSetting, isSettingOn } from '#session/codes';
import { createState, current } from '#session/current';
import { keyOrBlank } from '#values/varcheck';

/** What the user has chosen lasts for one visit: the next may be another job's. */
export const initialCheckOffState = () => ({
  isDiary: false,
  isFineArt: false,
  /** The names of the job's checks, and the number of the one at work. */
  checkNames: [] as readonly string[],
  num: 1,
  /** Stamped on every line that is checked. */
  location: '',
  /** Where each diary entry is a check: the one that was tapped in the summary. */
  tappedEntryId: '',
  /** The row of the summary that was tapped last. */
  checkIndex: -1,
  /** Only the lines of this destination; "" is a destination too. */
  method: undefined as string | undefined,
  typedNumber: '',
  hideChecked: false,
  isEditorSuppressed: false,
});

export const checkOffState = createState(initialCheckOffState());

/** How the company checks off. */
export const checkOffSettings = {
  isPerEntry: () => isSettingOn('SingleCheckOffByDiary'),
  hasParallelChecks: () => isSettingOn('MultipleCheckMode'),
  isByContainer: () => isSettingOn('InventoryCheckOffByContainer'),
  hasLocations: () => isSettingOn('InventoryCheckOffShowLocation'),
  isTapDisabled: (): boolean => getSetting('DisableCheckoffTap').check('yes'),
  /** A label is compared with the lines' barcodes, not with their numbers. */
  hasBarcodeLabels: (): boolean => checkOffState.isFineArt || isAssetJob() || isSettingOn('UseBarcodeField'),
  shouldAskAboutUnknown: (): boolean => getSetting('AllowErroneousScan').value === 'No',
};

/** The id of the current diary entry; "" without one. */
export const currentEntryId = (): string => keyOrBlank(current.diary.ddid);

/** The entry to whose lines the screen is limited; "" for the whole job. */
export const scopeEntryId = (): string => (checkOffState.isDiary || checkOffState.isFineArt ? currentEntryId() : '');

/** Where each diary entry is a check: the one at work. */
export const activeEntryId = (): string => checkOffState.tappedEntryId || currentEntryId();

export const tileGroupColumn = (): 'rcpackshortcut' | 'rcto' =>
  checkOffSettings.isByContainer() ? 'rcpackshortcut' : 'rcto';

export const getCheckIndex = (): number => checkOffState.checkIndex;
