import { expect, it, vi } from 'vitest';
import { blankRow, type ReferenceRow } from '#session/rows';
import { createSyncResult } from '../run/syncResult';
import { createSyncCode } from './syncCode';

const createPage = (rowCount: number) =>
  createSyncResult({
    outcome: 'done',
    updates: { Code: Array.from({ length: rowCount }, (_, row) => blankRow<ReferenceRow>({ tableID: row })) },
  });

it('downloads all pages of locations, but only one page of vehicles', async () => {
  const sendRequest = vi.fn(async ({ pageIndex }: { pageIndex: number }) => createPage(pageIndex === 0 ? 510 : 3));
  const syncCode = createSyncCode(sendRequest);
  expect(await syncCode('Location', 'A1', false)).toHaveProperty('updates.Code.length', 513);
  expect(sendRequest).toHaveBeenLastCalledWith(
    expect.objectContaining({ pageIndex: 1, codecode: 'A1', codefilter: true }),
  );
  expect(await syncCode('Vehicle')).toHaveProperty('updates.Code.length', 510);
});

it('returns the result unchanged if the server refuses the request', async () => {
  const refusal = createSyncResult({ outcome: 'refused', reason: 'No such user' });
  expect(await createSyncCode(async () => refusal)('Location')).toBe(refusal);
});
