import type { Column } from '#database/database';
import { fillCodeBuffer, getBufferList } from '#session/codes';
import { events } from '#session/events';
import { setTranslations } from '#session/language/translation';
import { createQueue } from '#values/queue';
import { readCodesByType } from './bufferRows';
import { code } from './code';
import { language } from './language';

/** Returns the columns with English (`l1`) and the languages that the office uses. The table has columns for twenty. */
function getLanguageColumns(): Column<'Language'>[] {
  const languageNumbers = getBufferList('Language').map(({ csort }) => Number(csort));
  const otherNumbers = [...new Set(languageNumbers)].filter(
    (number) => Number.isInteger(number) && number > 1 && number <= 20,
  );
  return ['l1', ...otherNumbers.map((number) => `l${number}` as Column<'Language'>)];
}

export async function loadLanguages(): Promise<void> {
  setTranslations(await language.get({}, { fields: getLanguageColumns() }));
}

/** Codes are loaded one time after the other, so that older ones never replace newer ones. */
const enqueueLoading = createQueue();

async function load(): Promise<boolean> {
  fillCodeBuffer(await readCodesByType());
  events.emit('codesLoaded');
  await loadLanguages();
  return true;
}

/**
 * Loads the office's codes and the translations from the database into memory. If this fails, the error is logged,
 * false is returned, and the old ones stay.
 */
export const loadCodesAll = (): Promise<boolean> =>
  enqueueLoading(load).catch((error: unknown) => {
    code.err(error);
    return false;
  });
// The app doesn't call this. It is available to others by name.
export const loadCodes = loadCodesAll;
