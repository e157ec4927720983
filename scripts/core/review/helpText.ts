import { personName } from '#core/summary/jobValues';
import { getBuffer } from '#session/codes';
import { current } from '#session/current';
import { dates } from '#session/formats/dates';

function columnOf(row: object, column = ''): string {
  const value = Object.hasOwn(row, column) && (row as Record<string, unknown>)[column];
  return value ? String(value) : '';
}

const placeholders = new Map<string, (column?: string) => string>([
  ['removal', (column) => personName(current.removal, columnOf(current.removal, column))],
  [
    'branch',
    (column) => {
      const branch = current.removal.rbrchdisplay || current.removal.rbrch;
      return branch ? columnOf(getBuffer('Branch', branch).record, column) : '';
    },
  ],
  ['today', () => dates.display(new Date())],
  // Nothing on the device counts these hours.
  ['totalhours', () => '0'],
]);

/** Fills in "{removal.rname}" and the like. What was filled in is not searched again. */
export const parseComments = (text: string): string =>
  text.replace(/\{([^}]*)\}/g, (_, name: string) => {
    const [source = '', column] = name.split('.');
    return placeholders.get(source.toLowerCase())?.(column) ?? name;
  });

/** The office breaks its lines in several ways. */
export const linesOf = (text: string): string[] =>
  text.split(/\r?\n|<\/?(?:br|div)\s*\/?>/i).filter((line) => line.trim());
