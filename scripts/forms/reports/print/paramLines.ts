import { removeTemporaryIds } from '#database/reading/temporaryDiaryIds';
import { bb } from '#session/bb';
import { current } from '#session/current';
import { preferredWeightUnit } from '#session/formats/measures';
import type { ReferenceRow } from '#session/rows';

/*
 * The office describes each parameter of a report in a line "field;label;type;list;default", for example
 * "group;Group By;combo;Room,Destination;Room". The last part is always the default, also if the list is missing.
 *
 * If the list itself is the last part, it marks the default: in "A,fg-B,dk-C", this is "B", and "C" is hidden. The user
 * can only choose "A", because the default is filled in already.
 */

export type ReportParameters = Record<string, string>;

export interface ReportParamLine {
  key: string;
  /** Without a label, the form doesn't show the parameter, but the report still gets its default. */
  label: string;
  /** Is undefined if the user types a text. */
  list?: string;
  /** A text, a list such as "A,fg-B", or a placeholder such as "{rnumber}". */
  defaultValue: string;
}

/** If the user prefers weights to volumes, "showVolume" is about the weight. */
function createLabel(field: string, label: string | undefined): string | undefined {
  const unit = field === 'showVolume' && preferredWeightUnit();
  return unit ? `Weight (${unit})` : label;
}

/** The lines are in `cjobtypes` or, if this is empty, in `cdefault`. `ccomments` has further lines. */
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

/** Is empty for a report about an object in the warehouse, which has nothing to do with the current job. */
export const reportedJobNumber = (): string => (bb.get('isWarehouseCall') === true ? '' : current.removal.rnumber);

const reportedEntryId = (): string =>
  bb.get('isWarehouseCall') === true ? '' : removeTemporaryIds(current.diary).ddid;

/** The page that opens the reports of an object stores its number in `cnumber` and `rcbarcode`. */
const placeholderValues = new Map<string, () => string>([
  ['{rnumber}', reportedJobNumber],
  ['{obrch}', () => current.user.cbranch],
  ['{cnumber}', () => bb.get('cnumber')],
  ['<costoption>', () => ''], // a list of invoices, of which none is selected at first
  ['{rcbarcode}', () => bb.getOnce('rcbarcode')],
  ['{ddid}', reportedEntryId],
]);

function resolveDefault(defaultValue: string): string {
  const isList = defaultValue.includes(',');
  const markedChoice = isList ? defaultValue.split(',').find((choice) => choice.startsWith('fg-')) : undefined;
  return placeholderValues.get(defaultValue)?.() ?? markedChoice?.slice('fg-'.length) ?? defaultValue;
}

export const defaultParameters = (lines: readonly ReportParamLine[]): ReportParameters =>
  Object.fromEntries(lines.map(({ key, defaultValue }) => [key, resolveDefault(defaultValue)]));

export const parseChoices = (list: string): string[] =>
  list.split(',').filter((choice) => choice && !/^(dk|fg)-/.test(choice));

/** Semicolons and line breaks in a value are replaced, because they would start another parameter. */
export const serializeParameters = (parameters: ReportParameters): string =>
  Object.entries(parameters)
    .map(([key, value]) => `${key},${value.replace(/[;\r\n]/g, ' ')};`)
    .join('');
