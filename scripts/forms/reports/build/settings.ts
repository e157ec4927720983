import { isFineArtCompany } from '#records/jobs/fineArt';

/** The parameters of a report, by their names in lower case. The office can add others. */
export interface ReportSettings {
  readonly [key: string]: string | undefined;
  /** The number of the job, or a date if the report isn't about a job. */
  readonly rp?: string;
  readonly rpname?: string;
  readonly rptitle?: string;
  /** All parameters as "key,value;key,value;". */
  readonly rpparams?: string;
  /** The same text as `rpparams`. */
  readonly sections?: string;
}

declare module '#session/bb' {
  interface BlackboardValues {
    ReportSettings: ReportSettings;
    /** Whether the report is about an object of the warehouse, and not about a line of the job. */
    isWarehouseCall: boolean;
  }
}

export const checkSetting = (settings: ReportSettings, key: string): boolean =>
  /^(y|yes|true)$/i.test(settings[key.toLowerCase()] ?? '');

export const hasReportName = ({ rpname = '' }: ReportSettings, name: string): boolean =>
  rpname.toLowerCase() === name.toLowerCase();

export const isObjectConditionReport = (settings: ReportSettings): boolean =>
  isFineArtCompany() && hasReportName(settings, 'objectcondition');

/** Returns undefined for all reports but the one about the condition of a work of art. */
export const reportedObjectNumber = ({ rpname, object }: ReportSettings): string | undefined =>
  rpname === 'ObjectCondition' ? object : undefined;
