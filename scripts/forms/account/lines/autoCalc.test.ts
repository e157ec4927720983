import { expect, test, vi } from 'vitest';
import { fillsIn } from '#core/toolkit/editor/fillsIn.fixture';
import { message } from '#core/view/layers/message';
import { custinvd } from '#records/account/custinvd';
import { code } from '#records/codes/code';
import { office, startDay } from '#records/items/remcost.fixture';
import { rating } from '#records/reviews/rating';
import { account } from '../accountList';
import { autoCalc } from './autoCalc';
import { editCharge } from './lineEditor';

test.each([1, 2])('the price that an answer gives is the whole price, also for two (answer %i)', async (way) => {
  await startDay();
  office({ ChargeCalc: 'PIANO;Q12' });
  await code.save({ ctype: 'Remprod', ccode: 'PIANO', cdesc: 'Piano', cdisplaycode: 'I' }, { bypass: true });
  await rating.save({ rpidnumber: '1234', racode: 'Q12', raanswer: 'Two $80' });
  const taxed = { cidrate: '120', cidratetax: '20', cidvalue: '120', cidtax: '20', cidtaxrate: '20', gstcode: 'VAT' };
  await custinvd.save({ rpidnumber: '1234', ciinv: 'A', rpdid: 'PIANO', cidqty: '1', ...taxed });
  Object.assign(account, { job: '1234', currentGroup: 'A' });
  vi.spyOn(message, 'confirm').mockResolvedValue(way);
  await autoCalc();
  const line = (await custinvd.get({ ciinv: 'A' })).at(-1)!;
  expect(Number(line.cidvalue)).toBe(80);
  fillsIn({ cidqty: '2' });
  await editCharge(line.tableID);
  expect(await custinvd.getByTid(line.tableID)).toMatchObject([{ cidvalue: '160.00', cidtax: '0.00' }]);
});
