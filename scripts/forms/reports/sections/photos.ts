import { type Signal, signal } from '@preact/signals-core';
import { reactivePart } from '#core/review/view/reactivePart';
import { comparatorFor } from '#core/view/lists/sorting';
import type { File } from '#database/rows';
import { file } from '#records/files/file';
import { isFineArtCompany } from '#records/jobs/fineArt';
import { reportPhotosTemplate } from '#templates/reports/sections/reportPhotosTemplate';
import type { Report, Section } from '../build/section';

async function read({ rp }: Report): Promise<File[]> {
  const rows = rp ? await file.get({ rp, encoding: 'image/jpeg' }) : [];
  return rows.filter(({ fidata }) => fidata).sort(comparatorFor([{ by: 'fifilename' }]));
}

/** Every photo of the job, in the order of the file names. */
export const photos: Section<Signal<File[]>> = {
  async load(report) {
    if (report.settings.photos === 'No' || report.isWarehouseCall || isFineArtCompany()) return undefined;
    return signal(await read(report));
  },
  draw: (rows) => ({ reportPhotosDiv: reactivePart(() => reportPhotosTemplate(rows.value)) }),
  /** A question's photo may have been taken in the preview: the screen follows, too. */
  async drawForPdf(rows, report) {
    rows.value = await read(report);
    return { reportPhotosDiv: reportPhotosTemplate(rows.value) };
  },
};
