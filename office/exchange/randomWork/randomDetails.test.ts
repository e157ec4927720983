/*
 * Plays random edits to one job and checks that none gets lost on the way to the office. Each
 * action changes a form, a record or the office's rows, and notes in the maps and lists below
 * which text must be there in the end. It returns a sentence about what it did, or undefined if it
 * did nothing. The end step first compares the office with these expectations, and then the phones
 * with the office. The expectations are shared by all actions, so they have to be emptied before a
 * new run begins.
 */
import { expect } from 'vitest';
import { saveNotes } from '#core/notes/saveNotes';
import { fillInNextForm } from '#core/toolkit/editor/fillInNextForm.fixture';
import { editDiaryEntry } from '#forms/diary/entry/editEntry';
import { editContact } from '#forms/jobs/contacts/editContact';
import { editJob } from '#forms/jobs/details/editJob';
import { diary } from '#records/diary/diary';
import { custcon } from '#records/jobs/custcon';
import { removal } from '#records/jobs/removal';
import { current } from '#session/current';
import { type Dice, pickRandom } from '../dice';
import { device } from '../twoPhones/bothPhones';
import { expectPhonesMatchOffice, hasNoPendingChanges, testRandomWork } from './randomWork';
import { ENTRY_KEY, SMALL_JOB } from './smallJob';

/*
 * Two colleagues edit the addresses of a job, and write notes. An address is stored twice: in the job and in a contact.
 * Both must always be the same.
 */

const addressTypes = ['Uplift', 'Delivery'] as const;

/**
 * Leads from a column of the contact to the one with the same content in the job: the postcode for
 * Uplift is ccpost there and rfpost here. The end step walks through these pairs, so a pair added
 * here is compared as well.
 */
const jobColumns = {
  Uplift: { ccadd1: 'rfadd1', ccadd2: 'rfadd2', ccpost: 'rfpost', ccmobile: 'rfmobile' },
  Delivery: { ccadd1: 'rtadd1', ccadd2: 'rtadd2', ccpost: 'rtpost', ccmobile: 'rtmobile' },
} as const;

/** Each user has columns of their own, because only one of two different texts could be stored. */
const columnsByUser: Record<string, readonly (keyof typeof jobColumns.Uplift)[]> = {
  JS: ['ccadd1', 'ccadd2'],
  KB: ['ccpost', 'ccmobile'],
};

/** By the type of the address and the contact's column, such as "Uplift ccadd1". */
const expectedTexts = new Map<string, string>();
const expectedNotes: string[] = [];
const expectedComments: string[] = [];
let count = 0;

/**
 * Notes the expectation before anything is saved, so the caller has to type exactly this text. The
 * key has the contact's column even if the job is edited, so a later edit replaces the expectation
 * from either form. If KB draws Delivery and ccpost as the fifth text, "Delivery ccpost" must be
 * "Text 5", and changeJob types it as rtpost.
 */
function drawEdit(dice: Dice) {
  const addressType = pickRandom(dice, addressTypes)!;
  const column = pickRandom(dice, columnsByUser[current.sync.username]!)!;
  const text = `Text ${++count}`;
  expectedTexts.set(`${addressType} ${column}`, text);
  return { addressType, column, text };
}

/**
 * Ignores whatever else the text contains. A line that was stored twice is also returned twice, so
 * the comparison finds duplicates as well as losses.
 */
const findAddedLines = (text = '') => text.split('\n').filter((line) => line.startsWith('Noted'));

testRandomWork('addresses, notes and comments', {
  begin() {
    expectedTexts.clear();
    expectedNotes.length = 0;
    expectedComments.length = 0;
    count = 0;
  },
  crew: {
    async changeContact(dice) {
      const { addressType, column, text } = drawEdit(dice);
      fillInNextForm({ [column]: text });
      await editContact((await custcon.get({ rp: SMALL_JOB, type: addressType }))[0]!);
      return `types "${text}" as ${column} of the contact for ${addressType}`;
    },
    async changeJob(dice) {
      const { addressType, column, text } = drawEdit(dice);
      const jobColumn = jobColumns[addressType][column];
      fillInNextForm({ [jobColumn]: text });
      await editJob(addressType);
      return `types "${text}" as ${jobColumn} of the job`;
    },
    async writeNote() {
      const [job] = await removal.getByRp(SMALL_JOB);
      const note = `Noted ${++count}`;
      expectedNotes.push(note);
      // The whole text is saved again with one more line. Since the lines of both users are
      // expected in the end, the text of one must not replace that of the other.
      await saveNotes(job!, { rsmspecial: `${job!.rsmspecial}\n${note}` });
      return `adds "${note}" to the notes`;
    },
    async writeComment() {
      const [entry] = await diary.getByMid(ENTRY_KEY);
      const comment = `Noted ${++count}`;
      expectedComments.push(comment);
      fillInNextForm({ ddcomment: `${entry!.ddcomment}\n${comment}` });
      await editDiaryEntry(entry!, {});
      return `adds "${comment}" to the comments of the diary entry`;
    },
  },
  office: {
    async correctStreet(dice) {
      // The office writes the street, which is also one of JS's columns. If a change were still
      // pending, nobody could tell which of the two texts would remain.
      if (!(await hasNoPendingChanges())) return undefined;
      const addressType = pickRandom(dice, addressTypes)!;
      const text = `Text ${++count}`;
      const [contact] = await device.officeRows('Custcon', { rpidnumber: SMALL_JOB, cctype: addressType });
      await device.editOfficeRows('Custcon', { ccid: contact!.ccid!, ccadd1: text });
      // The job needs the same text as the contact, because both are compared with a single
      // expectation.
      await device.editOfficeRows('Removal', { rnumber: SMALL_JOB, [jobColumns[addressType].ccadd1]: text });
      expectedTexts.set(`${addressType} ccadd1`, text);
      return `corrects the street for ${addressType} to "${text}"`;
    },
  },
  async end() {
    const [job] = await device.officeRows('Removal', { rnumber: SMALL_JOB });
    for (const addressType of addressTypes) {
      const [contact] = await device.officeRows('Custcon', { rpidnumber: SMALL_JOB, cctype: addressType });
      for (const [column, jobColumn] of Object.entries(jobColumns[addressType])) {
        // If nobody has changed the column, the contact's own text is expected, so the job is
        // still compared with the contact.
        const text = expectedTexts.get(`${addressType} ${column}`) ?? contact![column];
        expect([column, contact![column], jobColumn, job![jobColumn]]).toEqual([column, text, jobColumn, text]);
      }
    }
    const [entry] = await device.officeRows('Diary', { ddid: ENTRY_KEY });
    // Sorted, because the order of the lines may depend on which phone sent its note first.
    expect([findAddedLines(job!.rsmspecial).sort(), findAddedLines(entry!.ddcomment).sort()]).toEqual([
      expectedNotes.toSorted(),
      expectedComments.toSorted(),
    ]);
    await expectPhonesMatchOffice('Custcon', 'ccid', 'ccadd1 ccadd2 ccpost ccmobile');
    await expectPhonesMatchOffice('Diary', 'ddid', 'ddcomment');
  },
});
