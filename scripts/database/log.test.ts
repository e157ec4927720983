import { afterEach, expect, test, vi } from 'vitest';
import { err, setLogFunction } from './log';

afterEach(() => {
  setLogFunction();
  vi.useRealTimers();
});

test('an error is logged without the data that it contains, such as passwords', () => {
  vi.useFakeTimers({ now: new Date(2024, 2, 5, 14, 5, 9) });
  const lines: string[] = [];
  setLogFunction((line) => lines.push(line));
  err('Job')(Object.assign(new Error('x'), { request: { password: 'secret' } }));
  err('Job')({ statusText: 'Timeout', status: 0, body: 'secret' });
  err('Job')(undefined);
  expect(lines).toEqual([
    expect.stringMatching(/^\[14:05:09\] ERROR: Could not retrieve Job\.\n\{"message":"x","stack":/),
    '[14:05:09] ERROR: Could not retrieve Job.\n{"status":0,"statusText":"Timeout"}',
    '[14:05:09] ERROR: Could not retrieve Job.\nundefined',
  ]);
  expect(lines.join()).not.toContain('secret');
});
