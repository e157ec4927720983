import { describe, expect, test } from 'vitest';
import { getType } from '#core/review/answerKinds';
import type { Question } from '#core/review/question';
import { answerKindOf } from '#core/review/view/kinds';
import { answerMeaningOf } from '#records/reviews/answerMeaning';
import { plainDates } from '#values/time/dates';
import { dataMap } from '../request';
import { companyNames, createCompanyData } from './company';

const today = new Date(2025, 2, 30, 1, 30);
const mapTable = (table: string) => (table === 'Reminvent' ? 'Inventory' : table);

describe.each(Object.keys(companyNames))('the company "%s"', (name) => {
  const company = createCompanyData(today, name);

  test('devices know every column that the office sends', () => {
    const unknown = Object.entries(company).flatMap(([table, rows]) =>
      rows.flatMap((row) =>
        Object.keys(row)
          .filter((column) => !dataMap.tables[mapTable(table)]?.[column])
          .map((column) => `${table}.${column}`),
      ),
    );
    expect([...new Set(unknown)]).toEqual([]);
  });

  test('codes are found again by their keys', () => {
    const keys = company.Code!.map(
      ({ ctype, ccode, cprogram }) => `${ctype} ${ctype === 'Menu' ? cprogram : ''} ${ccode}`,
    );
    expect(keys.filter((key, place) => keys.indexOf(key) !== place)).toEqual([]);
    const tasks = company.Code!.filter(({ cprogram }) => cprogram === 'Daily' || cprogram === 'Jobs');
    expect(new Set(tasks.map(({ cdesc }) => cdesc)).size).toBe(tasks.length);
  });

  test('what belongs to a job or a diary entry finds it', () => {
    const jobs = new Set(company.Removal!.map(({ rnumber }) => rnumber));
    const entries = new Set(company.Diary!.map(({ ddid }) => ddid));
    for (const [table, rows] of Object.entries(company)) {
      for (const { rpidnumber, ddid } of rows) {
        if (rpidnumber) expect(jobs, `${table} of ${rpidnumber}`).toContain(rpidnumber);
        if (ddid && ddid !== '0') expect(entries, `${table} of ${ddid}`).toContain(ddid);
      }
    }
  });

  test('every question can be answered', () => {
    const questions = company.Code!.filter(
      ({ ctype, cex }) => ctype === 'Rating' && answerMeaningOf(String(cex)).isQuestion,
    );
    const dumb = questions.filter(
      ({ cex }) => !answerKindOf({ kind: getType(cex ? String(cex) : '') } as Question).control,
    );
    expect(dumb.map(({ ccode, cex }) => `${ccode}: ${cex}`)).toEqual([]);
  });
});

test('dates follow the calendar, also over the change of the clocks', () => {
  const company = createCompanyData(today);
  const tomorrow = company.Diary!.find(({ ddid }) => ddid === '3007')!;
  expect(tomorrow).toMatchObject({ dddate: '31/03/25', dddateiso: '2025-03-31' });
  expect(JSON.stringify(company)).not.toMatch(/"@-?\d/);
  expect(plainDates.toIso(today)).toBe('2025-03-30');
});
