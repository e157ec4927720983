import { expect, test, vi } from 'vitest';
import { fillsIn } from '#core/toolkit/editor/fillsIn.fixture';
import { choose } from '#core/view/layers/actionSheet';
import { message } from '#core/view/layers/message';
import { custinvd } from '#records/account/custinvd';
import { code } from '#records/codes/code';
import { office, startDay } from '#records/items/remcost.fixture';
import { rating } from '#records/reviews/rating';
import { account } from '../accountList';
import { autoCalc } from './autoCalc';
import { editCharge } from './lineEditor';

vi.mock('#core/view/layers/actionSheet');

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

test('answers of visits count as well; where they differ, the user says which', async () => {
  await startDay();
  office({ ChargeCalc: 'PIANO;Q12' });
  await code.save({ ctype: 'Remprod', ccode: 'PIANO', cdesc: 'Piano', cdisplaycode: 'I' }, { bypass: true });
  Object.assign(account, { job: '1234', currentGroup: 'A' });
  const answered = (ddid: string, raanswer: string) =>
    rating.save({ rpidnumber: '1234', racode: 'Q12', ddid, raanswer });
  const charged = async () => {
    await autoCalc();
    const lines = await custinvd.get({ rpidnumber: '1234' });
    await custinvd.del('1234', { column: 'rpidnumber' });
    return lines.map(({ cidvalue }) => Number(cidvalue));
  };
  await answered('', '');
  await answered('3001', '60');
  await answered('3002', '60');
  expect(await charged()).toEqual([60]);
  await answered('3003', '120');
  vi.mocked(choose).mockImplementation(async (choices) => choices[1]);
  expect(await charged()).toEqual([120]);
  vi.mocked(choose).mockResolvedValue(undefined);
  expect(await charged()).toEqual([]);
});
