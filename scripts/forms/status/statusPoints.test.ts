import { expect, test, vi } from 'vitest';
import { statusPoints } from './statusPoints';

const events = [
  ['today', '2024-03-31', '51.5,-0.1'],
  ['off', '2024-03-31', '-1,-1'],
  ['lost', '2024-03-31', '0,0'],
  ['broken', '2024-03-31', '51,5,-0,1'],
  ['yesterday', '2024-03-30', '51.5,-0.1'],
  ['week', '2024-03-24', '51.5,-0.1'],
  ['month', '2024-02-29', '51.5,-0.1'],
  ['older', '2024-02-28', '51.5,-0.1'],
].map(([ebrief = '', edateiso = '', egeolocation = '']) => ({ ebrief, edateiso, egeolocation, elocation: '' }));

test.each([
  ['Today', 'today'],
  ['Yesterday', 'yesterday'],
  ['Last Week', 'today,yesterday,week'],
  ['Last Month', 'today,yesterday,week,month'],
] as const)(
  'the map for the period "%s" shows all events with a position, also those of its first and last day',
  (period, names) => {
    vi.setSystemTime('2024-03-31T23:30');
    expect(String(statusPoints(events, period).map(({ name }) => name))).toBe(names);
  },
);
