/*
 * Builds the sample inventory lines of the jobs from short lists of catalogue codes and
 * quantities. The same lists serve twice: every job gets estimated lines with a quantity, and two
 * rooms of R10234 are also expanded into single packed pieces. `rcactuals` tells them apart, "E"
 * for estimated and "A" for packed. The works of art are written out directly and do not use the
 * catalogue.
 */
import { findCatalogueItem } from '../codes/catalogue';
import type { OfficeRow } from '../createRows';

type RoomContents = [room: string, items: string];

/** An item is written as its code in the catalogue and its quantity. */
const roomsByJob: Record<string, RoomContents[]> = {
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

/**
 * Weights in the catalogue are taken as kilograms; the pound fields are derived from them.
 */
const POUNDS_PER_KILOGRAM = 2.20462;

/**
 * Makes one line with values per piece and totals for the quantity. A catalogue item without
 * volume or weight counts as 0. The pound total is rounded only after multiplying, so it can
 * differ from the rounded single weight times the quantity: 10 kg and 40 pieces give 22 and 882,
 * not 880.
 */
function createItem(rpidnumber: string, rcroom: string, code: string, quantity: number): OfficeRow {
  const { ccode, cdesc, ctype, cmeters = '0', ckgs = '0' } = findCatalogueItem(code);
  const pounds = Number(ckgs) * POUNDS_PER_KILOGRAM;
  return {
    rpidnumber,
    rcroom,
    inid: ccode!,
    rcdesc: cdesc!,
    rctype: ctype!,
    rcest: String(quantity),
    rcinvent: 'Y',
    rcorigin: 'Uplift',
    rcdestination: 'Delivery',
    // The inventory first shows the items for the destination of the job's method, which is "SEA" for this job.
    rcto: rpidnumber === 'R10267' ? 'Sea Freight' : 'Residence',
    rccube: cmeters,
    rccubetot: (Number(cmeters) * quantity).toFixed(2),
    rckgs: ckgs,
    rckgstotal: (Number(ckgs) * quantity).toFixed(2),
    rclbs: String(Math.round(pounds)),
    rclbstotal: String(Math.round(pounds * quantity)),
  };
}

/**
 * The job number must be a key of `roomsByJob`. Items are separated by a comma and a space, code
 * and quantity by one space: "CHAIR 8" becomes code "CHAIR" and quantity 8.
 */
const createItems = (jobNumber: string): OfficeRow[] =>
  roomsByJob[jobNumber]!.flatMap(([room, items]) =>
    items.split(', ').map((item) => {
      const [code, quantity] = item.split(' ');
      return createItem(jobNumber, room, code!, Number(quantity));
    }),
  );

/**
 * Keyed by catalogue code and applied to estimated lines only; the packed piano does not get these
 * values.
 */
const surveyNotes: Record<string, OfficeRow> = {
  PIANO: { rcspecial: 'Four people', rcinsvalue: '4500.00', rcinstotal: '4500.00' },
};

const estimatedItems = Object.keys(roomsByJob)
  .flatMap(createItems)
  .map((item) => ({ ...item, rcactuals: 'E', ...surveyNotes[item.inid!] }));

/**
 * Keyed by catalogue code and used for packed pieces only. A code that is not listed gets an empty
 * condition.
 */
const conditions: Record<string, string> = {
  SOFA3: 'Stained, left side',
  DINTAB: 'Scratched, top',
  PIANO: 'Chipped, corner',
};

/**
 * Counts pieces, not lines of the list. With the present order the first eight run from SOFA3 to
 * PIANO, so the rugs are the first pieces not loaded.
 */
const LOADED_COUNT = 8;

/** Unlike an estimated item, each packed piece has its own line, number and label. */
const packedItems = createItems('R10234')
  .filter(({ rcroom }) => rcroom === 'Living room' || rcroom === 'Dining room')
  .flatMap((item) => Array.from({ length: Math.min(Number(item.rcest), 6) }, () => item))
  .map((item, index): OfficeRow => {
    const isLoaded = index < LOADED_COUNT;
    // These values must follow `...item`, because the copied line still holds the quantity and
    // totals of the whole group. Each piece counts as 1, so its totals become the single values.
    // At most six pieces are made per line: CHAIR 8 gives six. DINTAB is piece 23, with barcode
    // 10234023.
    return {
      ...item,
      rcactuals: 'A',
      rcno: String(index + 1),
      rcbarcode: String(10234000 + index + 1),
      rcest: '1',
      rccubetot: item.rccube!,
      rckgstotal: item.rckgs!,
      rclbstotal: item.rclbs!,
      rcpacker: 'Karim Bell',
      rccondition: conditions[item.inid!] ?? '',
      rcmarktypeall: 'Loading',
      ...(item.inid === 'DINTAB' && { rchasimage: 'Yes' }),
      ...(isLoaded && {
        rcmarkoff1: 'Y',
        rcmarkby1: 'KB',
        rcmarkdate1: '@0',
        rcmarkdate1iso: '@0',
        rcmarktime1: '08:40:00',
      }),
    };
  });

/** The warehouse also has these works, with the same codes (`warehouse.ts`). */
const worksOfArt = [
  ['9001', '20001A', 'Harbour at dawn', 'Artwork', 'M. Tessler', 'ART-1'],
  ['9002', '20002A', 'Seated figure', 'Artwork', 'R. Olawe', 'ART-2'],
  ['9003', '20002B', 'Plinth of Seated figure', 'Component', 'R. Olawe', 'ART-2'],
].map(([inid, rcbarcode, rcdesc, rcclientnumber, rcitemmake, rclocation], index) => ({
  rpidnumber: 'R10272',
  rctype: 'Object',
  rcinvent: 'Y',
  rcactuals: 'A',
  rcno: String(index + 1),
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

/**
 * `rcno` starts again at 1 for the works of art, so it identifies a piece only within its job.
 */
export const inventoryRows: OfficeRow[] = [...estimatedItems, ...packedItems, ...worksOfArt];
