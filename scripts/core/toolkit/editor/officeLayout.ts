import { database, type TableName } from '#database/database';
import { columnsOf } from '#database/map/columns';
import { getBufferList } from '#session/codes';
import { current } from '#session/current';
import type { ReferenceRow } from '#session/rows';
import { varcheck } from '#values/varcheck';
import { type DynamicModalField, type FieldLookup, type Fields, fieldTypes, type RowValues } from './field';
import { validationRules } from './validation';

/** For layouts, the columns with types and branches are compared as whole texts, and not as lists. */
function isForCurrentJob(layoutCode: ReferenceRow): boolean {
  const { removal: job, user } = current;
  const branch = job.rnumber ? job.rbrch : user.cbranch;
  const jobType = job.rnumber ? job.rtype : '';
  const { cextypes: excludedType, cdomtypes: allowedType, cbranches: allowedBranch } = layoutCode;
  return excludedType !== jobType && (allowedType === jobType || allowedBranch === branch);
}

/** The office has written these fields as JSON. Nothing has checked them yet. */
function loadCustom(name: string): unknown[] {
  const layoutCodes = getBufferList('fennigrowTemplate').filter(({ cdesc: layoutName }) => layoutName === name);
  const layoutForJob = layoutCodes.find(isForCurrentJob);
  const generalLayout = layoutCodes.findLast(({ cbranches: branch }) => !branch);
  const text = layoutForJob?.ccomments || generalLayout?.ccomments;
  const layout = varcheck.isJSON(text); // returns the parsed value, or false
  return Array.isArray(layout) ? layout : [];
}

type ByName<T> = Readonly<Record<string, T>>;

/** What a layout of the office can use by name, besides the columns of the table and of the page's own fields. */
interface PageFeatures<R> {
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

/** "tavu.inventoryForm._total()" finds "total". */
function findByName<T>(availableByName: ByName<T> = {}, name: unknown): T | undefined {
  if (!name) return undefined;
  const functionName = String(name).replace(/\(.*/, '').split('.').at(-1) ?? '';
  const withoutUnderscore = functionName.replace(/^_/, '');
  const key = [functionName, withoutUnderscore].find((candidate) => Object.hasOwn(availableByName, candidate));
  return key ? availableByName[key] : logUnknownName(name);
}

function createLookup(properties: RowValues, { lookups }: PageFeatures<RowValues>): FieldLookup | undefined {
  if (!properties.filter || !properties.column) return undefined;
  const boxes = properties.alternateUseBox === 'large' ? 'large' : isOn(properties.alternateUseBox);
  const column = (isOn(properties.alternate) && (properties.result || properties.line)) || properties.column;
  const additions = lookupNames.map((key) => findByName(lookups, properties[key]));
  const texts = pickTexts({ ...properties, column }, lookupTexts);
  return Object.assign(texts, pickFlags(properties, lookupFlags), { boxes }, ...additions);
}

function createValidation(properties: RowValues): RowValues {
  const isComparison = (rule: string) =>
    Object.hasOwn(validationRules, rule) && rule !== 'req' && properties[rule] !== null;
  // "in" and "nin" need a text with commas.
  const getExpectedValue = (rule: string) => (rule.endsWith('in') ? String(properties[rule]) : properties[rule]);
  const comparisons = Object.keys(properties).filter(isComparison);
  // Any value turns these rules on, even "no".
  const duplicateRules = split('rcno stopDuplicates').filter((rule) => rule in properties);
  return {
    ...pickFlags(properties, split('req forceSkip')),
    ...Object.fromEntries(comparisons.map((rule) => [rule, getExpectedValue(rule)])),
    ...Object.fromEntries(duplicateRules.map((rule) => [rule, true])),
  };
}

const NUMBER = /^\d*\.?\d+$/;

const createField = (
  properties: RowValues,
  column: string | undefined,
  pageFeatures: PageFeatures<RowValues>,
): DynamicModalField => ({
  ...pickTexts(properties, fieldTexts),
  ...pickFlags(properties, fieldFlags),
  value: column,
  type: fieldTypes.find((type) => type === properties.type),
  step: NUMBER.test(String(properties.step))
    ? String(properties.step)
    : findByName(pageFeatures.steps, properties.step),
  onChange: findByName(pageFeatures.actions, properties.onChange),
  click: findByName(pageFeatures.actions, properties.click),
  lookup: isObject(properties.lookup) ? createLookup(properties.lookup, pageFeatures) : undefined,
  validate: isObject(properties.validate) ? createValidation(properties.validate) : undefined,
});

/** Without a layout of this name, returns the page's own fields. */
export function applyOfficeLayout<R>(
  name: string,
  ownFields: Fields<R>,
  pageFeatures: NoInfer<PageFeatures<R>>,
): DynamicModalField<R>[] {
  const defaultFields = ownFields.filter((field) => !!field);
  const ownColumns = defaultFields.map(({ value: column }) => column);
  // The office may have written the name of a column in capitals.
  const findColumn = (columnName: unknown) =>
    ownColumns.find((column) => column === columnName) ??
    columnsOf(pageFeatures.table).get(String(columnName).toLowerCase());
  const fields = loadCustom(name)
    .filter(isObject)
    .flatMap((properties) => {
      const { value: columnName } = properties;
      const column = columnName ? (findColumn(columnName) ?? logUnknownName(columnName)) : undefined;
      const isColumnUnknown = columnName && !column;
      return isColumnUnknown ? [] : createField(properties, column, pageFeatures as PageFeatures<RowValues>);
    });
  return fields.length ? (fields as DynamicModalField<R>[]) : defaultFields;
}
