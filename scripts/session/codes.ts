import { signal } from '@preact/signals-core';
import { type CodeBuffer, type CodesByType, createCodeBuffer } from './codeBuffer';
import { current } from './current';
import { blankRow, type CodeRow, type RemovalRow } from './rows';

/** One code as its readers get it: theirs to change. */
interface CodeEntry {
  value: string;
  record: CodeRow;
  /** Whether the value is this text, whatever its case; no text is no answer. */
  check(text: string): boolean;
}

/** Set with the same buffer again after a change inside it, so that what is drawn from codes follows. */
const loaded = signal<{ buffer?: CodeBuffer }>({});

const fold = (text: unknown): string =>
  String(text ?? '')
    .trim()
    .toLowerCase();

class Entry implements CodeEntry {
  value: string;
  readonly #row: CodeRow | undefined;
  #copy: CodeRow | undefined;

  constructor(value = '', row?: CodeRow) {
    this.value = value;
    this.#row = row;
  }

  /** Copied only when asked for: most readers want the value alone, and some ask for thousands. */
  get record(): CodeRow {
    this.#copy ??= blankRow<CodeRow>(this.#row);
    return this.#copy;
  }

  check(text: string): boolean {
    const wanted = fold(text);
    return wanted !== '' && (fold(this.value) === wanted || fold((this.#copy ?? this.#row)?.cvalue) === wanted);
  }
}

const find = (kind: string, key: string) => loaded.value.buffer?.get(kind)?.().entries.get(key);

function read(kind: string, key: string): Entry {
  const entry = find(kind, key);
  return new Entry(entry?.value, entry?.row);
}

/** How weights are shown is the user's choice; who has switched that choice off follows the company's. */
function displayWeights(): Entry {
  const preferred = read('Setting', 'PreferredWeightDisplay');
  if (preferred.value !== 'Disabled') return preferred;
  const company = read('SysParam', 'DisplayWeights');
  company.value = company.record.cvalue;
  return company;
}

/** A code from memory; an empty entry when there is none. Read inside an `effect`, it follows later changes. */
export function getBuffer(kind: string, key: string): CodeEntry {
  if (kind === 'Setting' && key === 'BackgroundSyncInterval') return new Entry('Disabled');
  if (kind === 'Setting' && key === 'DisplayWeights') return displayWeights();
  return read(kind, key);
}

export const getSetting = (code: string): CodeEntry => getBuffer('Setting', code);
export const getSMSTemplate = (code: string): CodeEntry => getBuffer('SMSTemplate', code);
// Offered by name; the app itself has no caller.
/** A system parameter: its value stands in `record.cvalue`. */
export const getSysParam = (code: string): CodeEntry => getBuffer('SysParam', code);

/** Exactly "Yes". Where the office's spelling doesn't count, ask `getSetting(code).check('Yes')`. */
export const isSettingOn = (code: string): boolean => getSetting(code).value === 'Yes';
export const getParameter = (code: string): string => find('SysParam', code)?.row.cvalue ?? '';
/** "Y" in either case. */
export const isParameterOn = (code: string): boolean => getParameter(code).toUpperCase() === 'Y';

/** The buffer's own list of a kind, live: who changes it changes it for everybody. */
export const getBufferList = (kind: string): CodeRow[] => loaded.value.buffer?.get(kind)?.().rows ?? [];

/** Changes a known code in memory only. */
function setBuffer(kind: string, key: string, value: string): void {
  const entry = loaded.peek().buffer?.get(kind)?.().entries.get(key);
  const column = kind === 'Setting' ? 'cvalue' : 'cdesc';
  if (!entry || (entry.value === value && entry.row[column] === value)) return;
  entry.value = value;
  entry.row[column] = value;
  loaded.value = { ...loaded.peek() };
}

export const setSetting = (code: string, value: string): void => setBuffer('Setting', code, value);

/** Replaces the whole buffer. */
export function fillCodeBuffer(kinds: CodesByType): void {
  loaded.value = { buffer: createCodeBuffer(kinds) };
}

const words = (text: string): string =>
  ` ${text
    .split(/[\s,]+/)
    .filter(Boolean)
    .join(' ')} `;

/** Whether a list holds the value as a whole item: a list for "ABC" says nothing about "AB". */
export const hasListItem = (list: string, item: string): boolean => words(list).includes(words(item));

/** Whether the office meant a setting for this job's type and branch, and for the user's branch. */
export function isSettingApplicable(code: string, job: Partial<RemovalRow> = current.removal): boolean {
  const { cdomtypes, cextypes, cbranches } = getSetting(code).record;
  const { rtype, rbrch } = job;
  const userBranch = current.user.cbranch;
  if (rtype && cdomtypes && !hasListItem(cdomtypes, rtype)) return false;
  if (rtype && cextypes && hasListItem(cextypes, rtype)) return false;
  if (!cbranches) return true;
  return !!rbrch && hasListItem(cbranches, rbrch) && (!userBranch || hasListItem(cbranches, userBranch));
}
