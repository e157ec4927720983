import type { Diary } from '#database/rows';
import { omitBlank } from '#records/base/filter';
import { diary as diaryTable } from '#records/diary/diary';
import { reportDiaryTemplate } from '#templates/reports/sections/reportDiaryTemplate';
import { varcheck } from '#values/varcheck';
import type { Report, ReportSection } from '../build/section';
import { reportDiaryEntryId } from './common';

const createDiarySection = (readEntries: (report: Report) => Promise<Diary[]> | undefined): ReportSection<Diary[]> => ({
  async load(report) {
    const entries = report.rp ? await readEntries(report) : undefined;
    return entries?.length ? entries : undefined;
  },
  draw: (entries, { settings }) => ({ reportDiaryDiv: reportDiaryTemplate(entries, settings) }),
});

/** The section "Diary" of a receipt: the payments that were taken for the job. */
export const receipt = createDiarySection(({ rp }) => diaryTable.get({ rp, type: 'Payment' }));

/**
 * The section "Diary" of all other reports: the operations of the job ("O"), such as packing and delivery. The
 * parameters of the report can limit them to the current diary entry.
 */
export const diarySection = createDiarySection((report) => {
  const { rp, settings } = report;
  if (settings.diary === 'No') return undefined;
  const isLimitedToEntry = varcheck.match(settings.limitdiarybyselectedaction, 'yes');
  return diaryTable.get({
    rp,
    diary: 'O',
    ...(settings.rpname === 'receipt' && { type: 'Receipt' }),
    ...(isLimitedToEntry && omitBlank({ mid: reportDiaryEntryId(report) })),
  });
});
