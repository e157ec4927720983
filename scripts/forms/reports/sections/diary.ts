import type { Diary } from '#database/rows';
import { omitBlank } from '#records/base/filter';
import { diary as entries } from '#records/diary/diary';
import { reportDiaryTemplate } from '#templates/reports/sections/reportDiaryTemplate';
import { varcheck } from '#values/varcheck';
import type { Report, Section } from '../build/section';
import { reportEntryId } from './common';

const listing = (read: (report: Report) => Promise<Diary[]> | undefined): Section<Diary[]> => ({
  async load(report) {
    const rows = report.rp ? await read(report) : undefined;
    return rows?.length ? rows : undefined;
  },
  draw: (rows, { settings }) => ({ reportDiaryDiv: reportDiaryTemplate(rows, settings) }),
});

/** The payments that were taken for the job. */
export const receipt = listing(({ rp }) => entries.get({ rp, type: 'Payment' }));

/** The job's operations. */
export const diary = listing((report) => {
  const { rp, settings } = report;
  if (settings.diary === 'No') return undefined;
  const filter = {
    rp,
    diary: 'O',
    ...(settings.rpname === 'receipt' && { type: 'Receipt' }),
    ...(varcheck.match(settings.limitdiarybyselectedaction, 'yes') && omitBlank({ mid: reportEntryId(report) })),
  };
  return entries.get(filter);
});
