import { expect, test } from 'vitest';
import { toggleAtVisit } from '#forms/checkOff/checking/visitTicks';
import { summary } from '#forms/checkOff/state/counts';
import { checkList, get, open } from '#forms/checkOff/state/lines';
import { reportOf } from '#forms/reports/build/build';
import { checkSummary } from '#forms/reports/sections/checks';
import { claimentity } from '#records/jobs/claimentity';
import { current } from '#session/current';
import { jobOf, startWork, withSetting } from './testDevice';

const ART = 'R10272';
const device = await startWork(ART);

test('checking off by diary entry covers no mark that a colleague has sent meanwhile', () =>
  withSetting('SingleCheckOffByDiary', 'Yes', async () => {
    current.removal = await jobOf(ART);
    current.diary = { ...current.diary, ddid: '3008', ddtype: 'PACKUP' };
    await open({ isDiary: true, isFineArt: true });
    const [ours, theirs] = checkList.rows;
    const mark = (clcustid: string, clcheckby: string) => ({
      ...{ rpidnumber: ART, clcustid, clcredid: '3008', clcompositeid: `${clcustid}3008` },
      ...{ cltype: 'PACKUP', clcheckedoff: 'Y', clcheckby },
    });
    await toggleAtVisit(ours!);
    await device.edit('Claimentity', mark(theirs!.riid, 'KB'));
    expect(await device.send({ rpidnumber: ART })).toBe(true);
    expect(await device.rows('Claimentity')).toMatchObject([mark(theirs!.riid, 'KB'), mark(ours!.riid, 'JS')]);
    await get();
    expect(summary.value).toMatchObject([{ checkYes: 2, checkTotal: 3 }]);
  }));

test('a report counts the lines of an entry of which only one mark has come', () =>
  withSetting('SingleCheckOffByDiary', 'Yes', async () => {
    current.removal = await jobOf(ART);
    current.diary = { ...current.diary, ddid: '3008', ddtype: 'PACKUP', rpidnumber: ART };
    await open({ isDiary: true, isFineArt: true });
    const [kept, ...others] = await claimentity.get({ credid: '3008' });
    await claimentity.mark([kept!], { clcheckedoff: 'Y' }).saved;
    for (const { tableID } of others) await claimentity.del(tableID);
    const report = await reportOf({ rp: ART }, { isDiary: true, changed() {}, async email() {} });
    expect(await checkSummary.load(report)).toMatchObject([{ checkType: 'PACKUP', checkYes: 1, checkTotal: 3 }]);
  }));
