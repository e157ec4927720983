import { database, type TableName } from '#database/database';
import { columnsOf } from '#database/map/columns';
import { getBufferList } from '#session/codes';
import { current } from '#session/current';
import type { CodeRow } from '#session/rows';
import { varcheck } from '#values/varcheck';
import { type DynamicModalField, type FieldLookup, type Fields, fieldTypes, type RowValues } from './field';
import { validationRules } from './validation';

/**
 * Whether a layout is for the type or branch of the current job, or for the user's branch if no job has been chosen.
 */
function isForCurrentJob(layoutCode: CodeRow): boolean {
  const { removal: job, user } = current;
  const branch = job.rnumber ? job.rbrch : user.cbranch;
  const jobType = job.rnumber ? job.rtype : '';
  return layoutCode.cextypes !== jobType && (layoutCode.cdomtypes === jobType || layoutCode.cbranches === branch);
}

/**
 * Returns the fields of the office's layout with this name, as the office has written them. A layout for the current
 * job comes before one for all branches. Without a layout, or if it isn't valid JSON, the list is empty.
 */
function loadCustom(name: string): unknown[] {
  const layoutCodes = getBufferList('fennigrowTemplate').filter((code) => code.cdesc === name);
  const text =
    layoutCodes.find(isForCurrentJob)?.ccomments || layoutCodes.findLast((code) => !code.cbranches)?.ccomments;
  const layout = varcheck.isJSON(text);
  return Array.isArray(layout) ? layout : [];
}

type ByName<T> = Readonly<Record<string, T>>;

/** What a layout of the office can use by name, besides the columns of the table and of the page's own fields. */
interface LayoutNames<R> {
  table: TableName;
  /** Functions for `onChange` and `click`. */
  actions?: ByName<NonNullable<DynamicModalField<R>['onChange']>>;
  steps?: ByName<string>;
  /** What the names in `alternateDatasource`, `alternateTemplate`, `funcName` and `preFuncName` add to a lookup. */
  lookups?: ByName<Partial<FieldLookup<R>>>;
}

const split = (list: string): string[] => list.split(' ');

// The properties that the office can set. All others are ignored, so that a layout can't run code or show its own
// markup.
const fieldTexts = split('text desc group groupClass convert forceConvert nameOverride id icon height');
const fieldFlags = split(
  'hidden disabled disablebutton enableable allowNegative stopOutConvert getText barcode noLabel',
);
const lookupTexts = split('filter column line subline altline result title sort appendType');
const lookupFlags = split('action multiple append translate');
const lookupNames = split('alternateDatasource alternateTemplate funcName preFuncName');

const isObject = (value: unknown): value is RowValues => typeof value === 'object' && value !== null;
const isOn = (value: unknown): boolean => value === true || value === 'true' || value === 'yes';

const pickTexts = (properties: RowValues, keys: string[]): RowValues =>
  Object.fromEntries(keys.filter((key) => typeof properties[key] === 'string').map((key) => [key, properties[key]]));

const pickFlags = (properties: RowValues, keys: string[]): RowValues =>
  Object.fromEntries(keys.filter((key) => isOn(properties[key])).map((key) => [key, true]));

const logUnknownName = (name: unknown): undefined =>
  void database.logError(`A form layout names the unknown "${name}".`);

/**
 * Returns what the page offers under a name. The office may have written the name like a call, with the module before
 * it: for "tavu.inventoryForm._total()", this finds "total".
 */
function findByName<T>(offered: ByName<T> = {}, name: unknown): T | undefined {
  if (!name) return undefined;
  const functionName = String(name).replace(/\(.*/, '').split('.').at(-1) ?? '';
  const withoutUnderscore = functionName.replace(/^_/, '');
  const key = [functionName, withoutUnderscore].find((candidate) => Object.hasOwn(offered, candidate));
  return key ? offered[key] : logUnknownName(name);
}

function createLookup(properties: RowValues, { lookups }: LayoutNames<RowValues>): FieldLookup | undefined {
  if (!properties.filter || !properties.column) return undefined;
  const boxes = properties.alternateUseBox === 'large' ? 'large' : isOn(properties.alternateUseBox);
  const column = (isOn(properties.alternate) && (properties.result || properties.line)) || properties.column;
  const additions = lookupNames.map((key) => findByName(lookups, properties[key]));
  const texts = pickTexts({ ...properties, column }, lookupTexts);
  return Object.assign(texts, pickFlags(properties, lookupFlags), { boxes }, ...additions);
}

/** Returns the rules for a field that the office has written into its layout, such as `{ req: true, lte: '9999' }`. */
function createValidation(properties: RowValues): RowValues {
  const isComparison = (key: string) =>
    Object.hasOwn(validationRules, key) && key !== 'req' && properties[key] !== null;
  const comparedValue = (key: string) => (key.endsWith('in') ? String(properties[key]) : properties[key]);
  const comparisons = Object.keys(properties).filter(isComparison);
  const duplicateRules = split('rcno stopDuplicates').filter((key) => key in properties);
  return {
    ...pickFlags(properties, split('req forceSkip')),
    ...Object.fromEntries(comparisons.map((key) => [key, comparedValue(key)])),
    ...Object.fromEntries(duplicateRules.map((key) => [key, true])),
  };
}

/**
 * Creates a field from what the office has written. Only takes over known properties, and functions that the page
 * offers.
 */
const createField = (
  properties: RowValues,
  column: string | undefined,
  names: LayoutNames<RowValues>,
): DynamicModalField => ({
  ...pickTexts(properties, fieldTexts),
  ...pickFlags(properties, fieldFlags),
  value: column,
  type: fieldTypes.find((type) => type === properties.type),
  step: /^\d*\.?\d+$/.test(String(properties.step))
    ? String(properties.step)
    : findByName(names.steps, properties.step),
  onChange: findByName(names.actions, properties.onChange),
  click: findByName(names.actions, properties.click),
  lookup: isObject(properties.lookup) ? createLookup(properties.lookup, names) : undefined,
  validate: isObject(properties.validate) ? createValidation(properties.validate) : undefined,
});

/**
 * Returns the fields of a form as the office has arranged them in a layout with this name. Without such a layout,
 * returns the page's own fields. If the layout contains an unknown name, this is logged. A field with an unknown column
 * is left out, because its value couldn't be stored.
 */
export function applyOfficeLayout<R>(
  name: string,
  ownFields: Fields<R>,
  names: NoInfer<LayoutNames<R>>,
): DynamicModalField<R>[] {
  const defaultFields = ownFields.filter((field) => !!field);
  const ownColumns = defaultFields.map(({ value }) => value);
  const findColumn = (value: unknown) =>
    ownColumns.find((column) => column === value) ?? columnsOf(names.table).get(String(value).toLowerCase());
  const fields = loadCustom(name)
    .filter(isObject)
    .flatMap((properties) => {
      const column = properties.value ? (findColumn(properties.value) ?? logUnknownName(properties.value)) : undefined;
      const isUnknownColumn = properties.value && !column;
      return isUnknownColumn ? [] : createField(properties, column, names as LayoutNames<RowValues>);
    });
  return fields.length ? (fields as DynamicModalField<R>[]) : defaultFields;
}
