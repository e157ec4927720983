import { compareAll } from '#core/view/lists/order';
import type { File } from '#database/rows';
import { file } from '#records/files/file';
import { reportPhotosTemplate } from '#templates/reports/sections/reportPhotosTemplate';
import type { Section } from '../build/section';

/** Every photo of the job, in the order of the file names. */
export const photos: Section<File[]> = {
  async load({ rp, settings, isWarehouseCall, isFineArtCompany }) {
    if (settings.photos === 'No' || isWarehouseCall || isFineArtCompany) return undefined;
    const rows = rp ? await file.get({ rp, encoding: 'image/jpeg' }) : [];
    return rows.filter(({ fidata }) => fidata).sort(compareAll([{ by: 'fifilename' }]));
  },
  draw: (rows) => ({ reportPhotosDiv: reportPhotosTemplate(rows) }),
};
