import { removeTemporaryIds } from '#database/reading/temporaryEntryIds';
import { bb } from '#session/bb';
import { current } from '#session/current';
import { preferredWeightUnit } from '#session/formats/measures';
import type { CodeRow } from '#session/rows';

export type ReportParameters = Record<string, string>;

export interface ReportParamLine {
  key: string;
  /** Without one the field is hidden; its value is sent all the same. */
  label: string;
  /** Where the choices of a "combo" come from. */
  list?: string;
  /** As the office wrote it: a text, a list or a token in braces. */
  defaultValue: string;
}

function labelOf(field: string, label: string | undefined): string | undefined {
  const unit = field === 'showVolume' && preferredWeightUnit();
  return unit ? `Weight (${unit})` : label;
}

/** A line reads "field;label;type;list;default". The last entry is always the default. */
export function parseParamLines(report: Pick<CodeRow, 'cjobtypes' | 'cdefault' | 'ccomments'>): ReportParamLine[] {
  return `${report.cjobtypes || report.cdefault}\n${report.ccomments}`.split(/\r?\n/).flatMap((line) => {
    const entries = line.split(';');
    const [field = '', written, type, list = ''] = entries;
    const label = labelOf(field, written);
    if (label === undefined) return [];
    return {
      key: field.toLowerCase(),
      label,
      list: type === 'combo' ? list.replace('\\', '') : undefined,
      defaultValue: entries.length > 2 ? entries.at(-1)!.replace('\\', '') : '',
    };
  });
}

/** Whose report it is. An object of the warehouse is nothing of the job that happens to be current. */
export const reportedJobNumber = (): string => (bb.get('isWarehouseCall') === true ? '' : current.removal.rnumber);

const entryAtHand = (): string => (bb.get('isWarehouseCall') === true ? '' : removeTemporaryIds(current.diary).ddid);

const tokens = new Map<string, () => string>([
  ['{rnumber}', reportedJobNumber],
  ['{obrch}', () => current.user.cbranch],
  ['{cnumber}', () => bb.get('cnumber')],
  ['<costoption>', () => ''],
  ['{rcbarcode}', () => bb.getOnce('rcbarcode')],
  ['{ddid}', entryAtHand],
]);

function initialValue(preset: string): string {
  const marked = preset.includes(',') ? preset.split(',').find((item) => item.startsWith('fg-')) : undefined;
  return tokens.get(preset)?.() ?? marked?.slice(3) ?? preset;
}

export const defaultParameters = (lines: readonly ReportParamLine[]): ReportParameters =>
  Object.fromEntries(lines.map(({ key, defaultValue }) => [key, initialValue(defaultValue)]));

export const parseChoices = (list: string): string[] =>
  list.split(',').filter((item) => item && !/^(dk|fg)-/.test(item));

/** A typed semicolon would add parameters of its own. */
export const formatParameters = (parameters: ReportParameters): string =>
  Object.entries(parameters)
    .map(([key, value]) => `${key},${value.replace(/[;\r\n]/g, ' ')};`)
    .join('');
