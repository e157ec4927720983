import { isAssetJob } from '#records/jobs/fineArt';
import { getSetting, isSettingOn } from '#session/codes';
import { createState, current } from '#session/current';
import { keyOrBlank } from '#values/varcheck';

/**
 * Returns the initial state of the check-off page, where the crew ticks the items that they find in an inventory check
 * such as "Loading". The state is reset when the user leaves the page, because the next job may be another one.
 */
export const initialCheckOffState = () => ({
  /** Whether the page was opened for a diary entry, not for the whole job. */
  isDiary: false,
  isFineArt: false,
  /** The names of the job's checks, such as "Loading" and "Delivery". */
  checkNames: [] as readonly string[],
  /** The number of the current check, from 1. */
  checkNumber: 1,
  /** The location of the current check. Each item that is ticked gets it. */
  location: '',
  /** The ID of the diary entry that the user has tapped in the summary, if each diary entry has its own check. */
  tappedDiaryEntryId: '',
  /** The row of the summary that was tapped last, from 1, or -1 for none. */
  checkIndex: -1,
  /**
   * The destination whose items are shown, or undefined for all. An empty text shows the items without a destination.
   */
  selectedDestination: undefined as string | undefined,
  /** Only the items with this number are shown. */
  typedNumber: '',
  hideChecked: false,
  /** Whether the form of an item no longer opens when it is ticked. */
  isEditorSuppressed: false,
});

export const checkOffState = createState(initialCheckOffState());

/** The settings of the office for the inventory checks, in which the crew ticks the items that they find. */
export const checkOffSettings = {
  /** Whether each diary entry, such as the uplift, has its own check. Otherwise the checks belong to the whole job. */
  hasCheckPerDiaryEntry: () => isSettingOn('SingleCheckOffByDiary'),
  /** Whether several checks are done at the same time, so that an item can be ticked in only one of them. */
  hasParallelChecks: () => isSettingOn('MultipleCheckMode'),
  /** Whether the items are grouped by the containers in which they are packed, and ticked together. */
  isCheckedByContainer: () => isSettingOn('InventoryCheckOffByContainer'),
  hasLocations: () => isSettingOn('InventoryCheckOffShowLocation'),
  /** Whether the user can look at the checks, but not tick items: neither by a tap nor by a scan. */
  isReadOnly: (): boolean => getSetting('DisableCheckoffTap').check('yes'),
  /** Whether a scanned label is the barcode of an item. Otherwise it is the item's number. */
  hasBarcodeLabels: (): boolean => checkOffState.isFineArt || isAssetJob() || isSettingOn('UseBarcodeField'),
  /** Whether the app asks what to do with a label that no item has. Otherwise it only logs the label. */
  shouldAskAboutUnknown: (): boolean => getSetting('AllowErroneousScan').value === 'No',
};

/** Returns the ID of the diary entry at which the crew is working, or an empty text if there is none. */
export const currentDiaryEntryId = (): string => keyOrBlank(current.diary.ddid);

/**
 * Returns the ID of the diary entry whose items the page shows. This is the current entry if the page was opened for a
 * diary entry (`isDiary`) or for works of art. Otherwise the page shows the whole job, and the ID is empty.
 */
export const shownDiaryEntryId = (): string =>
  checkOffState.isDiary || checkOffState.isFineArt ? currentDiaryEntryId() : '';

/**
 * Returns the ID of the diary entry for which the crew ticks items, if each entry has its own check. This is the entry
 * that they have tapped in the summary, or else the current one.
 */
export const activeDiaryEntryId = (): string => checkOffState.tappedDiaryEntryId || currentDiaryEntryId();

/** Returns the column by which the tiles are grouped: the container of an item, or its destination. */
export const tileGroupColumn = (): 'rcpackshortcut' | 'rcto' =>
  checkOffSettings.isCheckedByContainer() ? 'rcpackshortcut' : 'rcto';

export const getCheckIndex = (): number => checkOffState.checkIndex;
