import type { ChangeReceiver } from '../changeReceiver';
import type { RowsByTable } from '../company/company';
import type { OfficeDatabase } from '../officeDatabase';
import type { RequestedOperation } from '../requestBody';
import type { StaffAccounts } from '../staffAccounts';

/** The parts of the office that are needed to carry out an operation. */
export interface OfficeState {
  database: OfficeDatabase;
  staff: StaffAccounts;
  receiver: ChangeReceiver;
  /** The reports that were created for a device, by their ID. The device downloads them in a second request. */
  generatedReports: Map<string, OfficeFile>;
}

export interface OfficeFile {
  name: string;
  /** The contents in base64. */
  data: string;
  /** The media type, such as "application/pdf". */
  encoding: string;
}

/** An operation, with the header of its request and the staff code of the user who requests it. */
export interface UserOperation extends RequestedOperation {
  user: string;
  header: Record<string, string>;
}

/**
 * Carries out an operation. Returns rows for the device by table, or a text: one that begins with "TRUE", or "FALSE"
 * with the reason for a refusal.
 */
export type OperationHandler = (office: OfficeState, operation: UserOperation) => Partial<RowsByTable> | string;
