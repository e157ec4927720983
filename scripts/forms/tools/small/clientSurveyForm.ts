import { media } from '#core/media/media';
import { globalLookup } from '#core/toolkit/lookup/globalLookup';
import { choose } from '#core/view/dialogs/actionSheet';
import { DataSource } from '#core/view/lists/dataSource';
import type { PageEvent } from '#core/view/pages/page';
import type { Remcost } from '#database/rows';
import { remcost } from '#records/items/remcost';
import { removal } from '#records/jobs/removal';
import { blankRemoval, createState, setRemoval } from '#session/current';

/** Every survey is entered on this one job. */
const JOB = '100096';

export interface CodeChoice {
  kind: string;
  result: 'ccode' | 'cdesc';
  short?: 'ccode';
  line?: 'ccode' | 'cdesc';
  multiple?: boolean;
}

/** The answers are not stored. */
export const state = createState({ step: 0, answers: {} as Record<string, string | undefined> });

const rooms = new DataSource<Remcost>({ group: { by: 'rpidnumber' } });
const load = () => rooms.load(remcost.getByRp(JOB));

function answer(name: string, text: string | undefined): void {
  if (text !== undefined) state.answers = { ...state.answers, [name]: text };
}

async function pickCodes({ multiple, ...codes }: CodeChoice): Promise<string | undefined> {
  const entries = { line: 'cdesc', ...codes } as const;
  return multiple
    ? (await globalLookup.pickMany(entries))?.values.join(', ')
    : (await globalLookup.pick(entries))?.value;
}

/** A survey that the customer fills in, one step at a time. */
export const clientSurveyForm = {
  rooms,
  answer,

  async show({ visit }: PageEvent): Promise<void> {
    const [job] = await visit.throwIfEnded(removal.getByRp(JOB));
    setRemoval(job ?? Object.assign(blankRemoval(), { rnumber: JOB }));
    await load();
  },
  reset(): void {
    Object.assign(state, { step: 0, answers: {} });
    rooms.clear();
  },

  next: () => state.step++,
  previous: () => state.step--,

  lookup: async (name: string, codes: CodeChoice) => answer(name, await pickCodes(codes)),
  lookupAction: async (name: string, choices: string) => answer(name, await choose(choices.split(','))),

  async addRoom(): Promise<void> {
    const room = await pickCodes({ kind: 'Room', result: 'cdesc' });
    if (!room) return;
    const items = [{ ctype: 'Furniture', ccode: `${room} Items`, cdesc: `${room} Items` }];
    await remcost.add({ rp: JOB, room, dest: '', origin: '', estAct: 'E', invent: 'Y', items });
    await load();
  },

  searchSelect: (line: Remcost) => rooms.select(line),

  async addPhoto(): Promise<void> {
    const line = rooms.selected;
    if (line) await media.takePhoto({ rp: JOB, table: 'Remcost', item: line.tableID, desc: `${line.rcdesc} Photo` });
  },
};
