import { createRecordModule } from '../base/record';

// Offered by name; the app itself has no caller.
/** The account items of a job. */
export const remdetail = createRecordModule('Remdetail', { label: 'Account Item', key: 'rdid' });
