/*
 * Checks that `sendTimesMessage` sends one text message for each diary entry and drops the
 * repeats. Both entries give the same words and the same phone number, so only their IDs tell them
 * apart. Just the SMS call is replaced: a repeat is recognised by the message that an earlier call
 * has stored.
 */
import { expect, test, vi } from 'vitest';
import { mail } from '#core/mail/mail';
import { database } from '#database/database';
import type { DiaryEntry, JobLine } from '#database/rows';
import { fillCodes } from '#session/codes.fixture';
import { blankRow, type ReferenceRow } from '#session/rows';
import type { ResourceRow } from './lines';
import { sendTimesMessage } from './messages';

test('the customer gets one message about the start of each diary entry, even if the texts are the same', async () => {
  await database.open();
  await database.openUser('KIM');
  const setting = { ctype: 'Setting', ccode: 'SendSMSOnDiaryEdit', cvalue: '0700', ccomments: 'Here at <StartTime>.' };
  fillCodes([blankRow<ReferenceRow>(setting)]);
  const sendSMS = vi.spyOn(mail, 'sendSMS').mockResolvedValue({ status: 'handedOver' });
  const saveStart = (ddid: string) => {
    const remcost = blankRow<JobLine>({ rcno: 'Jo', rpidnumber: 'R1', rcstart: '08:00', ddid });
    const diary = blankRow<DiaryEntry>({ ddid, ddkeyaction: 'Uplift' });
    return sendTimesMessage(
      [{ remcost, diary, removal: { rnumber: 'R1', rfmobile: '07700 900111' } } as ResourceRow],
      true,
    );
  };
  // The calls run one after another, because each has to find what the earlier ones stored. The
  // first and the third send something, the others nothing.
  for (const ddid of ['3001', '3001', '3007', '3001', '3007']) await saveStart(ddid);
  expect(sendSMS.mock.calls.map(([{ ddid }]) => ddid)).toEqual(['3001', '3007']);
});
