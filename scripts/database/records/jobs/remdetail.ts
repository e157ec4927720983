import { createRecordModule } from '../base/record';

/** The account items of a job. The app doesn't use this module yet. Keep it and its name. */
export const remdetail = createRecordModule('Remdetail', { label: 'Account Item', key: 'rdid' });
