import { expect, test } from 'vitest';
import { countPieces } from '#core/app/fineArt';
import { remcost } from '#records/items/remcost';
import { office, startDay } from '#records/items/remcost.fixture';
import { claimentity } from '#records/jobs/claimentity';
import { reportOf } from '../../build/build';
import { inventorySummary } from './counts';
import { inventory } from './inventory';
import { extraFields, extraInventoryInfoGenerator, type ListedLine } from './listedLine';
import { marksOf, shownChecks } from './marks';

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

test('the summary counts what came, and keeps rooms and destinations apart, in the order of the lines', () => {
  const lost = { ...line('Garage', 'Hall', '1'), rcmissing: 'Y' };
  const lines = [
    line('Garage', 'Garage', '1'),
    lost,
    line('', '', '2'),
    line('', '', '3'),
    line('', '', '9', 'Item Voided'),
  ];
  const places = ['Garage 1 0.1 0', 'None 5 0.2 0'];
  expect(summary(lines)).toEqual([places, places, ['Total 6 0.3 0']]);
  expect(summary([])).toEqual([['Total 0 0 0']]);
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
  office({ decimalseparator: 'COMMA' });
  const fields = extraFields({ extrainventoryfields: 'PackMethod,Value, Room,constructor,Packer,Weight(lbs)' });
  const row = { rcpackshortcut: 'Wrap', rcinstotal: '0.00', rcroom: 'Lounge', rcpacker: '', rclbstotal: '4.5' };
  expect(extraInventoryInfoGenerator(row as ListedLine, fields)).toEqual([
    { label: 'Pack Method', value: 'Wrap' },
    { label: 'Weight(lbs)', value: '4,5' },
  ]);
});

test('a paper about the condition at the destination says what the crew noted when it checked the goods off', () => {
  const fields = extraFields({ extrainventoryfields: 'OrgCondition,DestCondition' }, 'Loading,Delivery');
  const row = {
    rccondition: 'Scratched',
    rcitemcomment: 'Rear leg broken',
    rcmarkcomment1: 'Item missing on Check Type: Loading',
    rcmarkcomment2: 'Loose leg\nItem found on Check Type: Delivery',
  };
  expect(extraInventoryInfoGenerator(row as ListedLine, fields)).toEqual([
    { label: 'Org Condition', value: 'Scratched' },
    { label: 'Comments', value: 'Rear leg broken' },
    { label: 'Delivery', value: 'Loose leg' },
  ]);
});

test.each([
  ['Load,Store,Unload', 'All', [1, 2, 3]],
  ['Load,Store,Unload', 'Store', [2]],
  ['Load,Store,Unload', 'Ship', []],
  ['', '', [1]],
])('of the checks "%s", "%s" shows %j', (names, chosen, numbers) => {
  expect(shownChecks(names, chosen)).toEqual(numbers);
});

test('a line that was checked at the diary entry is not also said to have no status', () => {
  expect(marksOf({ rcmarkoff1: '' }, 1)).toEqual(['N']);
  expect(marksOf({ rcmarkoff1: '' }, 1, ['Y'])).toEqual(['Y']);
  expect(marksOf({ rcmarkoff1: 'Y', rcmarkoff2: 'M' }, 2, ['D'])).toEqual(['M', 'D']);
});

test.each([
  ['Estimated', 'A', /"Actual" inventory/],
  ['Actual', 'E', /none is packed/],
  ['Estimated', 'E', undefined],
  ['Estimated', '', undefined],
])(
  'who signs a paper that lists the %s goods hears that they are "%s" goods',
  async (inventactest, rcactuals, told) => {
    await startDay();
    if (rcactuals) await remcost.save({ rpidnumber: '1234', rctype: 'Furniture', rcinvent: 'Y', rcactuals });
    const report = await reportOf({ rp: '1234', inventactest }, {} as Parameters<typeof reportOf>[1]);
    const doubt = inventory.doubt?.(await inventory.load(report), report);
    if (told) expect(doubt).toMatch(told);
    else expect(doubt).toBeUndefined();
  },
);

test.each([
  [['Y', ''], true, '1 + 1'],
  [['Y', 'M'], false, '2 + 0'],
  [['', ''], true, '2 + 0'],
  [[], false, '1 + 0'],
])(
  'a delivery receipt with the marks %j says before it is signed that pieces are open: %s, and lists %s',
  async (marks, isTold, listed) => {
    await startDay();
    const chair = { rpidnumber: '1234', rctype: 'Furniture', rcinvent: 'Y', rcactuals: 'A' } as const;
    const checked = marks.map((rcmarkoff2) => ({ ...chair, rcmarktypeall: 'Loading,Delivery', rcmarkoff2 }));
    await remcost.save(marks.length ? checked : chair);
    const settings = { rp: '1234', rpname: 'DeliveryReceipt', inventactest: 'Actual' };
    const report = await reportOf(settings, {} as Parameters<typeof reportOf>[1]);
    const listing = await inventory.load(report);
    expect(!!inventory.doubt?.(listing, report)).toBe(isTold);
    expect(`${listing?.groups.flatMap(([, lines]) => lines).length} + ${listing?.open.length}`).toBe(listed);
  },
);

test('where each visit is a check, a delivery receipt lists what the last one has found', async () => {
  await startDay();
  office({ SingleCheckOffByDiary: 'Yes' });
  const chair = { rpidnumber: '1234', rctype: 'Furniture', rcinvent: 'Y', rcactuals: 'A' } as const;
  // They came into store when the company still named its checks.
  const stored = { ...chair, rcmarktypeall: 'Loading,Into store', rcmarkoff2: 'Y' };
  await remcost.save(['61', '62', '63'].map((riid) => ({ ...stored, riid, rcdesc: riid })));
  const ticks = ['7 61', '7 62', '7 63', '8 62'].map((tick) => tick.split(' '));
  await claimentity.save(ticks.map(([clcredid, clcustid]) => ({ clcredid, clcustid, clcheckedoff: 'Y' })));
  const settings = { rp: '1234', rpname: 'DeliveryReceipt', inventactest: 'Actual' };
  const report = await reportOf(settings, {} as Parameters<typeof reportOf>[1]);
  const { groups, open } = (await inventory.load(report))!;
  expect([groups.flatMap(([, lines]) => lines), open].map((lines) => lines.map(({ riid }) => riid))).toEqual([
    ['62'],
    ['61', '63'],
  ]);
});
