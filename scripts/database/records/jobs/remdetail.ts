import { createRecordModule } from '../base/record';

/** The account items of a job. This module is public API. The app itself doesn't use it. */
export const remdetail = createRecordModule('Remdetail', { label: 'Account Item', key: 'rdid' });
