import { signal } from '@preact/signals-core';
import { type CodeBuffer, type CodesByType, createCodeBuffer } from './codeBuffer';
import { current } from './current';
import { blankRow, type JobRow, type ReferenceRow } from './rows';

/*
 * The reference data of the office, whose rows are called codes: settings, pick lists, staff and much more. It is read
 * from the database once, and then kept in memory. Each code belongs to a type, such as "Setting" or "Packing", and has
 * a key within this type.
 */

interface CodeEntry {
  /** What the user has selected for a setting, or else the default. For all other types, the description. */
  value: string;
  /** A copy, which the caller may change. */
  record: ReferenceRow;
  /**
   * Whether the value or the column `cvalue` is this text. Capitals and spaces at the ends don't matter. An empty text
   * never matches.
   */
  check(text: string): boolean;
}

/** After a change, the signal gets the same buffer in a new object, so that everything that reads it is drawn again. */
const loadedReferenceData = signal<{ buffer?: CodeBuffer }>({});

const normalize = (text: unknown): string =>
  String(text ?? '')
    .trim()
    .toLowerCase();

class CachedCodeEntry implements CodeEntry {
  value: string;
  readonly #row: ReferenceRow | undefined;
  #copy: ReferenceRow | undefined;

  constructor(value = '', row?: ReferenceRow) {
    this.value = value;
    this.#row = row;
  }

  /** Only creates the copy when it is needed, because some callers read the values of thousands of rows. */
  get record(): ReferenceRow {
    this.#copy ??= blankRow<ReferenceRow>(this.#row);
    return this.#copy;
  }

  check(text: string): boolean {
    const searchedText = normalize(text);
    if (searchedText === '') return false;
    return normalize(this.value) === searchedText || normalize((this.#copy ?? this.#row)?.cvalue) === searchedText;
  }
}

const findLoadedEntry = (type: string, key: string) => loadedReferenceData.value.buffer?.get(type)?.().entries.get(key);

function createEntry(type: string, key: string): CachedCodeEntry {
  const code = findLoadedEntry(type, key);
  return new CachedCodeEntry(code?.value, code?.row);
}

/**
 * Returns the unit that the user prefers, such as "Kgs". If this is "Disabled", returns the company's: "K" for
 * kilograms, or "L" for pounds.
 */
function getWeightSetting(): CachedCodeEntry {
  const userSetting = createEntry('Setting', 'PreferredWeightDisplay');
  if (userSetting.value !== 'Disabled') return userSetting;
  const companySetting = createEntry('SysParam', 'DisplayWeights');
  companySetting.value = companySetting.record.cvalue;
  return companySetting;
}

/**
 * If the code doesn't exist, its value and all columns are empty texts. An `effect` that calls this function runs again
 * when the reference data changes.
 */
export function getBuffer(type: string, key: string): CodeEntry {
  // This setting has no effect, because `MessageCheckInterval` says how often the app synchronises.
  if (type === 'Setting' && key === 'BackgroundSyncInterval') return new CachedCodeEntry('Disabled');
  if (type === 'Setting' && key === 'DisplayWeights') return getWeightSetting();
  return createEntry(type, key);
}

export const getSetting = (settingName: string): CodeEntry => getBuffer('Setting', settingName);
export const getSMSTemplate = (templateName: string): CodeEntry => getBuffer('SMSTemplate', templateName);
// The app doesn't use this function yet. Keep it and its name.
/** The value of the parameter is in `record.cvalue`. */
export const getSysParam = (parameterName: string): CodeEntry => getBuffer('SysParam', parameterName);

/** Whether the value is exactly "Yes". Use `getSetting(name).check('Yes')` if it may also be "yes". */
export const isSettingOn = (settingName: string): boolean => getSetting(settingName).value === 'Yes';
/** A parameter of the company, such as "CompCode". */
export const getParameter = (parameterName: string): string =>
  findLoadedEntry('SysParam', parameterName)?.row.cvalue ?? '';
export const isParameterOn = (parameterName: string): boolean => getParameter(parameterName).toUpperCase() === 'Y';

/** Don't change the rows: they aren't copies, and the whole app uses the same objects. */
export const getBufferList = (type: string): ReferenceRow[] =>
  loadedReferenceData.value.buffer?.get(type)?.().rows ?? [];

function setBuffer(type: string, key: string, value: string): void {
  const code = loadedReferenceData.peek().buffer?.get(type)?.().entries.get(key);
  const column = type === 'Setting' ? 'cvalue' : 'cdesc';
  if (!code || (code.value === value && code.row[column] === value)) return;
  code.value = value;
  code.row[column] = value;
  loadedReferenceData.value = { ...loadedReferenceData.peek() };
}

/** Only changes the setting in memory, and not in the database. */
export const setSetting = (settingName: string, value: string): void => setBuffer('Setting', settingName, value);

/** Replaces all reference data in memory. */
export function fillCodeBuffer(codesByType: CodesByType): void {
  loadedReferenceData.value = { buffer: createCodeBuffer(codesByType) };
}

/** There are also spaces at both ends, so that " AB " only matches a whole word. */
const separateBySpaces = (list: string): string =>
  ` ${list
    .split(/[\s,]+/)
    .filter(Boolean)
    .join(' ')} `;

/** "ABC, North Sea" contains "ABC" and "North Sea", but not "AB". Commas and spaces separate the entries. */
export const hasListItem = (list: string, item: string): boolean =>
  separateBySpaces(list).includes(separateBySpaces(item));

/**
 * The office can limit a setting to some types of jobs, exclude some types, or limit it to some branches. Then both the
 * job and the user must belong to one of these branches. A user without a branch belongs to all of them.
 */
export function isSettingApplicable(settingName: string, job: Partial<JobRow> = current.removal): boolean {
  const { cdomtypes: includedTypes, cextypes: excludedTypes, cbranches: branches } = getSetting(settingName).record;
  const { rtype: jobType, rbrch: jobBranch } = job;
  const userBranch = current.user.cbranch;
  if (jobType && includedTypes && !hasListItem(includedTypes, jobType)) return false;
  if (jobType && excludedTypes && hasListItem(excludedTypes, jobType)) return false;
  if (!branches) return true;
  const includesJob = !!jobBranch && hasListItem(branches, jobBranch);
  const includesUser = !userBranch || hasListItem(branches, userBranch);
  return includesJob && includesUser;
}
