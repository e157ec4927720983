import { createRecordModule } from '../base/record';

/** The account items of a job. The app doesn't use them. They are available to others by name. */
export const remdetail = createRecordModule('Remdetail', { label: 'Account Item', key: 'rdid' });
