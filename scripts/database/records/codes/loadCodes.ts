import type { Column } from '#database/database';
import { fillKinds, getBufferList } from '#session/codes';
import { events } from '#session/events';
import { setLanguages } from '#session/language/translation';
import { turns } from '#values/turns';
import { readBufferKinds } from './bufferRows';
import { code } from './code';
import { language } from './language';

/** English and the languages that the office has named: the table has room for twenty. */
function languageColumns(): Column<'Language'>[] {
  const numbers = getBufferList('Language').map(({ csort }) => Number(csort));
  const named = [...new Set(numbers)].filter((number) => Number.isInteger(number) && number > 1 && number <= 20);
  return ['l1', ...named.map((number) => `l${number}` as Column<'Language'>)];
}

export async function loadLanguages(): Promise<void> {
  setLanguages(await language.get({}, { fields: languageColumns() }));
}

/** What is read later is newer. */
const inTurn = turns();

async function load(): Promise<boolean> {
  fillKinds(await readBufferKinds());
  events.emit('codesLoaded');
  await loadLanguages();
  return true;
}

/** Has everything in memory follow the tables of codes and texts. A failure is logged and leaves it as it was. */
export const loadCodesAll = (): Promise<boolean> =>
  inTurn(load).catch((error: unknown) => {
    code.err(error);
    return false;
  });
// Offered by name; the app itself has no caller.
export const loadCodes = loadCodesAll;
