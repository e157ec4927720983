import { message } from '#core/view/layers/message';
import { currentVisit } from '#core/view/pages/visit';
import { storage } from '#device/storage';
import { markColumns } from '#records/items/checks/checkColumns';
import { isCounted } from '#records/items/checks/checkCounts';
import { current } from '#session/current';
import { dates } from '#session/formats/dates';
import { translate } from '#session/language/translation';
import { letterOf, stock } from '../state/marks';
import { currentEntry, screen, uses } from '../state/screen';
import { add } from './checks';

/* What comes off the truck is no news of the loading: a check that is done with makes way for the next one. */

/** Marks tell on which day a check was at work, but not at which visit: the phone remembers where it last was. */
const visitKey = (): string => `checkedAt/${current.removal.rnumber}`;
const whereNow = () => ({ entry: currentEntry(), check: screen.names[screen.num - 1] });

export const noteVisit = (): void => storage.set(visitKey(), JSON.stringify(whereNow()));

function isOfOtherVisit(): boolean {
  const { dateISO } = markColumns(screen.num);
  const lastDay = stock.lines.reduce((last, { [dateISO]: day = '' }) => (day > last ? day : last), '');
  const [now, last] = [whereNow(), JSON.parse(storage.get(visitKey()) ?? '{}') as Partial<ReturnType<typeof whereNow>>];
  const wasElsewhere = last.check === now.check && !!last.entry && !!now.entry && last.entry !== now.entry;
  return !!lastDay && (wasElsewhere || lastDay < dates.toIso());
}

/** Why the next check should begin before anything else is checked off; nothing where the one at work goes on. */
export function whyNextCheck(): string {
  const name = screen.names[screen.num - 1];
  if (uses.visits() || !name || screen.num < screen.names.length) return '';
  const isFinished = stock.lines.filter(isCounted).every((line) => letterOf.value(line) !== 'N');
  if (isFinished) return translate('"%1" is finished.', translate(name));
  return isOfOtherVisit() ? translate('"%1" is of another visit.', translate(name)) : '';
}

export const isDoneWith = (): boolean => !['', screen.goesOn].includes(whyNextCheck());

async function ask(): Promise<void> {
  const [why, params] = [whyNextCheck(), translate(screen.names[screen.num - 1] ?? '')];
  const buttons = ['Next Check', 'Go on with "%1"'];
  const answer = await currentVisit().keep(message.confirm(why, { buttons, params }));
  if (answer === 1) await add();
  if (answer === 2) screen.goesOn = why;
}

let question: Promise<void> | undefined;

/** Offers the next check, once for a burst of scans. Answers whether there is now one to check off in. */
export async function offerNext(): Promise<boolean> {
  question ??= ask().finally(() => {
    question = undefined;
  });
  await question;
  return !isDoneWith();
}
