/*
 * Checks the data of each company against what the app can handle: its columns, its keys, the
 * links between its rows and its kinds of answers. The last test covers the replacement of
 * relative dates. Most checks collect the offending names and compare them with an empty list, so
 * a failure shows which ones they are.
 */
import { describe, expect, test } from 'vitest';
import { getType } from '#core/review/answerKinds';
import type { Question } from '#core/review/question';
import { answerKindOf } from '#core/review/view/kinds';
import { answerMeaningOf } from '#records/reviews/answerMeaning';
import { plainDates } from '#values/time/dates';
import { dataMap } from '../request';
import { companyNames, createCompanyData } from './company';

/** In the night in which the clocks are changed in Europe. */
const today = new Date(2025, 2, 30, 1, 30);
const toMapTable = (table: string) => (table === 'Reminvent' ? 'Inventory' : table);

// The names include the empty key, so the practice company is tested as well.
describe.each(Object.keys(companyNames))('the data of the company "%s"', (companyKey) => {
  const company = createCompanyData(today, companyKey);

  test('has only columns that the app knows', () => {
    // A table that the map doesn't have is reported with all its columns instead of causing an
    // exception.
    const unknownColumns = Object.entries(company).flatMap(([table, rows]) =>
      rows.flatMap((row) =>
        Object.keys(row)
          .filter((column) => !dataMap.tables[toMapTable(table)]?.[column])
          .map((column) => `${table}.${column}`),
      ),
    );
    expect([...new Set(unknownColumns)]).toEqual([]);
  });

  test('has no two codes of the same type, or menu entries of the same menu, with the same key', () => {
    // The menu is part of the key only for menu entries, so the same entry may be in two menus.
    // For all other types, a code may occur just once.
    const keys = company.Code!.map(
      ({ ctype, ccode, cprogram }) => `${ctype} ${ctype === 'Menu' ? cprogram : ''} ${ccode}`,
    );
    expect(keys.filter((key, index) => keys.indexOf(key) !== index)).toEqual([]);
    // The app recognises the tasks of a day and of a job by their titles.
    const tasks = company.Code!.filter(({ cprogram }) => cprogram === 'Daily' || cprogram === 'Jobs');
    expect(new Set(tasks.map(({ cdesc }) => cdesc)).size).toBe(tasks.length);
  });

  test('has the job and the diary entry of every row that belongs to one', () => {
    const jobNumbers = new Set(company.Removal!.map(({ rnumber }) => rnumber));
    const entryIds = new Set(company.Diary!.map(({ ddid }) => ddid));
    for (const [table, rows] of Object.entries(company)) {
      for (const { rpidnumber, ddid } of rows) {
        if (rpidnumber) expect(jobNumbers, `${table} of ${rpidnumber}`).toContain(rpidnumber);
        // A `ddid` of "0" counts as no entry.
        if (ddid && ddid !== '0') expect(entryIds, `${table} of ${ddid}`).toContain(ddid);
      }
    }
  });

  test('has only questions for whose answers the app has an input', () => {
    // Headings and other lines without an answer are left out, as they need no input.
    const questions = company.Code!.filter(
      ({ ctype, cex }) => ctype === 'Rating' && answerMeaningOf(String(cex)).isQuestion,
    );
    const questionsWithoutInput = questions.filter(
      ({ cex }) => !answerKindOf({ kind: getType(cex ? String(cex) : '') } as Question).control,
    );
    expect(questionsWithoutInput.map(({ ccode, cex }) => `${ccode}: ${cex}`)).toEqual([]);
  });
});

test('relative dates become real ones, also if the clocks are changed in between', () => {
  const company = createCompanyData(today);
  const entryOfTomorrow = company.Diary!.find(({ ddid }) => ddid === '3007')!;
  expect(entryOfTomorrow).toMatchObject({ dddate: '31/03/25', dddateiso: '2025-03-31' });
  // Searches all tables at once for a value that still begins like a relative date.
  expect(JSON.stringify(company)).not.toMatch(/"@-?\d/);
  expect(plainDates.toIso(today)).toBe('2025-03-30');
});
