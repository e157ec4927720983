import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { media } from '#core/media/media';
import { photoBadge, showItemPhotos } from '#core/media/photos/itemPhotos';
import { loadFileList } from '#core/media/stored/fileList';
import { createSyncResult } from '#core/sync/run/syncResult';
import { sync } from '#core/sync/sync';
import { message } from '#core/view/dialogs/message';
import { textsIn } from '#core/view/texts.fixture';
import { database } from '#database/database';
import { storage } from '#device/storage';
import { code } from '#records/codes/code';
import { file } from '#records/files/file';
import { remcost } from '#records/items/remcost';
import { bb } from '#session/bb';
import { setTranslations } from '#session/language/translation';
import { restoreNewItemValues, setNewItemValues } from '#session/newItemValues';
import { expansion } from '#templates/inventory/inventoryListTemplate';
import { getNewItemDefaults } from './adding/addLines';
import { type CatalogueEntry, catalogue } from './catalogue/catalogue';
import {
  canIncreaseVolume,
  createVolumeCommand,
  formatCatalogueVolume,
  formatQuantityOrNumber,
} from './catalogue/entryRows';
import { itemActions } from './items/itemActions';
import { addItem, configureInventory, openEmptyInventory } from './items/items.fixture';
import { activateItem, setTicks, tapItem } from './list/activeLine';
import { formatDetails } from './list/rowTexts';
import { applySortAndGroup } from './list/sortAndGroup';
import { findStoredRoomName } from './places/placeLists';
import { offerDefaultFurniture } from './places/roomDefaults';
import { resetSelectedPlace, togglePlace } from './places/selectPlace';
import type { InventoryItem } from './state/line';
import { inventoryItems } from './state/lines';
import { getInitialMode, setMode } from './state/screen';
import { selectedPlace } from './state/selectedPlace';
import { getGroupSum, getWeightOrVolumeUnit } from './totals/summary';

const addAndGetLine = async (values: Partial<InventoryItem>) => {
  const id = await addItem(values);
  return inventoryItems.get(id) as InventoryItem;
};

beforeEach(async () => {
  await openEmptyInventory();
  resetSelectedPlace();
});

afterEach(() => vi.restoreAllMocks());

test('the inventory opens in the mode that the office has set, or in the one that the user has selected since signing in', () => {
  storage.clear();
  const getModeWith = (InventoryDefaultType: string) => {
    configureInventory({ InventoryDefaultType });
    return getInitialMode();
  };
  expect(['Actual', 'Estimated', ''].map(getModeWith)).toEqual(['A', 'E', 'E']);
  setMode('E');
  expect(getModeWith('Actual')).toBe('E');
});

test('each tap on a room offers its default furniture, which does not get the packer of the last room', async () => {
  await code.save([
    { ctype: 'Room', ccode: 'DIN', cdesc: 'Dining room', cdefaultinventory: 'TAB,GONE' },
    { ctype: 'Furniture', ccode: 'TAB', cdesc: 'Table' },
  ]);
  bb.set('lastPacker', 'Sam');
  const table = { rcdesc: 'Table', rcroom: 'Dining room', rcto: 'Store', rcpacker: '' };
  vi.mocked(message.confirm).mockResolvedValueOnce(2);
  for (const expectedLines of [[], [table], [table, table]]) {
    await offerDefaultFurniture({ ccode: 'DIN', cdesc: 'Dining room' }, 'Store');
    expect(await remcost.get({ rp: '1234' })).toMatchObject(expectedLines);
  }
});

test('in the next room, new items do not get the packer of the last one, not even after a restart', () => {
  setNewItemValues({ lastPacker: 'Sam' });
  togglePlace('Room', 'Hall');
  restoreNewItemValues();
  expect(getNewItemDefaults().packer).toBe('');
});

test('a tap on a room beside the list leaves the cartons in the catalogue', async () => {
  await code.save({ ctype: 'Packing', ccode: 'CTN', cdesc: 'Carton' });
  await catalogue.setKind('Packing');
  togglePlace('Room', 'Hall');
  catalogue.updateEntries();
  expect(catalogue.entries.rows).toMatchObject([{ cdesc: 'Carton' }]);
});

