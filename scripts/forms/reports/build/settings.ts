import { isFineArtCompany } from '#records/jobs/fineArt';

/**
 * The parameters with which a report is opened, by their names in lower case. The office can add parameters of its own.
 * A missing one is undefined.
 */
export interface ReportSettings {
  readonly [key: string]: string | undefined;
  /** The number of the job, or a date if the report isn't about a job. */
  readonly rp?: string;
  readonly rpname?: string;
  readonly rptitle?: string;
  /** All parameters as "key,value;key,value;". */
  readonly rpparams?: string;
  /** The same text as `rpparams`. A report that isn't built into the app shows the sections that are named in it. */
  readonly sections?: string;
}

declare module '#session/bb' {
  interface BlackboardValues {
    ReportSettings: ReportSettings;
    /** Whether the report is about an object of the warehouse, and not about a line of the job. */
    isWarehouseCall: boolean;
  }
}

/** Whether a parameter of the report is "yes", in one of the ways in which the office may write it. */
export const checkSetting = (settings: ReportSettings, key: string): boolean =>
  /^(y|yes|true)$/i.test(settings[key.toLowerCase()] ?? '');

export const hasReportName = ({ rpname = '' }: ReportSettings, name: string): boolean =>
  rpname.toLowerCase() === name.toLowerCase();

/** Whether this is the report about the condition of a work of art. */
export const isObjectConditionReport = (settings: ReportSettings): boolean =>
  isFineArtCompany() && hasReportName(settings, 'objectcondition');

/** Returns the number of the work of art that a condition report is about. For all other reports, returns undefined. */
export const reportedObjectNumber = ({ rpname, object }: ReportSettings): string | undefined =>
  rpname === 'ObjectCondition' ? object : undefined;
