import { expect, test, vi } from 'vitest';
import { navigate } from '#core/navigation/navigate';
import { PageVisit } from '#core/view/pages/visit';
import { database } from '#database/database';
import { diary } from '#records/diary/diary';
import { fillCodes } from '#session/codes.fixture';
import { setDiary } from '#session/current';
import { diaryDetailsForm } from './diaryDetailsForm';

test.each([
  ['', true, 'Y'],
  ['R1', true, 'S'],
  ['R1', false, 'Y'],
])(
  'after the details of a started entry of job "%s" were read (open tasks: %s), its status is "%s"',
  async (rpidnumber, hasOpenTasks, expectedStatus) => {
    await database.open();
    await database.openUser('KIM');
    fillCodes([]);
    vi.spyOn(navigate, 'hasOpenTasks').mockResolvedValue(hasOpenTasks);
    const [id = 0] = await diary.save({ ddid: '7', dddesc: 'Crating', rpidnumber });
    await diary.complete(id, 'S');
    setDiary(await diary.getByTid(id));
    await diaryDetailsForm.show({ params: {}, visit: new PageVisit(), isReturn: false });
    await diaryDetailsForm.beforeHide();
    expect(await diary.getByTid(id)).toMatchObject([{ ddcompleted: expectedStatus }]);
  },
);
