/*
 * Holds the state and the actions of a survey that is answered step by step. The answers stay in
 * `surveyState` under the key of their question, whereas rooms are saved at once as items of one
 * fixed job and then read back into a list. Opening the page sets that job before its rooms are
 * loaded. A reset returns to the first step and drops the answers and the loaded rooms.
 */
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

export interface PickListOptions {
  kind: string;
  /** The column that becomes the answer. */
  result: 'ccode' | 'cdesc';
  short?: 'ccode';
  line?: 'ccode' | 'cdesc';
  multiple?: boolean;
}

/** The answers are neither stored nor sent yet. */
export const surveyState = createState({ step: 0, answers: {} as Record<string, string | undefined> });

const rooms = new DataSource<JobLine>({ group: { by: 'rpidnumber' } });
const loadRooms = () => rooms.load(remcost.getByRp(SURVEY_JOB));

/**
 * An undefined text means that nothing was chosen, so the earlier answer stays. An empty text does
 * count, and clears the answer.
 */
function setAnswer(question: string, text: string | undefined): void {
  if (text !== undefined) surveyState.answers = { ...surveyState.answers, [question]: text };
}

/**
 * Several picked entries become one text, such as "Piano, Safe". If the lookup returns nothing,
 * the result is undefined, which `setAnswer` ignores.
 */
async function chooseFromPickList({ multiple, ...codes }: PickListOptions): Promise<string | undefined> {
  // `codes` is spread last, so that a caller's own `line` replaces the default.
  const entries = { line: 'cdesc', ...codes } as const;
  return multiple
    ? (await globalLookup.pickMany(entries))?.values.join(', ')
    : (await globalLookup.pick(entries))?.value;
}

export const clientSurveyForm = {
  rooms,
  answer: setAnswer,

  async show({ visit }: PageEvent): Promise<void> {
    const [job] = await visit.throwIfEnded(removal.getByRp(SURVEY_JOB));
    // If the job isn't found, a blank one with the same number takes its place, so the page has a
    // job in either case.
    setRemoval(job ?? Object.assign(blankRemoval(), { rnumber: SURVEY_JOB }));
    await loadRooms();
  },
  reset(): void {
    Object.assign(surveyState, { step: 0, answers: {} });
    rooms.clear();
  },

  next: () => surveyState.step++,
  previous: () => surveyState.step--,

  // `question` is fixed before the lookup opens, so the answer reaches its own field even if the
  // step changes in the meantime.
  lookup: async (question: string, codes: PickListOptions) => setAnswer(question, await chooseFromPickList(codes)),
  lookupAction: async (question: string, choices: string) =>
    setAnswer(question, await showActionSheet(choices.split(','))),

  /** A room is an item such as "Kitchen Items", to which the customer can then add photos. */
  async addRoom(): Promise<void> {
    const room = await chooseFromPickList({ kind: 'Room', result: 'cdesc' });
    if (!room) return;
    const items = [{ ctype: 'Furniture', ccode: `${room} Items`, cdesc: `${room} Items` }];
    await remcost.add({ rp: SURVEY_JOB, room, dest: '', origin: '', estAct: 'E', invent: 'Y', items });
    await loadRooms();
  },

  searchSelect: (line: JobLine) => rooms.select(line),

  async addPhoto(): Promise<void> {
    // The photo is attached to the row of the selected room, so nothing happens without a
    // selection.
    const line = rooms.selected;
    if (line)
      await media.takePhoto({ rp: SURVEY_JOB, table: 'Remcost', item: line.tableID, desc: `${line.rcdesc} Photo` });
  },
};
