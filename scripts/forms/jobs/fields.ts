import type { DynamicModalField, FieldLookup, Fields } from '#core/toolkit/editor/dynamicModal';
import { code } from '#records/codes/code';
import { current } from '#session/current';

/** All that describes a field of a form, except its label and its column. */
type FieldOptions<R> = Omit<DynamicModalField<R>, 'text' | 'value'>;

export const required = { validate: { req: true } };

/** For a field whose value the user can only select from the office's codes, for example from all titles. */
export const codeLookup = <R>(filter: string, lookup?: Partial<FieldLookup<R>>): FieldOptions<R> => ({
  disabled: true,
  lookup: { filter, column: 'ccode', line: 'ccode', action: true, ...lookup },
});

/**
 * Returns the field for a country, and a hidden field for its code ("NL"). The code is stored together with the
 * country, because the office needs it to calculate the price of a move.
 */
export const countryFields = <R>(
  value: keyof R & string,
  codeColumn: keyof R & string,
  options?: Partial<DynamicModalField<R>>,
): Fields<R> => [
  {
    text: 'Country',
    value,
    ...options,
    ...codeLookup<R>('Country', {
      column: 'cdesc',
      line: 'cdesc',
      sort: 'cdesc',
      func({ row, value: country }, form) {
        form.set(codeColumn, row.ccode || country);
        return country;
      },
    }),
    ...required,
  },
  { value: codeColumn, hidden: true, disabled: true },
];

/**
 * For a field that offers only those codes that the user may see. The lookup gets no other columns than code and
 * description, because it would otherwise leave out codes that don't suit the current job.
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

/**
 * For a field about the access to a building. The user can type a text, and add phrases that the office has prepared.
 */
export const accessField = <R>(height: string): FieldOptions<R> => ({
  ...areaField(height),
  lookup: { filter: 'Access,Building,Carry', column: 'cdesc', line: 'cdesc', action: true, multiple: true },
});
