import { expect, it, vi } from 'vitest';
import { blankRow, type CodeRow } from '#session/rows';
import { createSyncResult } from '../run/syncResult';
import { createSyncCode } from './syncCode';

const page = (rows: number) =>
  createSyncResult({
    outcome: 'done',
    updates: { Code: Array.from({ length: rows }, (_, row) => blankRow<CodeRow>({ tableID: row })) },
  });

it('asks for the next page of locations while pages are full, and for no other kind', async () => {
  const send = vi.fn(async ({ pageIndex }: { pageIndex: number }) => page(pageIndex === 0 ? 510 : 3));
  const syncCode = createSyncCode(send);
  expect(await syncCode('Location', 'A1', false)).toHaveProperty('updates.Code.length', 513);
  expect(send).toHaveBeenLastCalledWith(expect.objectContaining({ pageIndex: 1, codecode: 'A1', codefilter: true }));
  expect(await syncCode('Vehicle')).toHaveProperty('updates.Code.length', 510);
});

it('hands on what the office says in place of codes', async () => {
  const refusal = createSyncResult({ outcome: 'refused', reason: 'No such user' });
  expect(await createSyncCode(async () => refusal)('Location')).toBe(refusal);
});
