import type { DiaryEntry } from '#database/rows';
import { omitBlank } from '#records/base/filter';
import { diary as diaryTable } from '#records/diary/diary';
import { reportDiaryTemplate } from '#templates/reports/sections/reportDiaryTemplate';
import { varcheck } from '#values/varcheck';
import type { Report, ReportSection } from '../build/section';
import { reportDiaryEntryId } from './common';

const createDiarySection = (
  readEntries: (report: Report) => Promise<DiaryEntry[]> | undefined,
): ReportSection<DiaryEntry[]> => ({
  async load(report) {
    const entries = report.rp ? await readEntries(report) : undefined;
    return entries?.length ? entries : undefined;
  },
  draw: (entries, { settings }) => ({ reportDiaryDiv: reportDiaryTemplate(entries, settings) }),
});

/** The app's own report "Receipt" lists payments in place of appointments. */
export const receipt = createDiarySection(({ rp: jobNumber }) => diaryTable.get({ rp: jobNumber, type: 'Payment' }));

export const diarySection = createDiarySection((report) => {
  const { rp: jobNumber, settings } = report;
  if (settings.diary === 'No') return undefined;
  const isLimitedToEntry = varcheck.match(settings.limitdiarybyselectedaction, 'yes');
  return diaryTable.get({
    rp: jobNumber,
    diary: 'O', // the diary of operations
    // This isn't the app's own report "Receipt", but one that the office has added.
    ...(settings.rpname === 'receipt' && { type: 'Receipt' }),
    ...(isLimitedToEntry && omitBlank({ mid: reportDiaryEntryId(report) })),
  });
});
