import { beforeEach, expect, test } from 'vitest';
import { database } from '#database/database';
import { findReplacedDocument, findSameDocument, markDocumentsAsSent } from './documentFingerprints';
import { file } from './file';

beforeEach(async () => {
  await database.open();
  await database.openUser('ADA');
  await database.deleteData(true);
});

test.each([
  ['offer', 'offer', 'filed'],
  ['offer', 'newOffer', 'replaced'],
  ['offer', 'newOffer client', 'replaced'],
  ['offer client', 'offer client', 'filed'],
  ['offer client', 'offer client crew', 'replaced'],
  ['offer client', 'offer crew', 'kept'],
  ['offer client', 'newOffer client crew', 'kept'],
  ['offer client', 'newOffer', 'kept'],
  ['offer signed', 'offer', 'filed'],
  ['offer signed', 'offer client', 'replaced'],
  ['offer signed', 'newOffer client', 'kept'],
  ['offer', 'offer signed', 'replaced'],
  ['', 'offer', 'kept'],
])('a PDF marked "%s" is, for the paper "%s", %s', async (fimark, mark, fate) => {
  const [id] = await database.save('File', { fitable: 'Reports', fimark });
  const fateOf = async () => {
    const rows = await file.getDetails();
    return findSameDocument(rows, mark) ? 'filed' : findReplacedDocument(rows, mark) ? 'replaced' : 'kept';
  };
  expect(await fateOf()).toBe(fate);
  await markDocumentsAsSent([id!]);
  expect(await fateOf()).toBe(fate === 'filed' ? fate : 'kept');
});
