import type { Review } from '#core/review/review';
import type { Job } from '#database/rows';
import type { DiaryEntryRow } from '#session/rows';
import type { ReportListArrangements } from './arrangement';
import type { BlockId } from './layout';
import { type ReportSettings, reportedObjectNumber } from './settings';

/** What a report is about. This doesn't change while the report is open, even if the user selects another job. */
export interface Report {
  settings: ReportSettings;
  /** The number of the job. If the report isn't about a job, this is a date or another key, or it is empty. */
  rp: string;
  /** The job with this number, if it is on this device. */
  job?: Job;
  /** The current diary entry, if it belongs to the job of the report. */
  diary?: DiaryEntryRow;
  /** Whether the report is about this diary entry only, and not about the whole job. */
  isDiary: boolean;
  /** Whether the report is about an object of the warehouse, and not about a job. */
  isWarehouseCall: boolean;
  listArrangements: ReportListArrangements;
  /** The user has answered a question in the preview, so the PDF has to be made again. */
  onChange(): void;
  email(): Promise<void>;
}

/** The content of each block of the page, without the heading. A block without content is hidden. */
export type Blocks = Partial<Record<BlockId, unknown>>;

export interface ReportSection<Data = unknown> {
  /** Returns undefined if the section is switched off or has nothing to show. */
  load(report: Report): Promise<Data | undefined>;
  draw(data: Data, report: Report): Blocks;
  /** Draws the section without the buttons and fields that it has on the screen. By default, `draw` is used. */
  drawForPdf?(data: Data, report: Report): Blocks | Promise<Blocks>;
  reviews?(data: Data): Review[];
}

/** The PDF and the signatures belong to this diary entry. The ID is empty if the report is about the whole job. */
export const filedDiaryEntryId = ({ isDiary, diary }: Report): string => (isDiary && diary?.ddid) || '';

/** Without the ID in "Docket-4711", the report about another diary entry or object would replace this one. */
export function documentName(report: Report): string {
  const keys = [filedDiaryEntryId(report), reportedObjectNumber(report.settings)];
  return [report.settings.rptitle || 'Report', ...keys.filter(Boolean)].join('-');
}
