import { isAssetJob } from '#records/jobs/fineArt';
import { getSetting, isSettingOn } from '#session/codes';
import { createState, current } from '#session/current';
import { keyOrBlank } from '#values/varcheck';

/**
 * What the user has selected on the check-off page. It is reset when they leave, because the next job may be another
 * one.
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
  /** The diary entry that was tapped in the summary, if each diary entry is a check of its own. */
  tappedDiaryEntryId: '',
  /** The row of the summary that was tapped last, from 1. */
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

/** The settings of the company for checking off. */
export const checkOffSettings = {
  /** Whether each diary entry is a check of its own. Otherwise the checks belong to the whole job. */
  hasCheckPerDiaryEntry: () => isSettingOn('SingleCheckOffByDiary'),
  /** Whether several checks are done at the same time, so that an item can be ticked in only one of them. */
  hasParallelChecks: () => isSettingOn('MultipleCheckMode'),
  isCheckedByContainer: () => isSettingOn('InventoryCheckOffByContainer'),
  hasLocations: () => isSettingOn('InventoryCheckOffShowLocation'),
  isTapDisabled: (): boolean => getSetting('DisableCheckoffTap').check('yes'),
  /** Whether a scanned label is the barcode of an item. Otherwise it is the item's number. */
  hasBarcodeLabels: (): boolean => checkOffState.isFineArt || isAssetJob() || isSettingOn('UseBarcodeField'),
  /** Whether the app asks what to do with a label that no item has. Otherwise it only logs the label. */
  shouldAskAboutUnknown: (): boolean => getSetting('AllowErroneousScan').value === 'No',
};

/** Returns the id of the current diary entry, or an empty text if there is none. */
export const currentDiaryEntryId = (): string => keyOrBlank(current.diary.ddid);

/** Returns the id of the diary entry to which the page is limited, or an empty text if it shows the whole job. */
export const shownDiaryEntryId = (): string =>
  checkOffState.isDiary || checkOffState.isFineArt ? currentDiaryEntryId() : '';

/** Returns the id of the diary entry whose check is the current one, if each diary entry is a check of its own. */
export const activeDiaryEntryId = (): string => checkOffState.tappedDiaryEntryId || currentDiaryEntryId();

/** Returns the column by which the tiles are grouped: the container of an item, or its destination. */
export const tileGroupColumn = (): 'rcpackshortcut' | 'rcto' =>
  checkOffSettings.isCheckedByContainer() ? 'rcpackshortcut' : 'rcto';

export const getCheckIndex = (): number => checkOffState.checkIndex;
