import { findCatalogueItem } from '../codes/catalogue';
import type { OfficeRow } from '../createRows';

type Line = [room: string, pieces: string];

/** Piece and quantity, as a surveyor would note them: "SOFA3 1, CHAIR 6". */
const homes: Record<string, Line[]> = {
  R10234: [
    [
      'Living room',
      'SOFA3 1, SOFA2 1, ARMCH 2, COFTAB 1, TVSTAND 1, TV 1, PIANO 1, RUG 2, PICTURE 5, BOOKC 1, BOOK 12',
    ],
    ['Dining room', 'DINTAB 1, CHAIR 8, SIDEB 1, CTN 5'],
    ['Kitchen', 'FRIDGE 1, WASHER 1, DISHW 1, CTN 24'],
    ['Bedroom', 'BEDDB 1, WARDR 2, CHEST 1, NIGHT 2, PORTA 5'],
    ["Children's room", 'BEDSG 2, DESK 1, CHEST 1, CTN 8'],
    ['Hall', 'WARDR 1, PICTURE 4'],
    ['Study', 'DESK 1, OFCHAIR 1, BOOKC 3, CABINET 1, BOOK 14'],
    ['Garage', 'BIKE 3, BENCH 1, MOWER 1, CTN 12'],
    ['Garden', 'GTABLE 2, PLANT 4'],
  ],
  R10260: [['Office', 'DESK 40, OFCHAIR 40, CABINET 30, SCREEN 60, BOOKC 20, CRATEB 370, CTN 76']],
  R10267: [
    ['Living room', 'SOFA2 1, ARMCH 1, TV 1, BOOKC 3, BOOK 30'],
    ['Bedroom', 'BEDDB 1, WARDR 2, CHEST 2, PORTA 6'],
    ['Kitchen', 'DINTAB 1, CHAIR 4, WASHER 1, CTN 60'],
    ['Study', 'DESK 2, OFCHAIR 2, BOOKC 2'],
  ],
};

const amount = (value: number) => value.toFixed(2);

function line(rpidnumber: string, rcroom: string, code: string, count: number): OfficeRow {
  const { ccode, cdesc, ctype, cmeters = '0', ckgs = '0' } = findCatalogueItem(code);
  const kilograms = Number(ckgs);
  return {
    rpidnumber,
    rcroom,
    inid: ccode!,
    rcdesc: cdesc!,
    rctype: ctype!,
    rcest: String(count),
    rcinvent: 'Y',
    rcorigin: 'Uplift',
    rcdestination: 'Delivery',
    // The job by sea opens on what goes by sea.
    rcto: rpidnumber === 'R10267' ? 'Sea Freight' : 'Residence',
    rccube: cmeters,
    rccubetot: amount(Number(cmeters) * count),
    rckgs: ckgs,
    rckgstotal: amount(kilograms * count),
    rclbs: String(Math.round(kilograms * 2.20462)),
    rclbstotal: String(Math.round(kilograms * 2.20462 * count)),
  };
}

const lines = (job: string): OfficeRow[] =>
  homes[job]!.flatMap(([room, pieces]) =>
    pieces.split(', ').map((entry) => {
      const [code, count] = entry.split(' ');
      return line(job, room, code!, Number(count));
    }),
  );

/** What the surveyor noted of a precious piece. */
const noted: Record<string, OfficeRow> = {
  PIANO: { rcspecial: 'Four people', rcinsvalue: '4500.00', rcinstotal: '4500.00' },
};

const estimates = Object.keys(homes)
  .flatMap(lines)
  .map((row) => ({ ...row, rcactuals: 'E', ...noted[row.inid!] }));

const conditions: Record<string, string> = {
  SOFA3: 'Stained, left side',
  DINTAB: 'Scratched, top',
  PIANO: 'Chipped, corner',
};

/** What the crew has packed and numbered so far; the first pieces are on the truck. */
const packed = lines('R10234')
  .filter(({ rcroom }) => rcroom === 'Living room' || rcroom === 'Dining room')
  .flatMap((row) => Array.from({ length: Math.min(Number(row.rcest), 6) }, () => row))
  .map((row, place): OfficeRow => {
    const onTruck = place < 8;
    return {
      ...row,
      rcactuals: 'A',
      rcno: String(place + 1),
      rcbarcode: String(10234000 + place + 1),
      rcest: '1',
      rccubetot: row.rccube!,
      rckgstotal: row.rckgs!,
      rclbstotal: row.rclbs!,
      rcpacker: 'Karim Bell',
      rccondition: conditions[row.inid!] ?? '',
      rcmarktypeall: 'Loading',
      ...(row.inid === 'DINTAB' && { rchasimage: 'Yes' }),
      ...(onTruck && {
        rcmarkoff1: 'Y',
        rcmarkby1: 'KB',
        rcmarkdate1: '@0',
        rcmarkdate1iso: '@0',
        rcmarktime1: '08:40:00',
      }),
    };
  });

const works = [
  ['9001', '20001A', 'Harbour at dawn', 'Artwork', 'M. Tessler', 'ART-1'],
  ['9002', '20002A', 'Seated figure', 'Artwork', 'R. Olawe', 'ART-2'],
  ['9003', '20002B', 'Plinth of Seated figure', 'Component', 'R. Olawe', 'ART-2'],
].map(([inid, rcbarcode, rcdesc, rcclientnumber, rcitemmake, rclocation], place) => ({
  rpidnumber: 'R10272',
  rctype: 'Object',
  rcinvent: 'Y',
  rcactuals: 'A',
  rcno: String(place + 1),
  rcest: '1',
  inid: inid!,
  rcbarcode: rcbarcode!,
  rcdesc: rcdesc!,
  rcclientnumber: rcclientnumber!,
  rcitemmake: rcitemmake!,
  rclocation: rclocation!,
  rcdiary: '3006,3008',
  rcmarktypeall: 'Loading,Delivery',
  ...(rcclientnumber === 'Component' && { rcparent: '20002A' }),
}));

export const inventoryRows: OfficeRow[] = [...estimates, ...packed, ...works];
