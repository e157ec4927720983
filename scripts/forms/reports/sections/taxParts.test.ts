import { expect, test } from 'vitest';
import { splitTaxes } from './taxParts';

test.each([
  ['State,0.4,Federal', '10', ['Federal 4.00', 'State 6.00']],
  ['State,0.5', '0.05', ['VAT 0.03', 'State 0.02']],
  ['State', '10', ['VAT 10']],
  ['State,half', '10', ['VAT', 'State']],
])('with the setting "%s", a tax of %s is printed in two parts', (taxsubset, tax, parts) => {
  const [total, due] = (['total', 'due'] as const).map((kind) => ({ kind, group: '1', desc: kind }));
  const rows = splitTaxes([total!, { kind: 'tax', group: '1', desc: 'VAT', tax }, due!], taxsubset);
  expect(rows.map(({ desc, tax }) => [desc, tax].filter(Boolean).join(' '))).toEqual(['total', ...parts, 'due']);
});
