import { expect } from 'vitest';
import { fillInNextForm } from '#core/toolkit/editor/fillInNextForm.fixture';
import { editTimes } from '#forms/timesheet/editing';
import { getResourceRows } from '#forms/timesheet/timesheetList';
import { current } from '#session/current';
import { pickRandom } from '../dice';
import { device } from '../twoPhones/bothPhones';
import { expectPhonesMatchOffice, hasNoPendingChanges, testRandomWork } from './randomWork';
import { bookResource, ENTRY_KEY, openTimesheet } from './smallJob';

/* Two colleagues book people and vehicles on the same diary entry, and enter their hours. */

/**
 * The two users enter the hours of different people and vehicles, because only one of two different entries for the
 * same person could be stored.
 */
const codesByUser: Record<string, readonly string[]> = { JS: ['501', '701'], KB: ['502', '702'] };
const isOfUser = (resourceCode: string) => codesByUser[current.sync.username]!.includes(resourceCode);

/** By the code of the person or vehicle. */
const expectedHours = new Map<string, string>();

const describeHours = ({ rcstart, rcfinish, rcbreaks, rcact }: Partial<Record<string, string>>) =>
  `${rcstart} to ${rcfinish}, break ${Number(rcbreaks)}, worked ${Number(rcact)}`;

const formatTime = (minutes: number) =>
  [Math.floor(minutes / 60), minutes % 60].map((part) => String(part).padStart(2, '0')).join(':');

let entryCount = 0;

testRandomWork('hours', {
  async begin() {
    expectedHours.clear();
    entryCount = 0;
    // The practice office moves rows that nobody has changed to another day when the date changes. So change these.
    await device.editOfficeRows('Diary', { ddid: ENTRY_KEY, ddcomment: 'Ring twice' });
    for (const { rcid = '' } of await device.officeRows('Remcost', { ddid: ENTRY_KEY }))
      await device.editOfficeRows('Remcost', { rcid, rcconfirmed: '' });
  },
  crew: {
    async book(dice) {
      // Both may book the person with the code 503.
      const name = await bookResource(pickRandom(dice, [...codesByUser[current.sync.username]!, '503'])!);
      return name && `books ${name}`;
    },
    async enterHours(dice) {
      await openTimesheet();
      const line = pickRandom(
        dice,
        getResourceRows().filter((row) => isOfUser(row.remcost.inid)),
      );
      if (!line) return undefined;
      // `entryCount` makes the start differ from the stored one. Otherwise the form would save no change.
      const startMinutes = (7 + dice(5)) * 60 + ++entryCount;
      const duration = 1 + dice(12) / 2;
      const breakHours = dice(2) / 2;
      const [rcstart, rcfinish] = [startMinutes, startMinutes + duration * 60].map(formatTime) as [string, string];
      fillInNextForm({ rcstart, rcfinish, rcbreaks: breakHours ? '0.30' : '0.00' });
      await editTimes(line);
      const rcact = String(duration - breakHours);
      const hours = describeHours({ rcstart, rcfinish, rcbreaks: String(breakHours), rcact });
      expectedHours.set(line.remcost.inid, hours);
      return `enters for ${line.remcost.rcno}: ${hours}`;
    },
  },
  office: {
    async correctHours(dice) {
      const officeLines = await device.officeRows('Remcost', { ddid: ENTRY_KEY });
      const linesWithHours = officeLines.filter(({ inid }) => expectedHours.has(inid!));
      const line = pickRandom(dice, linesWithHours);
      if (!line || !(await hasNoPendingChanges())) return undefined;
      const { rcbreaks = '' } = line;
      const times = { rcstart: '06:00', rcfinish: '07:00', rcbreaks, rcact: String(1 - Number(rcbreaks)) };
      await device.editOfficeRows('Remcost', { rcid: line.rcid!, ...times });
      expectedHours.set(line.inid!, describeHours(times));
      return `corrects ${line.rcno}: ${describeHours(times)}`;
    },
  },
  async end() {
    const officeLines = await device.officeRows('Remcost', { ddid: ENTRY_KEY });
    // Nobody has two lines.
    expect(officeLines.map(({ inid }) => inid).sort()).toEqual(
      [...new Set(officeLines.map(({ inid }) => inid))].sort(),
    );
    const linesWithHours = officeLines.filter(({ inid }) => expectedHours.has(inid!));
    const storedHours = linesWithHours.map((line) => [line.inid, describeHours(line)]);
    expect(storedHours.sort()).toEqual([...expectedHours].sort());
    await expectPhonesMatchOffice('Remcost', 'rcid', 'inid rcno ddid rcstart rcfinish rcbreaks rcact');
    await expectPhonesMatchOffice('Diary', 'ddid', 'ddtime ddfinish ddbreak ddhoursact ddlabact ddassigned');
  },
});
