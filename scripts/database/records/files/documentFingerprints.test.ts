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
  ['offer', 'offer', 'the same'],
  ['offer', 'newOffer', 'replaced'],
  ['offer', 'newOffer client', 'replaced'],
  ['offer client', 'offer client', 'the same'],
  ['offer client', 'offer client crew', 'replaced'],
  ['offer client', 'offer crew', 'kept'],
  ['offer client', 'newOffer client crew', 'kept'],
  ['offer client', 'newOffer', 'kept'],
  ['offer signed', 'offer', 'the same'],
  ['offer signed', 'offer client', 'replaced'],
  ['offer signed', 'newOffer client', 'kept'],
  ['offer', 'offer signed', 'replaced'],
  ['', 'offer', 'kept'],
])('a PDF with the fingerprint "%s" is, for a document with "%s", %s', async (fimark, fingerprint, expected) => {
  const [id] = await database.save('File', { fitable: 'Reports', fimark });
  const findRelation = async () => {
    const rows = await file.getDetails();
    return findSameDocument(rows, fingerprint)
      ? 'the same'
      : findReplacedDocument(rows, fingerprint)
        ? 'replaced'
        : 'kept';
  };
  expect(await findRelation()).toBe(expected);
  await markDocumentsAsSent([id!]);
  expect(await findRelation()).toBe(expected === 'the same' ? expected : 'kept');
});
