import type { DynamicModalField, FieldLookup, Fields } from '#core/toolkit/editor/dynamicModal';
import { code } from '#records/codes/code';
import { current } from '#session/current';

type Look<R> = Omit<DynamicModalField<R>, 'text' | 'value'>;

export const required = { validate: { req: true } };

/** One of the office's codes, which can only be chosen. */
export const codeLookup = <R>(filter: string, lookup?: Partial<FieldLookup<R>>): Look<R> => ({
  disabled: true,
  lookup: { filter, column: 'ccode', line: 'ccode', action: true, ...lookup },
});

/** A country and its code: the office prices a move by the second. */
export const countryFields = <R>(
  value: keyof R & string,
  codeColumn: keyof R & string,
  more?: Partial<DynamicModalField<R>>,
): Fields<R> => [
  {
    text: 'Country',
    value,
    ...more,
    ...codeLookup<R>('Country', {
      column: 'cdesc',
      line: 'cdesc',
      sort: 'cdesc',
      func({ row, value: name }, form) {
        form.set(codeColumn, row.ccode || name);
        return name;
      },
    }),
    ...required,
  },
  { value: codeColumn, hidden: true, disabled: true },
];

/** Codes and what they mean: with its other columns, the lookup would keep only those that suit what the job is now. */
const permitted = <R>(kind: string, read: typeof code.getSecureBranches): Look<R> => ({
  ...codeLookup<R>(kind, {
    rows: async () => (await read(current.user)).map(({ ccode, cdesc }) => ({ ccode, cdesc })),
    isAlternate: true,
    subline: 'cdesc',
    translate: true,
  }),
  ...required,
});

/** Those that the user may read. */
export const branch = <R>() => permitted<R>('Branch', code.getSecureBranches);
export const jobType = <R>() => permitted<R>('Dom Type', code.getSecureTypes);

export const area = (height: string) => ({ type: 'area', height }) as const;

/** Free text, to which the office's phrases can be added. */
export const accessField = <R>(height: string): Look<R> => ({
  ...area(height),
  lookup: { filter: 'Access,Building,Carry', column: 'cdesc', line: 'cdesc', action: true, multiple: true },
});
