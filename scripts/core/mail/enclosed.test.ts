/*
 * Checks that `enclosed` lists the files for a message and marks only the report as sent.
 */
import { expect, test } from 'vitest';
import { database } from '#database/database';
import { file } from '#records/files/file';
import { enclosed } from './enclosed';

test('a paper that goes along with a message says so ever after, whoever attached it', async () => {
  await database.open();
  await database.openUser('ADA');
  const pdf = { fiencoding: 'application/pdf', fidata: 'AAAA' };
  await database.save('File', [
    { ...pdf, fitable: 'Reports', fifilename: 'Offer', fidetails: 'Signed 4fX' },
    { fitable: 'Removal', fifilename: 'Front door', fidetails: 'Narrow', fiencoding: 'image/jpeg' },
  ]);
  // The second round reads the details again, now with the prefix, and proves that it isn't added
  // twice.
  for (const _ of ['once', 'again'])
    expect(await enclosed(await file.getDetails())).toEqual({
      attachids: [1, 2],
      attachments: 'Offer.pdf,Front door.jpg',
    });
  // The photo belongs to "Removal", so its details stay "Narrow".
  expect(await file.get()).toMatchObject([{ ...pdf, fidetails: 'Sent Signed 4fX' }, { fidetails: 'Narrow' }]);
});
