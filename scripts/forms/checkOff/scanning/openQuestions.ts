import { currentVisit } from '#core/view/pages/visit';
import { storage } from '#device/storage';
import { current } from '#session/current';
import { checkEntry, screen, uses } from '../state/screen';

interface OpenQuestion {
  /** The code that it is about. */
  code: string;
  /** The check in which that was scanned. */
  check: string;
}

const keyOf = (): string => `openScans/${current.removal.rnumber}`;

/** What the user has been asked about his scans and has not answered, also when the app has ended meanwhile. */
export const openQuestions = (): readonly OpenQuestion[] => JSON.parse(storage.get(keyOf()) ?? '[]');

const others = (code: string) => openQuestions().filter((question) => question.code !== code);

export function forget(code: string): void {
  const left = others(code);
  if (left.length) storage.set(keyOf(), JSON.stringify(left));
  else storage.remove(keyOf());
}

export const checkNow = (): string => (uses.visits() ? checkEntry() : (screen.names[screen.num - 1] ?? ''));

/** Each code has a question of its own, but a label that is scanned again has no second one. */
const asked = new Set<string>();

export const isAsked = (code: string): boolean => asked.has(code);

/** For an answer that could not be carried out: the page asks again when it is opened next. */
export const NOT_DONE = Symbol('not done');

/** Asks about a code, which is kept on the device until the answer is carried out. */
export async function askAbout(code: string, ask: () => Promise<unknown>): Promise<void> {
  if (isAsked(code)) return;
  const { tableID } = current.removal;
  asked.add(code);
  storage.set(keyOf(), JSON.stringify([...others(code), { code, check: checkNow() }]));
  const answer = await currentVisit()
    .keep(ask())
    .finally(() => asked.delete(code));
  // The end of a session closes its questions, too: nobody has answered them.
  if (answer !== NOT_DONE && current.removal.tableID === tableID) forget(code);
}
