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

/** The section "Diary" of the app's own report "Receipt": the payments that were taken for the job. */
export const receipt = createDiarySection(({ rp: jobNumber }) => diaryTable.get({ rp: jobNumber, type: 'Payment' }));

/**
 * The section "Diary" of all other reports: the appointments of the job, such as packing and delivery. A parameter of
 * the report can limit the section to the current diary entry. If the office has added a report of its own that is
 * called "receipt", the section lists only entries of the type "Receipt".
 */
export const diarySection = createDiarySection((report) => {
  const { rp: jobNumber, settings } = report;
  if (settings.diary === 'No') return undefined;
  const isLimitedToEntry = varcheck.match(settings.limitdiarybyselectedaction, 'yes'); // in upper or lower case
  return diaryTable.get({
    rp: jobNumber,
    diary: 'O', // the diary of operations
    ...(settings.rpname === 'receipt' && { type: 'Receipt' }),
    ...(isLimitedToEntry && omitBlank({ mid: reportDiaryEntryId(report) })), // `mid` is the ID of the entry
  });
});
