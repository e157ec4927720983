import { isFineArtCompany } from '#records/jobs/fineArt';

/** The parameters of one run, by their names in lower case. The office names them freely; a missing one is undefined. */
export interface ReportSettings {
  readonly [key: string]: string | undefined;
  /** The job number, or a date for a report of no job. */
  readonly rp?: string;
  readonly rpname?: string;
  readonly rptitle?: string;
  /** All parameters as "key,value;key,value;". */
  readonly rpparams?: string;
  /** The same text: a report that is not built in looks for the names of its sections in it. */
  readonly sections?: string;
}

declare module '#session/bb' {
  interface BlackboardValues {
    ReportSettings: ReportSettings;
    /** The report is about the warehouse's `object`, not about a line of the job. */
    isWarehouseCall: boolean;
  }
}

export const checkSetting = (settings: ReportSettings, key: string): boolean =>
  /^(y|yes|true)$/i.test(settings[key.toLowerCase()] ?? '');

export const hasReportName = ({ rpname = '' }: ReportSettings, name: string): boolean =>
  rpname.toLowerCase() === name.toLowerCase();

export const isObjectConditionReport = (settings: ReportSettings): boolean =>
  isFineArtCompany() && hasReportName(settings, 'objectcondition');

/** The object that a condition report is about. */
export const reportedObjectNumber = ({ rpname, object }: ReportSettings): string | undefined =>
  rpname === 'ObjectCondition' ? object : undefined;
