import { expect, test } from 'vitest';
import { textsIn } from '#core/view/texts.fixture';
import type { Remcost } from '#database/rows';
import { createReport } from '#forms/reports/build/loadReport';
import { remcost } from '#records/items/remcost';
import { configureOffice, prepareTestDevice } from '#records/items/remcost.fixture';
import { countPieces } from '#records/jobs/fineArt';
import { blankRow } from '#session/rows';
import { reportChargesTemplate } from '#templates/reports/sections/reportChargesTemplate';
import { reportInventorySummaryTemplate } from '#templates/reports/sections/reportInventorySummaryTemplate';
import { reportInventoryTemplate } from '#templates/reports/sections/reportInventoryTemplate';
import { reportMaterialsTemplate } from '#templates/reports/sections/reportMaterialsTemplate';
import { reportSpecialTemplate } from '#templates/reports/sections/reportSpecialTemplate';
import type { Report } from '../../build/section';
import { checkResults, selectChecks } from './checkResults';
import { inventorySummary } from './counts';
import { inventory } from './inventory';
import { extraFields, extraInventoryInfoGenerator, type InventoryListing, type ListedLine } from './listedLine';

const line = (rcto: string, rcroom: string, rcest: string, rcdesc = 'Chair') => ({
  rcto,
  rcroom,
  rcest,
  rcdesc,
  rccubetot: '0.1',
  rckgstotal: 'heavy',
  rclbstotal: '',
});

const summary = (lines: ReturnType<typeof line>[]) =>
  inventorySummary(lines).map(({ rows }) => rows.map(({ value, qty, vol, kgs }) => `${value} ${qty} ${vol} ${kgs}`));

test('the summary keeps rooms and destinations apart, in the order of the lines', () => {
  const lines = [line('Garage', 'Garage', '1'), line('', '', '2'), line('', '', '3'), line('', '', '9', 'Item Voided')];
  const places = ['Garage 1 0.1 0', 'None 5 0.2 0'];
  expect(summary(lines)).toEqual([places, places, ['Total 6 0.3 0']]);
  expect(summary([])).toEqual([['Total 0 0 0']]);
});

test.each([
  ['Lbs', '51'],
  ['Kgs', '23.00'],
])('weights in %s are summed up on paper as %s', (PreferredWeightDisplay, weight) => {
  configureOffice({ PreferredWeightDisplay });
  const chair = { ...line('', '', '1'), rckgstotal: '23', rclbstotal: '50.71' };
  expect(textsIn(reportInventorySummaryTemplate(inventorySummary([chair]))).at(-1)).toBe(weight);
});

test.each([
  ['1.00', '1'],
  ['2.50', '2.5'],
  ['-10.0', '-10'],
  ['0.00', '0'],
  ['12345678901234567890123', '12345678901234567890123'],
  ['several', 'several'],
])('a quantity that the office writes as "%s" is "%s" on each paper', (rcest, shown) => {
  const row = blankRow<Remcost>({ rcest });
  const listing = {
    groups: [['', [row]]],
    extras: [],
    isActual: false,
    isFineArt: false,
  } as unknown as InventoryListing;
  const charge = { kind: 'line', group: '', desc: '', qty: rcest } as const;
  const papers = [
    reportInventoryTemplate(listing, { settings: {} } as Report),
    reportSpecialTemplate([row]),
    reportMaterialsTemplate([row], {}),
    reportChargesTemplate({ invoices: [{ name: '', rows: [charge] }], isExTax: true }, {}),
  ];
  for (const paper of papers) expect(textsIn(paper)).toContain(shown);
});

test('a package counts once, whether its contents or its own line name it', () => {
  const piece = (rcclientnumber: string, rcpackshortcut: string, rcbarcode = '') => ({
    rcclientnumber,
    rcpackshortcut,
    rcbarcode,
  });
  const lines = [
    piece('Artwork', '1P'),
    piece('Component', ''),
    piece('Container', '', '1P'),
    piece('Container', '', '2P'),
  ];
  expect(countPieces(lines)).toEqual({ pieces: 2, packs: 2 });
});

