import { signal } from '@preact/signals-core';
import { type CodeBuffer, type CodesByType, createCodeBuffer } from './codeBuffer';
import { current } from './current';
import { blankRow, type JobRow, type ReferenceRow } from './rows';

/*
 * The reference data of the office, whose rows are called codes: settings, pick lists, staff and much more. It is read
 * from the database once, and then kept in memory. Each code belongs to a type, such as "Setting" or "Packing", and has
 * a key within this type.
 */

/** A copy of a code. The caller may change it without changing the code itself. */
interface CodeEntry {
  value: string;
  record: ReferenceRow;
  /** Whether the value is this text, in capitals or not. An empty text never matches. */
  check(text: string): boolean;
}

/**
 * The codes in memory. After a code in the buffer was changed, the signal gets the same buffer in a new object, so that
 * everything that depends on codes is drawn again.
 */
const loadedReferenceData = signal<{ buffer?: CodeBuffer }>({});

/** Returns a text for comparing, because capitals and spaces at the ends don't matter. */
const normalize = (text: unknown): string =>
  String(text ?? '')
    .trim()
    .toLowerCase();

/**
 * A row of the reference data, such as a setting or an employee, with its value. If the row doesn't exist, the value
 * and all columns are empty texts, so that callers don't have to check this.
 */
class CachedCodeEntry implements CodeEntry {
  value: string;
  readonly #row: ReferenceRow | undefined;
  #copy: ReferenceRow | undefined;

  constructor(value = '', row?: ReferenceRow) {
    this.value = value;
    this.#row = row;
  }

  /**
   * A copy of the row. It is only created when it is needed, because some callers read the values of thousands of rows.
   */
  get record(): ReferenceRow {
    this.#copy ??= blankRow<ReferenceRow>(this.#row);
    return this.#copy;
  }

  /** Whether the value is this text. Capitals and spaces at the ends don't matter. */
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
 * Returns the setting for the unit in which weights are shown. This is the setting of the user. If it is "Disabled",
 * the setting of the company applies.
 */
function getWeightSetting(): CachedCodeEntry {
  const userSetting = createEntry('Setting', 'PreferredWeightDisplay');
  if (userSetting.value !== 'Disabled') return userSetting;
  const companySetting = createEntry('SysParam', 'DisplayWeights');
  companySetting.value = companySetting.record.cvalue;
  return companySetting;
}

/**
 * Returns a row of the reference data from memory, such as the setting "Use24HourTime". The row is found by its type
 * and its key. If it doesn't exist, all its values are empty. An `effect` that calls this function runs again when the
 * reference data changes.
 */
export function getBuffer(type: string, key: string): CodeEntry {
  if (type === 'Setting' && key === 'BackgroundSyncInterval') return new CachedCodeEntry('Disabled');
  if (type === 'Setting' && key === 'DisplayWeights') return getWeightSetting();
  return createEntry(type, key);
}

export const getSetting = (settingName: string): CodeEntry => getBuffer('Setting', settingName);
export const getSMSTemplate = (templateName: string): CodeEntry => getBuffer('SMSTemplate', templateName);
// The app doesn't use this function yet. Keep it and its name.
/** Returns a parameter of the company. Its value is in `record.cvalue`. */
export const getSysParam = (parameterName: string): CodeEntry => getBuffer('SysParam', parameterName);

/**
 * Whether a setting is exactly "Yes". If it may also be "yes" or "YES" at some offices, use
 * `getSetting(name).check('Yes')`.
 */
export const isSettingOn = (settingName: string): boolean => getSetting(settingName).value === 'Yes';
/** Returns the value of a parameter of the company, such as "CompCode". */
export const getParameter = (parameterName: string): string =>
  findLoadedEntry('SysParam', parameterName)?.row.cvalue ?? '';
/** Whether a parameter of the company is "Y" or "y". */
export const isParameterOn = (parameterName: string): boolean => getParameter(parameterName).toUpperCase() === 'Y';

/**
 * Returns all rows of one type of reference data from memory, such as all vehicles. Don't change them: they aren't
 * copies, and the whole app uses the same objects.
 */
export const getBufferList = (type: string): ReferenceRow[] =>
  loadedReferenceData.value.buffer?.get(type)?.().rows ?? [];

/** Changes the value of a setting or another row of the reference data in memory, but not in the database. */
function setBuffer(type: string, key: string, value: string): void {
  const code = loadedReferenceData.peek().buffer?.get(type)?.().entries.get(key);
  const column = type === 'Setting' ? 'cvalue' : 'cdesc';
  if (!code || (code.value === value && code.row[column] === value)) return;
  code.value = value;
  code.row[column] = value;
  loadedReferenceData.value = { ...loadedReferenceData.peek() };
}

export const setSetting = (settingName: string, value: string): void => setBuffer('Setting', settingName, value);

/** Replaces all reference data in memory, after it was read from the database again. */
export function fillCodeBuffer(codesByType: CodesByType): void {
  loadedReferenceData.value = { buffer: createCodeBuffer(codesByType) };
}

/** Separates the words of a list by single spaces. They are also at both ends, so " AB " only matches a whole word. */
const separateBySpaces = (list: string): string =>
  ` ${list
    .split(/[\s,]+/)
    .filter(Boolean)
    .join(' ')} `;

/**
 * Whether a list such as "ABC, North Sea" contains an item. Its entries may be separated by commas or spaces, so whole
 * words are compared: "ABC" and "North Sea" are found, but not "AB".
 */
export const hasListItem = (list: string, item: string): boolean =>
  separateBySpaces(list).includes(separateBySpaces(item));

/**
 * Whether a setting of the office applies to a job. The office can limit a setting to some types of jobs, exclude some
 * types, or limit it to some branches. Then both the job and the user must belong to one of these branches. A user
 * without a branch belongs to all of them.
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
