import { media } from '#core/media/media';
import { globalLookup } from '#core/toolkit/lookup/globalLookup';
import { showActionSheet } from '#core/view/dialogs/actionSheet';
import { DataSource } from '#core/view/lists/dataSource';
import type { PageEvent } from '#core/view/pages/page';
import type { JobLine } from '#database/rows';
import { remcost } from '#records/items/remcost';
import { removal } from '#records/jobs/removal';
import { blankRemoval, createState, setRemoval } from '#session/current';

/** The number of the job in which every survey is entered. */
const SURVEY_JOB = '100096';

/** The pick list from which the customer chooses an answer, and how it is shown. */
export interface PickListOptions {
  /** The kind of entries, such as "Country". */
  kind: string;
  /** The column that becomes the answer: the code or the description. */
  result: 'ccode' | 'cdesc';
  short?: 'ccode';
  line?: 'ccode' | 'cdesc';
  multiple?: boolean;
}

/** The current step, and the answers of the customer. They are not stored. */
export const surveyState = createState({ step: 0, answers: {} as Record<string, string | undefined> });

const rooms = new DataSource<JobLine>({ group: { by: 'rpidnumber' } });
const loadRooms = () => rooms.load(remcost.getByRp(SURVEY_JOB));

function setAnswer(question: string, text: string | undefined): void {
  if (text !== undefined) surveyState.answers = { ...surveyState.answers, [question]: text };
}

/**
 * Lets the customer choose one or several entries of a pick list. Returns them as text, or undefined if they cancel.
 */
async function chooseFromPickList({ multiple, ...codes }: PickListOptions): Promise<string | undefined> {
  const entries = { line: 'cdesc', ...codes } as const;
  return multiple
    ? (await globalLookup.pickMany(entries))?.values.join(', ')
    : (await globalLookup.pick(entries))?.value;
}

/** The page on which customers describe their move themselves: their addresses, the date, the rooms and so on. */
export const clientSurveyForm = {
  rooms,
  answer: setAnswer,

  async show({ visit }: PageEvent): Promise<void> {
    const [job] = await visit.throwIfEnded(removal.getByRp(SURVEY_JOB));
    setRemoval(job ?? Object.assign(blankRemoval(), { rnumber: SURVEY_JOB }));
    await loadRooms();
  },
  reset(): void {
    Object.assign(surveyState, { step: 0, answers: {} });
    rooms.clear();
  },

  next: () => surveyState.step++,
  previous: () => surveyState.step--,

  /** Lets the customer choose the answer to a question from a pick list of the office. */
  lookup: async (question: string, codes: PickListOptions) => setAnswer(question, await chooseFromPickList(codes)),
  /** Lets the customer choose the answer to a question from a few fixed texts, such as "Lift,Stairs". */
  lookupAction: async (question: string, choices: string) =>
    setAnswer(question, await showActionSheet(choices.split(','))),

  /** Adds a room to the inventory, with one item such as "Kitchen Items". The customer can then take photos of it. */
  async addRoom(): Promise<void> {
    const room = await chooseFromPickList({ kind: 'Room', result: 'cdesc' });
    if (!room) return;
    const items = [{ ctype: 'Furniture', ccode: `${room} Items`, cdesc: `${room} Items` }];
    await remcost.add({ rp: SURVEY_JOB, room, dest: '', origin: '', estAct: 'E', invent: 'Y', items });
    await loadRooms();
  },

  /** Selects a room. New photos are added to it. */
  searchSelect: (line: JobLine) => rooms.select(line),

  async addPhoto(): Promise<void> {
    const line = rooms.selected;
    if (line)
      await media.takePhoto({ rp: SURVEY_JOB, table: 'Remcost', item: line.tableID, desc: `${line.rcdesc} Photo` });
  },
};
