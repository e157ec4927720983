import { forPaper } from '#core/media/photos/pictures';
import type { File } from '#database/rows';
import { withContainers, withObjectCodes } from '#forms/warehouse/records/objectRecords';
import { whereKnown } from '#records/base/filter';
import { code } from '#records/codes/code';
import { file } from '#records/files/file';
import { remcost } from '#records/items/remcost';
import * as objectTemplate from '#templates/warehouse/objectTemplate';
import { varcheck } from '#values/varcheck';
import type { Report, Section } from '../build/section';
import { arranged, entryOf } from './common';

const is = (name: 'fitable' | 'fiitem' | 'firef' | 'inid', val: string) => ({ name, op: 'eq', val }) as const;

/** Its photos, and with the key of a work of art all that were ever taken of that one, in the warehouse or at a visit. */
async function imagesOf(table: 'Code' | 'Remcost', id: number, key: string, { settings }: Report): Promise<File[]> {
  if (!varcheck.match(settings.photo, 'yes') && !varcheck.match(settings.photos, 'yes')) return [];
  const ofWork = ['', '0'].includes(key) ? [] : [[is('inid', key)], [is('fitable', 'Code'), is('firef', key)]];
  const rows = await file.get({
    encoding: 'image/jpeg',
    conditions: [[[is('fitable', table), is('fiitem', String(id))], ...ofWork]],
  });
  return Promise.all(
    rows.filter(({ fidata }) => fidata).map(async (row) => ({ ...row, fidata: await forPaper(row.fidata) })),
  );
}

async function ofWarehouse(report: Report): Promise<objectTemplate.ShownObject[]> {
  const number = report.settings.object;
  const rows = await withContainers(number ? await code.get({ number }) : []);
  return Promise.all(
    rows.map(async (row) => ({ ...row, image: await imagesOf('Code', row.tableID, row.ccode, report) })),
  );
}

async function ofJob(report: Report): Promise<objectTemplate.ShownObject[]> {
  const { rp, settings, arrangement } = report;
  if (!rp) return [];
  const lines = await remcost.get({
    rp,
    type: 'Object',
    reminvent: 'Y',
    ...whereKnown({ barcode: settings.object, diary: entryOf(report) }),
  });
  const rows = await withObjectCodes(arranged(lines, arrangement.object).flatMap(([, own]) => own));
  return Promise.all(
    rows.map(async (row) => ({ ...row, image: await imagesOf('Remcost', row.tableID, row.inid, report) })),
  );
}

/** Works of art and other objects, each under its own heading. */
export const object: Section<objectTemplate.ShownObject[]> = {
  load: (report) => (report.isWarehouseCall ? ofWarehouse(report) : ofJob(report)),
  draw: (objects) => ({ reportObjectDiv: objects.map(objectTemplate.row) }),
};
