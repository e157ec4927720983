import type { Remcost } from '#database/rows';
import { isSettingOn } from '#session/codes';

export const MAX_CHECKS = 10;

export type CheckColumn = Extract<keyof Remcost, `rcmark${string}`>;

/** The columns in which a line keeps its mark of check `n`, counted from 1. */
export const columnsOfCheck = (n: number) =>
  ({
    result: `rcmarkoff${n}`,
    by: `rcmarkby${n}`,
    date: `rcmarkdate${n}`,
    dateISO: `rcmarkdate${n}iso`,
    time: `rcmarktime${n}`,
    location: `rcmarklocation${n}`,
    comment: `rcmarkcomment${n}`,
  }) as Record<'result' | 'by' | 'date' | 'dateISO' | 'time' | 'location' | 'comment', CheckColumn>;

export const isCheckColumn = (column: string): column is CheckColumn => column.startsWith('rcmark');

/** Of the cells that say whether a check has found the piece; a visit that is a check of its own has one of them. */
export const isResultColumn = (column: string): boolean => /^(rcmarkoff\d+|clcheckedoff)$/.test(column);

/** From check `first` to check `last`. */
export const numbersOfChecks = (first: number, last: number): number[] =>
  Array.from({ length: last - first + 1 }, (_, place) => first + place);

/** In which a line keeps whether each check has found it. */
export const resultColumns = numbersOfChecks(1, MAX_CHECKS).map((n) => columnsOfCheck(n).result);

/** Marks go by position, so a gap in the list keeps its place. */
export function splitCheckNames(list = ''): string[] {
  const names = list.replace(/,+$/, '');
  return names ? names.split(',') : [];
}

/** What the crew's notes at the checks go by. Where each visit is a check of its own, they all stand in the first place. */
export const namesForCheckNotes = (types = ''): string[] =>
  splitCheckNames(types && !isSettingOn('SingleCheckOffByDiary') ? types : types.replace(/^[^,]*/, 'Check Off'));
