import { describe, expect, it } from 'vitest';
import { current, setDiary, setRemoval } from '#session/current';
import { blankRow, type DiaryRow, type RemovalRow } from '#session/rows';
import { jobBanner } from './chrome';

describe('the current job', () => {
  const job = (rnumber: string, rlast: string) => blankRow<RemovalRow>({ rnumber, rlast });

  it('names itself in the banner, with what is done there today', () => {
    setDiary([blankRow<DiaryRow>({ rpidnumber: '1001', dddesc: 'Pack' })]);
    setRemoval(job('1001', 'Smith'));
    expect(jobBanner.value).toBe('1001 - Smith - Pack');
    setRemoval(job('1002', 'Jones'));
    expect(jobBanner.value).toBe('1002 - Jones');
    expect(current.diary.ddid).toBe('');
    setRemoval(job('1003', ''));
    expect(jobBanner.value).toBe('');
  });
});
