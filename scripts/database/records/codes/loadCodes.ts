import type { Column } from '#database/database';
import { fillCodeBuffer, getBufferList } from '#session/codes';
import { events } from '#session/events';
import { setTranslations } from '#session/language/translation';
import { createQueue } from '#values/queue';
import { readCodesByType } from './bufferRows';
import { code } from './code';
import { language } from './language';

/** English and the languages that the office has named: the table has room for twenty. */
function languageColumns(): Column<'Language'>[] {
  const numbers = getBufferList('Language').map(({ csort }) => Number(csort));
  const named = [...new Set(numbers)].filter((number) => Number.isInteger(number) && number > 1 && number <= 20);
  return ['l1', ...named.map((number) => `l${number}` as Column<'Language'>)];
}

export async function loadLanguages(): Promise<void> {
  setTranslations(await language.get({}, { fields: languageColumns() }));
}

/** What is read later is newer. */
const inTurn = createQueue();

async function load(): Promise<boolean> {
  fillCodeBuffer(await readCodesByType());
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
