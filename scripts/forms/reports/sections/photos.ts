import { type Signal, signal } from '@preact/signals-core';
import { reactivePart } from '#core/review/view/reactivePart';
import { comparatorFor } from '#core/view/lists/sorting';
import type { StoredFile } from '#database/rows';
import { file } from '#records/files/file';
import { isFineArtCompany } from '#records/jobs/fineArt';
import { reportPhotosTemplate } from '#templates/reports/sections/reportPhotosTemplate';
import type { Report, ReportSection } from '../build/section';

async function readPhotos({ rp }: Report): Promise<StoredFile[]> {
  const rows = rp ? await file.get({ rp, encoding: 'image/jpeg' }) : [];
  return rows.filter(({ fidata }) => fidata).sort(comparatorFor([{ by: 'fifilename' }]));
}

/** Reports about an object of the warehouse and those of fine art companies show photos with each object instead. */
export const photos: ReportSection<Signal<StoredFile[]>> = {
  async load(report) {
    if (report.settings.photos === 'No' || report.isWarehouseCall || isFineArtCompany()) return undefined;
    return signal(await readPhotos(report));
  },
  draw: (photosOfJob) => ({ reportPhotosDiv: reactivePart(() => reportPhotosTemplate(photosOfJob.value)) }),
  /** The user may have taken a photo for a question in the report. The preview shows this photo, too. */
  async drawForPdf(photosOfJob, report) {
    photosOfJob.value = await readPhotos(report);
    return { reportPhotosDiv: reportPhotosTemplate(photosOfJob.value) };
  },
};
