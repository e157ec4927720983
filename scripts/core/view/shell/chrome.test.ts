/*
 * Changes the shared session state step by step and reads the computed banner after each change,
 * so the expectations depend on the diary entry and the job set before them.
 */
import { describe, expect, it } from 'vitest';
import { current, setDiary, setRemoval } from '#session/current';
import { blankRow, type DiaryEntryRow, type JobRow } from '#session/rows';
import { jobBanner } from './chrome';

describe('the banner of the current job', () => {
  const createJob = (rnumber: string, rlast: string) => blankRow<JobRow>({ rnumber, rlast });

  it("shows the job's number, the customer and what the crew does there today", () => {
    setDiary([blankRow<DiaryEntryRow>({ rpidnumber: '1001', dddesc: 'Pack' })]);
    setRemoval(createJob('1001', 'Smith'));
    expect(jobBanner.value).toBe('1001 - Smith - Pack');
    setRemoval(createJob('1002', 'Jones'));
    expect(jobBanner.value).toBe('1002 - Jones');
    expect(current.diary.ddid).toBe('');
    // A job number alone gives an empty banner, because the surname is required too.
    setRemoval(createJob('1003', ''));
    expect(jobBanner.value).toBe('');
  });
});
