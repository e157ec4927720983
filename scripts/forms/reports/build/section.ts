import type { Review } from '#core/review/review';
import type { Removal } from '#database/rows';
import type { DiaryRow } from '#session/rows';
import type { Arrangement } from './arrangement';
import type { BlockId } from './layout';
import { type ReportSettings, reportedObjectNumber } from './settings';

/** What a report is about. It is settled before the first read: the user may be at another job by the last. */
export interface Report {
  settings: ReportSettings;
  /** The key, perhaps empty. An empty key is no condition to the database: a loader must not read with it. */
  rp: string;
  /** The job of that key, where the device has one. */
  job?: Removal;
  /** The current diary entry, if it belongs to this report's job. */
  diary?: DiaryRow;
  /** The report is of that entry alone, not of the whole job. */
  isDiary: boolean;
  isWarehouseCall: boolean;
  arrangement: Arrangement;
  /** Something was answered on the screen: the PDF is made anew, and the screen left as it is. */
  onChange(): void;
  /** Does what the button "Email" does. */
  email(): Promise<void>;
}

/** Markup by the block that it stands in, beneath the block's heading. A block without any is hidden. */
export type Blocks = Partial<Record<BlockId, unknown>>;

export interface Section<Data = unknown> {
  /** Answers nothing where the section is switched off or has nothing to show. */
  load(report: Report): Promise<Data | undefined>;
  draw(data: Data, report: Report): Blocks;
  /** For a section that has controls on the screen. It is asked anew for each PDF. */
  drawForPdf?(data: Data, report: Report): Blocks | Promise<Blocks>;
  /** The reviews shown: their tasks are finished and their messages sent with the report. */
  reviews?(data: Data): Review[];
}

/** The diary entry that the report's PDF and signatures are filed under; empty for the job as a whole. */
export const filedEntryId = ({ isDiary, diary }: Report): string => (isDiary && diary?.ddid) || '';

/** The name of the stored PDF: the reports of two visits or two objects must not replace one another. */
export function documentName(report: Report): string {
  const stamps = [filedEntryId(report), reportedObjectNumber(report.settings)];
  return [report.settings.rptitle || 'Report', ...stamps.filter(Boolean)].join('-');
}
