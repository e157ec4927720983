import { database, type TableName } from '#database/database';
import { columnsOf } from '#database/map/columns';
import { getBufferList } from '#session/codes';
import { current } from '#session/current';
import type { CodeRow } from '#session/rows';
import { varcheck } from '#values/varcheck';
import { type DynamicModalField, type FieldLookup, type Fields, fieldTypes, type RowValues } from './field';
import { validationRules } from './validation';

/** Whether the office made this layout for the current job's type or branch, or else for the user's branch. */
function isPreferred(code: CodeRow): boolean {
  const { removal, user } = current;
  const branch = removal.rnumber ? removal.rbrch : user.cbranch;
  const type = removal.rnumber ? removal.rtype : '';
  return code.cextypes !== type && (code.cdomtypes === type || code.cbranches === branch);
}

function loadCustom(name: string): unknown[] {
  const codes = getBufferList('fennigrowTemplate').filter((code) => code.cdesc === name);
  const text = codes.find(isPreferred)?.ccomments || codes.findLast((code) => !code.cbranches)?.ccomments;
  const layout = varcheck.isJSON(text);
  return Array.isArray(layout) ? layout : [];
}

type Named<T> = Readonly<Record<string, T>>;

/** All that a layout of the office may name, beside the table's columns and those of the screen's own fields. */
interface LayoutNames<R> {
  table: TableName;
  /** For `onChange` and `click`. */
  actions?: Named<NonNullable<DynamicModalField<R>['onChange']>>;
  steps?: Named<string>;
  /** For a lookup's `alternateDatasource`, `alternateTemplate`, `funcName` and `preFuncName`: what each adds to it. */
  lookups?: Named<Partial<FieldLookup<R>>>;
}

const words = (list: string): string[] => list.split(' ');

const fieldTexts = words('text desc group groupClass convert forceConvert nameOverride id icon height');
const fieldFlags = words(
  'hidden disabled disablebutton enableable allowNegative stopOutConvert getText barcode noLabel',
);
const lookupTexts = words('filter column line subline altline result title sort appendType');
const lookupFlags = words('action multiple append translate');
const lookupNames = words('alternateDatasource alternateTemplate funcName preFuncName');

const isRecord = (value: unknown): value is RowValues => typeof value === 'object' && value !== null;
const isOn = (value: unknown): boolean => value === true || value === 'true' || value === 'yes';

const texts = (given: RowValues, keys: string[]): RowValues =>
  Object.fromEntries(keys.filter((key) => typeof given[key] === 'string').map((key) => [key, given[key]]));

const flags = (given: RowValues, keys: string[]): RowValues =>
  Object.fromEntries(keys.filter((key) => isOn(given[key])).map((key) => [key, true]));

const unknownName = (name: unknown): undefined => void database.logError(`A form layout names the unknown "${name}".`);

/** The office writes an operation with or without the module before it. */
function find<T>(table: Named<T> = {}, name: unknown): T | undefined {
  if (!name) return undefined;
  const last = String(name).replace(/\(.*/, '').split('.').at(-1) ?? '';
  const key = [last, last.replace(/^_/, '')].find((one) => Object.hasOwn(table, one));
  return key ? table[key] : unknownName(name);
}

function lookupOf(given: RowValues, { lookups }: LayoutNames<RowValues>): FieldLookup | undefined {
  if (!given.filter || !given.column) return undefined;
  const boxes = given.alternateUseBox === 'large' ? 'large' : isOn(given.alternateUseBox);
  const column = (isOn(given.alternate) && (given.result || given.line)) || given.column;
  const named = lookupNames.map((key) => find(lookups, given[key]));
  return Object.assign(texts({ ...given, column }, lookupTexts), flags(given, lookupFlags), { boxes }, ...named);
}

function validationOf(given: RowValues): RowValues {
  const isBound = (key: string) => Object.hasOwn(validationRules, key) && key !== 'req' && given[key] !== null;
  const bound = (key: string) => (key.endsWith('in') ? String(given[key]) : given[key]);
  const present = words('rcno stopDuplicates').filter((key) => key in given);
  return {
    ...flags(given, words('req forceSkip')),
    ...Object.fromEntries(Object.keys(given).flatMap((key) => (isBound(key) ? [[key, bound(key)]] : []))),
    ...Object.fromEntries(present.map((key) => [key, true])),
  };
}

const fieldOf = (given: RowValues, value: string | undefined, names: LayoutNames<RowValues>): DynamicModalField => ({
  ...texts(given, fieldTexts),
  ...flags(given, fieldFlags),
  value,
  type: fieldTypes.find((type) => type === given.type),
  step: /^\d*\.?\d+$/.test(String(given.step)) ? String(given.step) : find(names.steps, given.step),
  onChange: find(names.actions, given.onChange),
  click: find(names.actions, given.click),
  lookup: isRecord(given.lookup) ? lookupOf(given.lookup, names) : undefined,
  validate: isRecord(given.validate) ? validationOf(given.validate) : undefined,
});

/**
 * The fields of the office's layout of this name, or else the screen's own. A name that isn't known is logged and
 * does nothing; a field whose entry could not be stored is left out.
 */
export function applyOfficeLayout<R>(
  name: string,
  own: Fields<R>,
  names: NoInfer<LayoutNames<R>>,
): DynamicModalField<R>[] {
  const defaults = own.filter((field) => !!field);
  const ownColumns = defaults.map(({ value }) => value);
  const columnOf = (value: unknown) =>
    ownColumns.find((column) => column === value) ?? columnsOf(names.table).get(String(value).toLowerCase());
  const fields = loadCustom(name)
    .filter(isRecord)
    .flatMap((given) => {
      const column = given.value ? (columnOf(given.value) ?? unknownName(given.value)) : undefined;
      return given.value && !column ? [] : fieldOf(given, column, names as LayoutNames<RowValues>);
    });
  return fields.length ? (fields as DynamicModalField<R>[]) : defaults;
}
