import { message } from '#core/view/layers/message';
import { currentVisit } from '#core/view/pages/visit';
import { markColumns } from '#records/items/checks/checkColumns';
import { isCounted } from '#records/items/checks/checkCounts';
import { dates } from '#session/formats/dates';
import { translate } from '#session/language/translation';
import { shared } from '#values/turns';
import type { Line } from '../state/line';
import { checkAt, narrow } from '../state/lines';
import { letterOf, stock } from '../state/marks';
import { screen, uses } from '../state/screen';
import { add } from './checks';

/* What comes off the truck is no news of the loading: a check that is done with makes way for the next one. */

/** Marks tell on which day a check was at work, but not at which visit. */
function isOfEarlierDay(): boolean {
  const { dateISO } = markColumns(screen.num);
  const lastDay = stock.lines.reduce((last, { [dateISO]: day = '' }) => (day > last ? day : last), '');
  return !!lastDay && lastDay < dates.workDay();
}

/** Why a check should begin before anything else is checked off; nothing where the one at work goes on. */
export function whyNextCheck(): string {
  if (uses.visits() || screen.num < screen.names.length) return '';
  const name = translate(screen.names[screen.num - 1] ?? '');
  if (!name) return 'You need to Add a Check Type before checking off items';
  const isFinished = stock.lines.filter(isCounted).every((line) => letterOf.value(line) !== 'N');
  if (isFinished) return translate('"%1" is finished.', name);
  return isOfEarlierDay() ? translate('"%1" is of another visit.', name) : '';
}

export const isDoneWith = (): boolean => !['', screen.goesOn].includes(whyNextCheck());

/** Goes on in the check after the one at work, which a colleague may have begun. Answers whether there is one. */
export async function toNextCheck(): Promise<boolean> {
  const { num } = screen;
  if (num < screen.names.length) narrow(checkAt(num + 1));
  // Who gives it the name of the check at work goes on with that one.
  else if ((await add()) && screen.num === num) screen.goesOn = whyNextCheck();
  return screen.num !== num;
}

const ask = shared(async (why: string): Promise<unknown> => {
  const visit = currentVisit();
  if (!screen.names.length) {
    await visit.keep(message.alert(why, { title: 'No Check Type' }));
    return add();
  }
  const buttons = ['Next Check', 'Go on with "%1"'];
  const params = translate(screen.names[screen.num - 1] ?? '');
  const answer = await visit.keep(message.confirm(why, { buttons, params }));
  if (answer === 1) return toNextCheck();
  if (answer === 2) screen.goesOn = why;
  return undefined;
});

/** Offers the next check, once for a burst of scans. Answers whether there is now one to check off in. */
export async function offerNext(why = whyNextCheck()): Promise<boolean> {
  await ask(why);
  return !isDoneWith();
}

/** Where a piece can be in several checks, one after the other. */
export const hasNext = (): boolean => !uses.visits() && !uses.severalChecks();

/**
 * A piece that was not ticked just now may be the first that comes off the truck, and who scans on doesn't look at the
 * phone: why he is asked, until he has said that he goes on.
 */
export const whyAgain = ({ tableID }: Line): string =>
  hasNext() && !screen.goesOn && !screen.ticked.has(tableID)
    ? translate('"%1" has this piece already.', translate(screen.names[screen.num - 1] ?? ''))
    : '';