test('a tap on the volume increases that of the active item, unless it is voided or the office has switched this off', async () => {
  const sofa = { tableID: 1, ctype: 'Furniture', ccode: 'SOF', cmeters: '0.50' } as CatalogueEntry;
  activateItem(await addItem({ inid: 'SOF' }));
  expect(createVolumeCommand({ ...sofa, ccode: 'BED' })).toBeUndefined();
  const switchedOff = { InventoryVolumeInc: '0' };
  const withWeights = { PreferredWeightDisplay: 'Lbs' };
  const canIncrease = [switchedOff, withWeights, {}].map((settings) => {
    configureInventory(settings);
    return canIncreaseVolume();
  });
  expect(canIncrease).toEqual([false, false, true]);
  await createVolumeCommand(sofa)?.run();
  expect(formatCatalogueVolume(sofa)).toBe('0.60');
  activateItem(await addItem({ inid: 'SOF', rcdesc: 'Item Voided' }));
  expect(createVolumeCommand(sofa)).toBeUndefined();
});

test('a new item clears the search in the list only if the search would hide the item', async () => {
  applySortAndGroup();
  inventoryItems.list.search('sof');
  activateItem(await addItem());
  expect(inventoryItems.list.searchText).toBe('sof');
  activateItem(await addItem({ rcdesc: 'Lamp' }));
  expect(inventoryItems.list.visibleRows.map(({ rcdesc }) => rcdesc)).toContain('Lamp');
});

test('photos from the server are linked to their item, but not files of other jobs that come meanwhile', async () => {
  const line = await addAndGetLine({ riid: '55', rchasimage: 'Yes' });
  const receivedFiles = [{ fimref: '55' }, {}, { fimref: '56' }, { rpidnumber: '77' }];
  vi.spyOn(sync, 'finaliseSync').mockResolvedValue(true);
  vi.spyOn(media, 'imageView').mockResolvedValue(undefined);
  vi.spyOn(sync, 'sendRequest').mockImplementation(async () => {
    const rows = receivedFiles.map((values) => ({ ...values, fidesc: 'Photo' }));
    await database.save('File', rows, { bypass: true });
    return createSyncResult({ outcome: 'done' });
  });
  await showItemPhotos(line);
  const id = String(line.tableID);
  expect((await file.get([], { order: 'tableID' })).map(({ fiitem }) => fiitem)).toEqual([id, id, '', '']);
});

test('photos that are on this phone are shown without a request to the server', async () => {
  const line = await addAndGetLine({ riid: '55', rchasimage: 'Yes' });
  const photo = { rpidnumber: '1234', fitable: 'Remcost', fiitem: String(line.tableID), fidesc: 'Scratch' };
  await database.save('File', photo, { bypass: true });
  await loadFileList();
  const view = vi.spyOn(media, 'imageView').mockResolvedValue(undefined);
  const sendRequest = vi.spyOn(sync, 'sendRequest');
  expect(photoBadge(line)).toBe(1);
  await showItemPhotos(line);
  expect(view).toHaveBeenCalledOnce();
  expect(sendRequest).not.toHaveBeenCalled();
});

test.each([
  ['Wrap (2.50),Carton, large (1)', 'Folie (2.50), Karton, groß (1)'],
  ['Wrap', 'Folie'],
  ['Wrap (2), and more', 'Wrap (2), and more'],
])('the packing "%s" is translated to "%s"', async (rcpacktype, expectedText) => {
  configureInventory({ InventoryShowPacking: 'Yes', TavuLanguage: 'German' }, {}, [
    { ctype: 'Language', ccode: 'German', csort: '2' },
  ]);
  const translations = [
    { l1: 'Wrap', l2: 'Folie' },
    { l1: 'Carton, large', l2: 'Karton, groß' },
  ];
  setTranslations(translations);
  expect(formatDetails(await addAndGetLine({ rcpacktype }), 'InventoryShowCondition')).toBe(expectedText);
});

