import type { Column } from '#database/database';
import type { IncomingCode } from '#session/codeBuffer';
import { fillKinds, getBufferList, mergeCodes } from '#session/codes';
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

async function load(rows: IncomingCode[]): Promise<boolean> {
  if (!rows.length) {
    fillKinds(await readBufferKinds());
  } else if (!mergeCodes(rows)) return false;
  events.emit('codesLoaded');
  await loadLanguages();
  return true;
}

/** A reload that began before a merge would otherwise bring the old rows back after it. */
const inTurn = turns();

/** Takes rows into the code buffer; without any, loads it anew. A failure is logged and leaves the buffer as it was. */
export const loadCodes = (rows: IncomingCode[] = []): Promise<boolean> =>
  inTurn(() => load(rows)).catch((error: unknown) => {
    code.err(error);
    return false;
  });

export const loadCodesAll = (): Promise<boolean> => loadCodes();
