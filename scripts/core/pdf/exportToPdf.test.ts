import { expect, test, vi } from 'vitest';
import { database } from '#database/database';
import { screen } from '#device/screen';
import { file } from '#records/files/file';
import { blankUser, current } from '#session/current';
import type { PrintContent } from './engine/layout/printCopy';
import { exportToPdf } from './exportToPdf';
import { prepareReport } from './prepareReport';

vi.mock('./prepareReport', () => ({ prepareReport: vi.fn() }));

test('a document that is ready after its author has gone is his, and not the next one’s', async () => {
  await database.open();
  await database.openUser('JO');
  await database.openUser('KIM');
  current.user = { ...blankUser(), payid: '7' };
  vi.spyOn(screen, 'isLandscape').mockReturnValue(false);
  let finish = (_: string) => {};
  vi.mocked(prepareReport).mockResolvedValue(
    () =>
      new Promise((resolve) => {
        finish = resolve;
      }),
  );
  const exported = exportToPdf({ content: {} as PrintContent, desc: 'Check', rp: 'R1' });
  await vi.waitFor(() => expect(prepareReport).toHaveBeenCalled());
  await database.openUser('JO');
  current.user = blankUser();
  finish('JVBERi0=');
  expect(await exported).toHaveLength(1);
  expect(await file.getByRp('R1')).toEqual([]);
  await database.openUser('KIM');
  expect(await file.getByRp('R1')).toMatchObject([{ fidesc: 'Check', payid: '7' }]);
});
