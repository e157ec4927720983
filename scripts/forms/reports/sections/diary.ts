import type { DiaryEntry } from '#database/rows';
import { omitBlank } from '#records/base/filter';
import { diary as diaryTable } from '#records/diary/diary';
import { reportDiaryTemplate } from '#templates/reports/sections/reportDiaryTemplate';
import { varcheck } from '#values/varcheck';
import type { Report, ReportSection } from '../build/section';
import { reportDiaryEntryId } from './common';

/** Returns the section of a report that lists diary entries. `readEntries` selects the entries. */
const createDiarySection = (
  readEntries: (report: Report) => Promise<DiaryEntry[]> | undefined,
): ReportSection<DiaryEntry[]> => ({
  async load(report) {
    const entries = report.rp ? await readEntries(report) : undefined;
    return entries?.length ? entries : undefined;
  },
  draw: (entries, { settings }) => ({ reportDiaryDiv: reportDiaryTemplate(entries, settings) }),
});

/** The section "Diary" of a receipt: the payments that were taken for the job. */
export const receipt = createDiarySection(({ rp }) => diaryTable.get({ rp, type: 'Payment' }));

/**
 * The section "Diary" of all reports except receipts: the appointments of the job, such as packing and delivery. A
 * parameter of the report can limit the section to the current diary entry.
 */
export const diarySection = createDiarySection((report) => {
  const { rp: jobNumber, settings } = report;
  if (settings.diary === 'No') return undefined;
  const isLimitedToEntry = varcheck.match(settings.limitdiarybyselectedaction, 'yes');
  return diaryTable.get({
    rp: jobNumber,
    diary: 'O', // the diary of operations
    ...(settings.rpname === 'receipt' && { type: 'Receipt' }),
    ...(isLimitedToEntry && omitBlank({ mid: reportDiaryEntryId(report) })),
  });
});
