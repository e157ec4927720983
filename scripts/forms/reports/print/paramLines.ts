import { removeTemporaryIds } from '#database/reading/temporaryDiaryIds';
import { bb } from '#session/bb';
import { current } from '#session/current';
import { preferredWeightUnit } from '#session/formats/measures';
import type { CodeRow } from '#session/rows';

export type ReportParameters = Record<string, string>;

/** A parameter of a report, as the office has described it. */
export interface ReportParamLine {
  key: string;
  /** Without a label, the form doesn't show the parameter, but the report still gets its default. */
  label: string;
  /** The choices of a "combo", or where they come from, for example "Room,Destination" or "{checkTypes}". */
  list?: string;
  /** A text, a list of choices, or a token such as "{rnumber}", which is replaced by the number of the current job. */
  defaultValue: string;
}

function createLabel(field: string, label: string | undefined): string | undefined {
  const unit = field === 'showVolume' && preferredWeightUnit();
  return unit ? `Weight (${unit})` : label;
}

/**
 * Parses the parameters of a report. The office writes each one as a line "field;label;type;list;default", for example
 * "group;Group By;combo;Room,Destination;Room". The list may be missing: the last part is always the default.
 */
export function parseParamLines(report: Pick<CodeRow, 'cjobtypes' | 'cdefault' | 'ccomments'>): ReportParamLine[] {
  return `${report.cjobtypes || report.cdefault}\n${report.ccomments}`.split(/\r?\n/).flatMap((line) => {
    const parts = line.split(';');
    const [field = '', officeLabel, type, list = ''] = parts;
    const label = createLabel(field, officeLabel);
    if (label === undefined) return [];
    return {
      key: field.toLowerCase(),
      label,
      list: type === 'combo' ? list.replace('\\', '') : undefined,
      defaultValue: parts.length > 2 ? parts.at(-1)!.replace('\\', '') : '',
    };
  });
}

/**
 * Returns the number of the job that a new report is about. It is empty for the report of an object in the warehouse,
 * which has nothing to do with the current job.
 */
export const reportedJobNumber = (): string => (bb.get('isWarehouseCall') === true ? '' : current.removal.rnumber);

const reportedEntryId = (): string =>
  bb.get('isWarehouseCall') === true ? '' : removeTemporaryIds(current.diary).ddid;

/** What the office can write as a default, and the current value that replaces it. */
const tokenValues = new Map<string, () => string>([
  ['{rnumber}', reportedJobNumber],
  ['{obrch}', () => current.user.cbranch],
  ['{cnumber}', () => bb.get('cnumber')],
  ['<costoption>', () => ''],
  ['{rcbarcode}', () => bb.getOnce('rcbarcode')],
  ['{ddid}', reportedEntryId],
]);

/**
 * Returns the value of a default. In a list such as "A,fg-B,dk-C", the prefix "fg-" marks the default: here it is "B".
 */
function resolveDefault(defaultValue: string): string {
  const markedChoice = defaultValue.includes(',')
    ? defaultValue.split(',').find((choice) => choice.startsWith('fg-'))
    : undefined;
  return tokenValues.get(defaultValue)?.() ?? markedChoice?.slice(3) ?? defaultValue;
}

export const defaultParameters = (lines: readonly ReportParamLine[]): ReportParameters =>
  Object.fromEntries(lines.map(({ key, defaultValue }) => [key, resolveDefault(defaultValue)]));

/** Returns the choices that the user is offered. Those with the prefix "dk-" or "fg-" are left out. */
export const parseChoices = (list: string): string[] =>
  list.split(',').filter((choice) => choice && !/^(dk|fg)-/.test(choice));

/**
 * Serializes parameters as "key,value;key,value;". Semicolons and line breaks in a value are replaced, because they
 * would start another parameter.
 */
export const serializeParameters = (parameters: ReportParameters): string =>
  Object.entries(parameters)
    .map(([key, value]) => `${key},${value.replace(/[;\r\n]/g, ' ')};`)
    .join('');
