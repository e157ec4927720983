import { isAssetJob } from '#records/jobs/fineArt';
import { getSetting, isSettingOn } from '#session/codes';
import { createState, current } from '#session/current';
import { keyOrBlank } from '#values/varcheck';

export const initialCheckOffState = () => ({
  /** Whether the page was opened for a diary entry, not for the whole job. */
  isDiary: false,
  isFineArt: false,
  checkNames: [] as readonly string[],
  /** From 1. */
  checkNumber: 1,
  /** Each item that is ticked in the current check gets this location. */
  location: '',
  /** The entry that the user has tapped in the summary, if each entry has its own check. */
  tappedDiaryEntryId: '',
  /** The row of the summary that was tapped last, from 1, or -1 for none. */
  checkIndex: -1,
  /** Undefined shows the items for all destinations, and an empty text those without a destination. */
  selectedDestination: undefined as string | undefined,
  /** Only the items with this number are shown. */
  typedNumber: '',
  hideChecked: false,
  /** Whether the form of an item no longer opens when it is ticked. */
  isEditorSuppressed: false,
});

export const checkOffState = createState(initialCheckOffState());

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

/** The crew is working at this entry. The ID is empty if there is none. */
export const currentDiaryEntryId = (): string => keyOrBlank(current.diary.ddid);

/** The page only shows the items of this entry. If the ID is empty, the page shows the whole job. */
export const shownDiaryEntryId = (): string =>
  checkOffState.isDiary || checkOffState.isFineArt ? currentDiaryEntryId() : '';

/** The crew ticks items for this entry, if each entry has its own check. */
export const activeDiaryEntryId = (): string => checkOffState.tappedDiaryEntryId || currentDiaryEntryId();

/** The items are grouped by their container (`rcpackshortcut`) or their destination. */
export const tileGroupColumn = (): 'rcpackshortcut' | 'rcto' =>
  checkOffSettings.isCheckedByContainer() ? 'rcpackshortcut' : 'rcto';

export const getCheckIndex = (): number => checkOffState.checkIndex;
