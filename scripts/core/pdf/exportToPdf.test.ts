import { expect, test, vi } from 'vitest';
import { database } from '#database/database';
import { screen } from '#device/screen';
import { file } from '#records/files/file';
import { blankUser, current } from '#session/current';
import type { PrintContent } from './engine/layout/printCopy';
import { exportToPdf } from './exportToPdf';
import { prepareReport } from './prepareReport';

vi.mock('./prepareReport', () => ({ prepareReport: vi.fn() }));

test('a PDF belongs to the user who has started it, even if another one has signed in before it is ready', async () => {
  await database.open();
  await database.openUser('JO');
  await database.openUser('KIM');
  current.user = { ...blankUser(), payid: '7' };
  vi.spyOn(screen, 'isLandscape').mockReturnValue(false);
  let finishPdf = (_: string) => {};
  vi.mocked(prepareReport).mockResolvedValue(
    () =>
      new Promise((resolve) => {
        finishPdf = resolve;
      }),
  );
  const pdfExport = exportToPdf({ content: {} as PrintContent, desc: 'Check', rp: 'R1' });
  await vi.waitFor(() => expect(prepareReport).toHaveBeenCalled());
  await database.openUser('JO');
  current.user = blankUser();
  finishPdf('JVBERi0=');
  expect(await pdfExport).toHaveLength(1);
  expect(await file.getByRp('R1')).toEqual([]);
  await database.openUser('KIM');
  expect(await file.getByRp('R1')).toMatchObject([{ fidesc: 'Check', payid: '7' }]);
});
