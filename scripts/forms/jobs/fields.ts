import type { DynamicModalField, FieldLookup, Fields } from '#core/toolkit/editor/dynamicModal';
import { code } from '#records/codes/code';
import { current } from '#session/current';

type FieldOptions<R> = Omit<DynamicModalField<R>, 'text' | 'value'>;

export const required = { validate: { req: true } };

/**
 * `filter` is the kind of reference data from which the user can choose, such as "Title". The field is `disabled`, so
 * that the user can't type anything else: a tap on the field opens the list.
 */
export const codeLookup = <R>(filter: string, lookup?: Partial<FieldLookup<R>>): FieldOptions<R> => ({
  disabled: true,
  lookup: { filter, column: 'ccode', line: 'ccode', action: true, ...lookup },
});

/**
 * The code of the country, such as "NL", is stored together with its name, because the server needs the code to
 * calculate the price of a move.
 */
export const countryFields = <R>(
  countryColumn: keyof R & string,
  countryCodeColumn: keyof R & string,
  options?: Partial<DynamicModalField<R>>,
): Fields<R> => [
  {
    text: 'Country',
    value: countryColumn,
    ...options,
    ...codeLookup<R>('Country', {
      column: 'cdesc',
      line: 'cdesc',
      sort: 'cdesc',
      func({ row: { ccode: countryCode }, value: country }, form) {
        form.set(countryCodeColumn, countryCode || country);
        return country;
      },
    }),
    ...required,
  },
  { value: countryCodeColumn, hidden: true, disabled: true },
];

/**
 * Only the code and the description are passed on. If the rows had their other columns, the list would hide branches or
 * types that don't suit the current job.
 */
const permittedCodeLookup = <R>(codeType: string, readCodes: typeof code.getSecureBranches): FieldOptions<R> => ({
  ...codeLookup<R>(codeType, {
    rows: async () => (await readCodes(current.user)).map(({ ccode, cdesc }) => ({ ccode, cdesc })),
    isAlternate: true,
    subline: 'cdesc',
    translate: true,
  }),
  ...required,
});

export const branchField = <R>() => permittedCodeLookup<R>('Branch', code.getSecureBranches);
export const jobTypeField = <R>() => permittedCodeLookup<R>('Dom Type', code.getSecureTypes);

export const areaField = (height: string) => ({ type: 'area', height }) as const;

/** The user can type a text, and add phrases from a list, such as "Stairs". */
export const accessField = <R>(height: string): FieldOptions<R> => ({
  ...areaField(height),
  lookup: { filter: 'Access,Building,Carry', column: 'cdesc', line: 'cdesc', action: true, multiple: true },
});
