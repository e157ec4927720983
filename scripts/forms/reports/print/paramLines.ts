import { removeTemporaryIds } from '#database/reading/temporaryDiaryIds';
import { bb } from '#session/bb';
import { current } from '#session/current';
import { preferredWeightUnit } from '#session/formats/measures';
import type { ReferenceRow } from '#session/rows';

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

/** Returns the label of a parameter. If the user prefers weights to volumes, "showVolume" is about the weight. */
function createLabel(field: string, label: string | undefined): string | undefined {
  const unit = field === 'showVolume' && preferredWeightUnit();
  return unit ? `Weight (${unit})` : label;
}

/**
 * Parses the parameters of a report from its row in the reference data. The office describes each parameter in a line
 * "field;label;type;list;default", for example "group;Group By;combo;Room,Destination;Room". The list may be missing:
 * the last part is always the default. The lines are in `cjobtypes` or, if this is empty, in `cdefault`. `ccomments`
 * has further lines.
 */
export function parseParamLines(report: Pick<ReferenceRow, 'cjobtypes' | 'cdefault' | 'ccomments'>): ReportParamLine[] {
  const { cjobtypes, cdefault, ccomments } = report;
  const parameterLines = `${cjobtypes || cdefault}\n${ccomments}`.split(/\r?\n/);
  return parameterLines.flatMap((line) => {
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
 * Returns the number of the job for a new report. The number is empty for a report about an object in the warehouse,
 * which has nothing to do with the current job.
 */
export const reportedJobNumber = (): string => (bb.get('isWarehouseCall') === true ? '' : current.removal.rnumber);

/**
 * Returns the ID of the current diary entry for a new report. It is empty for a report about an object in the warehouse
 * (`isWarehouseCall`), and for an entry that has no ID from the server yet.
 */
const reportedEntryId = (): string =>
  bb.get('isWarehouseCall') === true ? '' : removeTemporaryIds(current.diary).ddid;

/**
 * The placeholders that the office can use as the default of a report's parameter, such as "{rnumber}" for the number
 * of the current job. Each one has a function that returns its current value. `bb` has values that another page has
 * stored for this one, and `getOnce` also deletes the value.
 */
const placeholderValues = new Map<string, () => string>([
  ['{rnumber}', reportedJobNumber],
  ['{obrch}', () => current.user.cbranch],
  ['{cnumber}', () => bb.get('cnumber')],
  ['<costoption>', () => ''], // a list of invoices, of which none is selected at first
  ['{rcbarcode}', () => bb.getOnce('rcbarcode')],
  ['{ddid}', reportedEntryId],
]);

/**
 * Returns the default value of a parameter, as the office has set it: a text, a placeholder such as "{rnumber}", or a
 * list. In a list such as "A,fg-B,dk-C", the prefix "fg-" marks the default, which is "B" here.
 */
function resolveDefault(defaultValue: string): string {
  const isList = defaultValue.includes(',');
  const markedChoice = isList ? defaultValue.split(',').find((choice) => choice.startsWith('fg-')) : undefined;
  return placeholderValues.get(defaultValue)?.() ?? markedChoice?.slice('fg-'.length) ?? defaultValue;
}

/**
 * Returns the parameters of a report with the defaults that the office has set. In a list of choices such as
 * "A,fg-B,dk-C", the prefix "fg-" marks the default.
 */
export const defaultParameters = (lines: readonly ReportParamLine[]): ReportParameters =>
  Object.fromEntries(lines.map(({ key, defaultValue }) => [key, resolveDefault(defaultValue)]));

/**
 * Returns the choices of a report's parameter that the user can select. In a list such as "A,fg-B,dk-C", this is only
 * "A": "fg-" marks the default, which is filled in already, and choices with "dk-" are hidden.
 */
export const parseChoices = (list: string): string[] =>
  list.split(',').filter((choice) => choice && !/^(dk|fg)-/.test(choice));

/**
 * Serializes the parameters of a report as "key,value;key,value;". Semicolons and line breaks in a value are replaced,
 * because they would start another parameter.
 */
export const serializeParameters = (parameters: ReportParameters): string =>
  Object.entries(parameters)
    .map(([key, value]) => `${key},${value.replace(/[;\r\n]/g, ' ')};`)
    .join('');
