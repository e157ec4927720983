import { expect } from 'vitest';
import { saveNotes } from '#core/notes/saveNotes';
import { fillInNextForm } from '#core/toolkit/editor/fillInNextForm.fixture';
import { editEntry } from '#forms/diary/entry/editEntry';
import { editContact } from '#forms/jobs/contacts/editContact';
import { editJob } from '#forms/jobs/details/editJob';
import { diary } from '#records/diary/diary';
import { custcon } from '#records/jobs/custcon';
import { removal } from '#records/jobs/removal';
import { current } from '#session/current';
import type { Dice } from '../simulation';
import { device } from '../twoPhones/bothPhones';
import { expectPhonesMatchOffice, hasNoPendingChanges, pickRandom, SMALL_JOB, testRandomWork } from './randomWork';

const VISIT = '3002';
const places = ['Uplift', 'Delivery'] as const;

/** The job says of each address what its contact says. */
const columns = {
  Uplift: { ccadd1: 'rfadd1', ccadd2: 'rfadd2', ccpost: 'rfpost', ccmobile: 'rfmobile' },
  Delivery: { ccadd1: 'rtadd1', ccadd2: 'rtadd2', ccpost: 'rtpost', ccmobile: 'rtmobile' },
} as const;

/** What each enters: of two who change the same cell, one is believed. */
const own: Record<string, readonly (keyof typeof columns.Uplift)[]> = {
  JS: ['ccadd1', 'ccadd2'],
  KB: ['ccpost', 'ccmobile'],
};

const told = new Map<string, string>();
const notes: string[] = [];
const comments: string[] = [];
let count = 0;

function entered(dice: Dice) {
  const [place, column] = [pickRandom(dice, places)!, pickRandom(dice, own[current.sync.username]!)!];
  const text = `Text ${++count}`;
  told.set(`${place} ${column}`, text);
  return { place, column, text };
}

const addedTo = (text = '') => text.split('\n').filter((line) => line.startsWith('Noted'));

testRandomWork('addresses, notes and comments', {
  begin() {
    told.clear();
    notes.length = 0;
    comments.length = 0;
    count = 0;
  },
  crew: {
    async contact(dice) {
      const { place, column, text } = entered(dice);
      fillInNextForm({ [column]: text });
      await editContact((await custcon.get({ rp: SMALL_JOB, type: place }))[0]!);
      return `types "${text}" as ${column} of the contact at ${place}`;
    },
    async job(dice) {
      const { place, column, text } = entered(dice);
      fillInNextForm({ [columns[place][column]]: text });
      await editJob(place);
      return `types "${text}" as ${columns[place][column]} of the job`;
    },
    async note() {
      const [job] = await removal.getByRp(SMALL_JOB);
      notes.push(`Noted ${++count}`);
      await saveNotes(job!, { rsmspecial: `${job!.rsmspecial}\n${notes.at(-1)}` });
      return `adds "${notes.at(-1)}" to the notes`;
    },
    async comment() {
      const [visit] = await diary.getByMid(VISIT);
      comments.push(`Noted ${++count}`);
      fillInNextForm({ ddcomment: `${visit!.ddcomment}\n${comments.at(-1)}` });
      await editEntry(visit!, {});
      return `adds "${comments.at(-1)}" to the comments of the visit`;
    },
  },
  office: {
    async correct(dice) {
      if (!(await hasNoPendingChanges())) return undefined;
      const [place, text] = [pickRandom(dice, places)!, `Text ${++count}`];
      const [contact] = await device.officeRows('Custcon', { rpidnumber: SMALL_JOB, cctype: place });
      await device.editOfficeRows('Custcon', { ccid: contact!.ccid!, ccadd1: text });
      await device.editOfficeRows('Removal', { rnumber: SMALL_JOB, [columns[place].ccadd1]: text });
      told.set(`${place} ccadd1`, text);
      return `corrects the street at ${place} to "${text}"`;
    },
  },
  async end() {
    const [job] = await device.officeRows('Removal', { rnumber: SMALL_JOB });
    for (const place of places) {
      const [contact] = await device.officeRows('Custcon', { rpidnumber: SMALL_JOB, cctype: place });
      for (const [column, name] of Object.entries(columns[place])) {
        const text = told.get(`${place} ${column}`) ?? contact![column];
        expect([column, contact![column], name, job![name]]).toEqual([column, text, name, text]);
      }
    }
    const [visit] = await device.officeRows('Diary', { ddid: VISIT });
    expect([addedTo(job!.rsmspecial).sort(), addedTo(visit!.ddcomment).sort()]).toEqual([
      notes.toSorted(),
      comments.toSorted(),
    ]);
    await expectPhonesMatchOffice('Custcon', 'ccid', 'ccadd1 ccadd2 ccpost ccmobile');
    await expectPhonesMatchOffice('Diary', 'ddid', 'ddcomment');
  },
});
