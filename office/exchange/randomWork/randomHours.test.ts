import { expect } from 'vitest';
import { fillInNextForm } from '#core/toolkit/editor/fillInNextForm.fixture';
import { addResources } from '#forms/timesheet/adding';
import { editTimes } from '#forms/timesheet/editing';
import { listedLines, loadTimesheet, timesheetState } from '#forms/timesheet/timesheetList';
import { code } from '#records/codes/code';
import { diary } from '#records/diary/diary';
import { remcost } from '#records/items/remcost';
import { current } from '#session/current';
import { device } from '../twoPhones/bothPhones';
import { expectPhonesMatchOffice, hasNoPendingChanges, pickRandom, testRandomWork } from './randomWork';

const VISIT = '3002';

/** Whose hours each enters: of two who enter the same man's, one is believed. */
const own: Record<string, readonly string[]> = { JS: ['501', '701'], KB: ['502', '702'] };
const isOwn = (inid: string) => own[current.sync.username]!.includes(inid);

const told = new Map<string, string>();

const textOf = ({ rcstart, rcfinish, rcbreaks, rcact }: Partial<Record<string, string>>) =>
  `${rcstart} to ${rcfinish}, break ${Number(rcbreaks)}, worked ${Number(rcact)}`;

const clock = (minutes: number) =>
  [Math.floor(minutes / 60), minutes % 60].map((figure) => String(figure).padStart(2, '0')).join(':');

let count = 0;

async function openSheet(): Promise<void> {
  timesheetState.isJob = true;
  await loadTimesheet();
}

testRandomWork('hours', {
  async begin() {
    told.clear();
    count = 0;
    // What nobody has touched moves on with the calendar.
    await device.editOfficeRows('Diary', { ddid: VISIT, ddcomment: 'Ring twice' });
    for (const { rcid = '' } of await device.officeRows('Remcost', { ddid: VISIT }))
      await device.editOfficeRows('Remcost', { rcid, rcconfirmed: '' });
  },
  crew: {
    async book(dice) {
      await openSheet();
      const inid = pickRandom(dice, [...own[current.sync.username]!, '503'])!;
      if ((await remcost.get({ ddid: VISIT, inid })).length) return undefined;
      const [resource] = await code.get({ type: 'Labour,Vehicle', code: inid });
      const [visit] = await diary.getByMid(VISIT);
      await addResources([resource!], visit);
      return `books ${resource!.cdesc}`;
    },
    async enter(dice) {
      await openSheet();
      const line = pickRandom(
        dice,
        listedLines().filter((row) => isOwn(row.remcost.inid)),
      );
      if (!line) return undefined;
      // Each time is a new one: who types what stood there before has said nothing.
      const [start, lasting, pause] = [(7 + dice(5)) * 60 + ++count, 1 + dice(12) / 2, dice(2) / 2];
      const [rcstart, rcfinish] = [start, start + lasting * 60].map(clock) as [string, string];
      fillInNextForm({ rcstart, rcfinish, rcbreaks: pause ? '0.30' : '0.00' });
      await editTimes(line);
      const text = textOf({ rcstart, rcfinish, rcbreaks: String(pause), rcact: String(lasting - pause) });
      told.set(line.remcost.inid, text);
      return `enters for ${line.remcost.rcno}: ${text}`;
    },
  },
  office: {
    async correct(dice) {
      const entered = (await device.officeRows('Remcost', { ddid: VISIT })).filter(({ inid }) => told.has(inid!));
      const line = pickRandom(dice, entered);
      if (!line || !(await hasNoPendingChanges())) return undefined;
      const { rcbreaks = '' } = line;
      const times = { rcstart: '06:00', rcfinish: '07:00', rcbreaks, rcact: String(1 - Number(rcbreaks)) };
      await device.editOfficeRows('Remcost', { rcid: line.rcid!, ...times });
      told.set(line.inid!, textOf(times));
      return `corrects ${line.rcno}: ${textOf(times)}`;
    },
  },
  async end() {
    const there = await device.officeRows('Remcost', { ddid: VISIT });
    expect(there.map(({ inid }) => inid).sort()).toEqual([...new Set(there.map(({ inid }) => inid))].sort());
    const entered = there.filter(({ inid }) => told.has(inid!)).map((row) => [row.inid, textOf(row)]);
    expect(entered.sort()).toEqual([...told].sort());
    await expectPhonesMatchOffice('Remcost', 'rcid', 'inid rcno ddid rcstart rcfinish rcbreaks rcact');
    await expectPhonesMatchOffice('Diary', 'ddid', 'ddtime ddfinish ddbreak ddhoursact ddlabact ddassigned');
  },
});