test('extra fields leave out blanks, zeros and names that are not known, and have the user’s decimal mark', () => {
  configureOffice({ decimalseparator: 'COMMA' });
  const fields = extraFields({ extrainventoryfields: 'PackMethod,Value, Room,constructor,Packer,Weight(lbs)' });
  const row = { rcpackshortcut: 'Wrap', rcinstotal: '0.00', rcroom: 'Lounge', rcpacker: '', rclbstotal: '4.5' };
  expect(extraInventoryInfoGenerator(row as ListedLine, fields)).toEqual([
    { label: 'Pack Method', value: 'Wrap' },
    { label: 'Weight(lbs)', value: '4,5' },
  ]);
});

test('the condition on arrival is also what the crew has noted at the check of the delivery, and at no other', () => {
  const row = {
    rccurrentcondition: 'Scratched',
    rcmarkcomment1: 'Keys with the caretaker',
    rcmarkcomment2: 'Leg broken\nItem found on Check Type: Delivery',
  };
  const says = (checks: string) => {
    const [field] = extraFields({ extrainventoryfields: 'DestCondition' }, checks);
    return extraInventoryInfoGenerator(row as ListedLine, [field!])[0]?.value;
  };
  expect(says('Loading,Delivery')).toBe('Scratched\nLeg broken');
  configureOffice({ SingleCheckOffByDiary: 'Yes' });
  expect(says('Delivery')).toBe('Scratched');
});

test.each([
  ['Load,Store,Unload', 'All', [1, 2, 3]],
  ['Load,Store,Unload', 'Store', [2]],
  ['Load,Store,Unload', 'Ship', []],
  ['', '', [1]],
])('of the checks "%s", "%s" shows %j', (names, chosen, numbers) => {
  expect(selectChecks(names, chosen)).toEqual(numbers);
});

test('a line that was checked at the diary entry is not also said to have no status', () => {
  expect(checkResults({ rcmarkoff1: '' }, 1)).toEqual(['N']);
  expect(checkResults({ rcmarkoff1: '' }, 1, ['Y'])).toEqual(['Y']);
  expect(checkResults({ rcmarkoff1: 'Y', rcmarkoff2: 'M' }, 2, ['D'])).toEqual(['M', 'D']);
});

const packed = { rpidnumber: '1234', rctype: 'Furniture', rcinvent: 'Y', rcactuals: 'A', rcest: '1' } as const;

async function listingOf(settings: Report['settings']) {
  const report = await createReport({ rp: '1234', inventactest: 'Actual', ...settings }, {} as Report);
  return [(await inventory.load(report))!, report] as const;
}

test('a delivery receipt lists and counts all pieces, whatever was checked off, and names what is missing beside it', async () => {
  await prepareTestDevice();
  configureOffice({ SingleCheckOffByDiary: 'Yes' });
  const loaded = { ...packed, rcmarktypeall: 'Loading', rcmarkoff1: 'Y' };
  await remcost.save([loaded, { ...loaded, rcmarkoff1: 'M', rcmissing: 'Y' }, packed]);
  const [listing, report] = await listingOf({ rpname: 'DeliveryReceipt', addinventorysummary: 'Yes' });
  const { groups, summary } = listing;
  expect(groups.flatMap(([, lines]) => lines.map(({ rcmissing }) => rcmissing))).toEqual(['', 'Y', '']);
  expect(textsIn(reportInventoryTemplate(listing, report)).filter((text) => text === 'Missing')).toHaveLength(1);
  expect(summary?.at(-1)?.rows).toMatchObject([{ value: 'Total', qty: 3 }]);
});

test('the listing for one destination has only what goes there, and no gap where a piece was voided', async () => {
  await prepareTestDevice();
  const pieces = [{}, { rcdesc: 'Item Voided' }, {}, { rcto: 'Residence' }];
  await remcost.save(pieces.map((piece, at) => ({ ...packed, rcto: 'Store', rcno: String(at + 1), ...piece })));
  const [{ groups }] = await listingOf({ filterinventorybydestination: 'Store' });
  expect(groups.flatMap(([, lines]) => lines.map(({ rcno }) => rcno))).toEqual(['1', '2', '3']);
});
