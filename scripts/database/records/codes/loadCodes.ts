import type { Column } from '#database/database';
import { fillCodeBuffer, getBufferList } from '#session/codes';
import { events } from '#session/events';
import { setTranslations } from '#session/language/translation';
import { createQueue } from '#values/queue';
import { readCodesByType } from './bufferRows';
import { code } from './code';
import { language } from './language';

/** The table has columns for twenty languages (`l1` is English). Only those that the company needs are loaded. */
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

/** Without this queue, a slow load could overwrite newer data with older data. */
const enqueueLoading = createQueue();

async function load(): Promise<boolean> {
  fillCodeBuffer(await readCodesByType());
  events.emit('codesLoaded');
  await loadLanguages();
  return true;
}

/**
 * Loads the reference data and the translations into memory. Never rejects: if this fails, the previous data stays, and
 * the result is false.
 */
export const loadCodesAll = (): Promise<boolean> =>
  enqueueLoading(load).catch((error: unknown) => {
    code.err(error);
    return false;
  });
// The app doesn't use this function yet. Keep it and its name.
export const loadCodes = loadCodesAll;
