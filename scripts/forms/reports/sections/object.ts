import { forPaper } from '#core/media/photos/pictures';
import { fetchPhotos, photoBadge } from '#core/media/photos/piecePhotos';
import { filesOf, shelfIsRead, withContent } from '#core/media/stored/shelf';
import type { File, Remcost } from '#database/rows';
import { within } from '#device/breathe';
import { withContainers, withObjectCodes } from '#forms/warehouse/records/objectRecords';
import { whereKnown } from '#records/base/filter';
import { code } from '#records/codes/code';
import type { FileLabel } from '#records/files/file';
import { remcost } from '#records/items/remcost';
import * as objectTemplate from '#templates/warehouse/objectTemplate';
import { isKey, varcheck } from '#values/varcheck';
import type { Report, Section } from '../build/section';
import { arranged, entryOf } from './common';

/** So long a paper waits for the office, and only when it is opened: later its reader holds the pen. */
const PATIENCE = 8000;
const asked = new WeakSet<object>();

/** What colleagues have taken of one work; of many, where none is here yet. */
async function fetchOthers(lines: readonly Remcost[], { settings }: Report): Promise<void> {
  if (asked.has(settings)) return;
  asked.add(settings);
  await shelfIsRead();
  const bring = async () => {
    for (const line of lines.filter((one) => lines.length === 1 || photoBadge(one) === 'D'))
      if (!(await fetchPhotos(line, true))) return;
  };
  await within(PATIENCE, bring(), undefined);
}

/** Its photos, and with the key of a work of art all that were ever taken of that one, in the warehouse or at a visit. */
async function imagesOf(table: 'Code' | 'Remcost', id: number, key: string): Promise<File[]> {
  await shelfIsRead();
  const isOfWork = ({ inid, fitable, firef }: FileLabel) => inid === key || (fitable === 'Code' && firef === key);
  const isOwn = (row: FileLabel) =>
    (row.fitable === table && row.fiitem === String(id)) || (isKey(key) && isOfWork(row));
  const rows = await withContent(filesOf({}).filter((row) => row.fiencoding === 'image/jpeg' && isOwn(row)));
  return Promise.all(
    rows.filter(({ fidata }) => fidata).map(async (row) => ({ ...row, fidata: await forPaper(row.fidata) })),
  );
}

const ofWarehouse = async ({ settings: { object: number } }: Report) =>
  withContainers(number ? await code.get({ number }) : []);

async function ofJob(report: Report) {
  const { rp, settings, arrangement } = report;
  const wanted = {
    type: 'Object',
    reminvent: 'Y',
    ...whereKnown({ barcode: settings.object, diary: entryOf(report) }),
  };
  const lines = rp ? await remcost.get({ rp, ...wanted }) : [];
  return withObjectCodes(arranged(lines, arrangement.object).flatMap(([, own]) => own));
}

async function load(report: Report): Promise<objectTemplate.ShownObject[]> {
  const { photo, photos } = report.settings;
  const hasPhotos = [photo, photos].some((setting) => varcheck.match(setting, 'yes'));
  const images = (table: 'Code' | 'Remcost', id: number, key: string) => (hasPhotos ? imagesOf(table, id, key) : []);
  if (report.isWarehouseCall) {
    const rows = await ofWarehouse(report);
    const inid = { name: 'inid', op: 'in', val: rows.map(({ ccode }) => ccode) } as const;
    // The office has them by the jobs in which the work was.
    if (hasPhotos && rows.length)
      await fetchOthers(await remcost.get([{ name: 'rctype', op: 'eq', val: 'Object' }, inid]), report);
    return Promise.all(rows.map(async (row) => ({ ...row, image: await images('Code', row.tableID, row.ccode) })));
  }
  const rows = await ofJob(report);
  if (hasPhotos) await fetchOthers(rows, report);
  return Promise.all(rows.map(async (row) => ({ ...row, image: await images('Remcost', row.tableID, row.inid) })));
}

/** Works of art and other objects, each under its own heading. */
export const object: Section<objectTemplate.ShownObject[]> = {
  load,
  draw: (objects) => ({ reportObjectDiv: objects.map(objectTemplate.onPaper) }),
};
