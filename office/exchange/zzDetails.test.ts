import { expect } from 'vitest';
import { saveNotes } from '#core/notes/saveNotes';
import { fillsIn } from '#core/toolkit/editor/fillsIn.fixture';
import { editContact } from '#forms/jobs/contacts/editContact';
import { editJob } from '#forms/jobs/details/editJob';
import { editEntry } from '#forms/diary/entry/editEntry';
import { diary } from '#records/diary/diary';
import { custcon } from '#records/jobs/custcon';
import { removal } from '#records/jobs/removal';
import { current } from '#session/current';
import { device } from './bothPhones';
import type { Dice } from './phone';
import { expectAgreed, JOB, nothingWaits, pick, playWork } from './workByChance';

const places = ['Uplift', 'Delivery'] as const;
const ofJob: Record<string, Record<string, string>> = {
  Uplift: { ccadd1: 'rfadd1', ccadd2: 'rfadd2', ccpost: 'rfpost', ccmobile: 'rfmobile', ccemail: 'remail' },
  Delivery: { ccadd1: 'rtadd1', ccadd2: 'rtadd2', ccpost: 'rtpost', ccmobile: 'rtmobile', ccemail: 'rtemail' },
};
const own: Record<string, readonly string[]> = { JS: ['ccadd1', 'ccadd2', 'ccemail'], KB: ['ccpost', 'ccmobile', 'ccemail'] };
const told = new Map<string, string>();
const notes: string[] = [];
const comments: string[] = [];
let count = 0;

const typed = (dice: Dice) => {
  const [place, column] = [pick(dice, places)!, pick(dice, own[current.sync.username]!)!];
  const text = column === 'ccemail' ? `a${++count}@example.com` : `Word ${++count}`;
  return { place, column, text };
};
function tell(place: string, column: string, text: string) {
  if (column !== 'ccemail') told.set(`${place} ${column}`, text);
}

playWork('details', {
  async begin() {
    told.clear();
    notes.length = 0;
    comments.length = 0;
    count = 0;
    const [job] = await device.rows('Removal', { rnumber: JOB });
    await device.edit('Removal', { rnumber: JOB, rtemail: job!.remail! });
    await device.edit('Diary', { ddid: '3002', ddcomment: 'Ring twice', dddebrief: '' });
  },
  crew: {
    async contact(dice) {
      const { place, column, text } = typed(dice);
      const [contact] = (await custcon.get({ rp: JOB })).filter(({ cctype }) => cctype === place);
      fillsIn({ [column]: text });
      await editContact(contact!);
      tell(place, column, text);
      return `edits ${column} of the contact at ${place}: ${text}`;
    },
    async job(dice) {
      const { place, column, text } = typed(dice);
      fillsIn({ [ofJob[place]![column]!]: text });
      await editJob(place);
      tell(place, column, text);
      return `edits ${column} of the job at ${place}: ${text}`;
    },
    async note() {
      const [job] = await removal.getByRp(JOB);
      const word = `note${++count}`;
      await saveNotes(job!, { rsmspecial: `${job!.rsmspecial}\n${word}` });
      notes.push(word);
      return `notes ${word}`;
    },
    async entry(dice) {
      const [entry] = await diary.getByMid('3002');
      const mine = current.sync.username === 'JS' ? 'ddfrom' : 'ddto';
      const text = `Place ${++count}`;
      fillsIn({ [mine]: text });
      void dice;
      await editEntry(entry!, {});
      told.set(mine, text);
      return `types ${text} in ${mine}`;
    },
    async comment() {
      const [entry] = await diary.getByMid('3002');
      const word = `word${++count}`;
      await diary.save({ tableID: entry!.tableID, ddcomment: `${entry!.ddcomment}\n${word}` });
      comments.push(word);
      return `comments ${word}`;
    },
    async status(dice) {
      const [entry] = await diary.getByMid('3002');
      const status = pick(dice, ['S', 'Y'] as const)!;
      await diary.complete(entry!.tableID, status);
      return `sets status ${status}`;
    },
  },
  office: {
    async correct(dice) {
      if (!(await nothingWaits())) return undefined;
      const place = pick(dice, places)!;
      const [contact] = await device.rows('Custcon', { rpidnumber: JOB, cctype: place });
      const text = `Office ${++count}`;
      await device.edit('Custcon', { ccid: contact!.ccid!, ccadd1: text });
      await device.edit('Removal', { rnumber: JOB, [ofJob[place]!.ccadd1!]: text });
      tell(place, 'ccadd1', text);
      return `corrects ccadd1 at ${place}: ${text}`;
    },
  },
  async end() {
    const [job] = await device.rows('Removal', { rnumber: JOB });
    const [entry] = await device.rows('Diary', { ddid: '3002' });
    const contacts = await device.rows('Custcon', { rpidnumber: JOB });
    for (const place of places) {
      const contact = contacts.find(({ cctype }) => cctype === place)!;
      for (const [column, name] of Object.entries(ofJob[place]!)) {
        expect([place, column, contact[column]]).toEqual([place, column, job![name]]);
        const text = told.get(`${place} ${column}`);
        if (text) expect([place, column, contact[column]]).toEqual([place, column, text]);
      }
    }
    for (const column of ['ddfrom', 'ddto']) if (told.has(column)) expect(entry![column]).toBe(told.get(column));
    expect(job!.rsmspecial!.split('\n').filter((line) => line.startsWith('note')).sort()).toEqual([...notes].sort());
    expect(entry!.ddcomment!.split('\n').filter((line) => line.startsWith('word')).sort()).toEqual([...comments].sort());
    await expectAgreed('Custcon', 'ccid', 'ccadd1 ccadd2 ccpost ccmobile ccemail ccname ccfullname');
    await expectAgreed('Diary', 'ddid', 'ddfrom ddto ddcomment ddcompleted ddcompletedby');
  },
});
