import type { ChangeReceiver } from '../changeReceiver';
import type { RowsByTable } from '../company/company';
import type { OfficeDatabase } from '../officeDatabase';
import type { RequestedOperation } from '../requestBody';
import type { StaffAccounts } from '../staffAccounts';

export interface OfficeState {
  database: OfficeDatabase;
  staff: StaffAccounts;
  receiver: ChangeReceiver;
  /** By the ID with which the device downloads the report in a second request. */
  generatedReports: Map<string, OfficeFile>;
}

export interface OfficeFile {
  name: string;
  /** In base64. */
  data: string;
  /** The media type, such as "application/pdf". */
  encoding: string;
}

/** `user` is a staff code. */
export interface UserOperation extends RequestedOperation {
  user: string;
  header: Record<string, string>;
}

/**
 * Returns rows for the device by table, or a text: one that begins with "TRUE", or "FALSE" with the reason for a
 * refusal.
 */
export type OperationHandler = (office: OfficeState, operation: UserOperation) => Partial<RowsByTable> | string;