test('a line has its buttons only while no other line is ticked', async () => {
  const [chair, rug] = [await addItem(), await addItem()];
  const buttonsOf = (id: number) => textsIn(expansion(inventoryItems.get(id)!));
  activateItem(rug, true);
  setTicks([chair], true);
  expect(buttonsOf(rug)).toEqual([]);
  activateItem(chair, true);
  expect(buttonsOf(chair)).toContain('Delete');
  setTicks([rug], true);
  expect(buttonsOf(chair)).toEqual([]);
});

test('an actual item can be deleted only if another has the same number, so that the signed list has no gaps', async () => {
  const addNumberedLine = (rcno: string) => addAndGetLine({ rcactuals: 'A', rcno });
  const actualLines = [await addNumberedLine('1'), await addNumberedLine('2'), await addNumberedLine('2')];
  const canDelete: boolean[] = [];
  for (const line of actualLines) {
    await tapItem(line);
    canDelete.push(textsIn(expansion(line)).includes('Delete'));
  }
  expect(canDelete).toEqual([false, true, true]);
});

test('an action for ticked lines skips those that a search hides, and the confirmation names the others', async () => {
  const [piano, chair, secondChair] = [
    await addItem({ rcdesc: 'Piano' }),
    await addItem({ rcdesc: 'Chair' }),
    await addItem({ rcdesc: 'Chair' }),
  ];
  applySortAndGroup();
  inventoryItems.ticks.set([piano, chair, secondChair]);
  inventoryItems.list.search('chair');
  expect(inventoryItems.tickedIds()).toEqual([chair, secondChair]);
  await itemActions.delete(inventoryItems.tickedIds());
  expect(vi.mocked(message.confirm).mock.lastCall?.[1]?.subject).toBe('2: 2 × Chair');
  inventoryItems.list.search('');
  expect([inventoryItems.all().map(({ rcdesc }) => rcdesc), inventoryItems.tickedIds()]).toEqual([['Piano'], [piano]]);
});

test('the catalogue shows quantities for the selected destination, but headers in the list show those of the whole job', async () => {
  const chair = { rcdesc: 'Chair', rcto: 'Store', rccubetot: '1' };
  await addItem({ ...chair, rcroom: 'Hall', rcest: '2' });
  await addItem({ ...chair, rcroom: 'Hall', rcdesc: 'Item Voided' });
  await addItem({ ...chair, rcroom: 'Study', rcest: '5' });
  await addItem({ ...chair, rcroom: 'Hall', rcest: '3', rcto: 'Not Going' });
  // The app has calculated these cartons from how the chairs are packed, so they don't count as items.
  await addItem({ ...chair, rcroom: 'Hall', rcest: '4', rcdesc: 'Carton', rctype: 'Packing', rcautocreate: 'Y' });
  const getQuantityFor = (dest: string) => {
    Object.assign(selectedPlace, { room: 'Hall', dest });
    return formatQuantityOrNumber({ cdesc: 'Chair' } as CatalogueEntry);
  };
  expect(['Store', 'Residence', 'All'].map(getQuantityFor)).toEqual(['7', '', '10']);
  const groups = [
    ['rcroom', 'Hall'],
    ['rcto', 'Not Going'],
    ['', ''],
  ] as const;
  expect(groups.map(([column, value]) => getGroupSum(column, value).qty)).toEqual([2, 3, 7]);
});

test('the totals have a unit, even if none is set', () => {
  const getUnitWith = (UserVolume: string) => {
    configureInventory({ UserVolume });
    return getWeightOrVolumeUnit();
  };
  expect(['', 'Meters', 'Feet'].map(getUnitWith)).toEqual(['m3', 'Meters', 'Feet']);
});

test('a room that the user types in their language is stored under the name that the office has set up', () => {
  const codes = [
    { ctype: 'Language', ccode: 'German', csort: '2' },
    { ctype: 'Room', ccode: 'BED', cdesc: 'Bedroom' },
  ];
  configureInventory({ TavuLanguage: 'German' }, {}, codes);
  setTranslations([{ l1: 'Bedroom', l2: 'Schlafzimmer' } as { l1: string }]);
  expect(['Schlafzimmer', 'schlafzimmer 2', 'Nest 2'].map((name) => findStoredRoomName(name))).toEqual([
    'Bedroom',
    'Bedroom 2',
    'Nest 2',
  ]);
});
