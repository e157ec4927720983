import { expect, test } from 'vitest';
import { fillInNextForm } from '#core/toolkit/editor/fillInNextForm.fixture';
import { database } from '#database/database';
import { file } from '#records/files/file';
import { fillCodes } from '#session/codes.fixture';
import { editPhoto } from './editPhoto';

test('only the changed values of a photo are saved and sent, so that those of a colleague stay', async () => {
  await database.open();
  await database.openUser('KIM');
  fillCodes([]);
  const [{ tableID }] = await file.save({ fidesc: 'Stairs', fidetails: 'Narrow' }, { bypass: true });
  const [photo] = await file.readSummaries();
  fillInNextForm();
  await editPhoto(photo!);
  expect(await database.q({ table: 'Sync' })).toEqual([]);
  fillInNextForm({ fidate: '2026-05-04' }, () => file.save({ tableID, fidesc: 'Back stairs' }));
  await editPhoto(photo!);
  expect(await file.getDetails()).toMatchObject([
    { fidesc: 'Back stairs', fidetails: 'Narrow', fidate: '04/05/26', fidateiso: '2026-05-04' },
  ]);
});
