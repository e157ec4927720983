import type { Column } from '#database/database';
import { fillCodeBuffer, getBufferList } from '#session/codes';
import { events } from '#session/events';
import { setTranslations } from '#session/language/translation';
import { createQueue } from '#values/queue';
import { readCodesByType } from './bufferRows';
import { code } from './code';
import { language } from './language';

/**
 * Returns the columns with the translations that the company needs: `l1` for English, and for example `l2` for German.
 * The table has columns for twenty languages.
 */
function getLanguageColumns(): Column<'Language'>[] {
  const languageNumbers = getBufferList('Language').map(({ csort: columnNumber }) => Number(columnNumber));
  const otherNumbers = [...new Set(languageNumbers)].filter(
    (number) => Number.isInteger(number) && number > 1 && number <= 20,
  );
  return ['l1', ...otherNumbers.map((number) => `l${number}` as Column<'Language'>)];
}

export async function loadLanguages(): Promise<void> {
  setTranslations(await language.get({}, { fields: getLanguageColumns() }));
}

/** Only one load runs at a time. Otherwise a slow one could overwrite newer data with older data. */
const enqueueLoading = createQueue();

async function load(): Promise<boolean> {
  fillCodeBuffer(await readCodesByType());
  events.emit('codesLoaded');
  await loadLanguages();
  return true;
}

/**
 * Loads the reference data (settings, staff, menus, pick lists and so on) and the translations from the database into
 * memory. If this fails, the error is logged, and the previous data stays in memory. Returns whether loading succeeded.
 */
export const loadCodesAll = (): Promise<boolean> =>
  enqueueLoading(load).catch((error: unknown) => {
    code.err(error);
    return false;
  });
// The app doesn't use this function yet. Keep it and its name.
export const loadCodes = loadCodesAll;
