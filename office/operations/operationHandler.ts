import type { ChangeReceiver } from '../changeReceiver';
import type { RowsByTable } from '../company/company';
import type { OfficeDatabase } from '../officeDatabase';
import type { RequestedOperation } from '../requestBody';
import type { StaffAccounts } from '../staffAccounts';

/** What an answer is made from. */
export interface OfficeState {
  database: OfficeDatabase;
  staff: StaffAccounts;
  receiver: ChangeReceiver;
  /** Documents that were made on request and wait to be fetched, by their id. */
  generatedReports: Map<string, OfficeFile>;
}

export interface OfficeFile {
  name: string;
  data: string;
  encoding: string;
}

/** One entry of a request's jobs list, and who asks. */
export interface UserOperation extends RequestedOperation {
  user: string;
  header: Record<string, string>;
}

/** Rows for the device, or a text that begins with "TRUE" or "FALSE". */
export type OperationHandler = (desk: OfficeState, question: UserOperation) => Partial<RowsByTable> | string;
