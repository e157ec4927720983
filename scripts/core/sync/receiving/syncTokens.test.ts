import { expect, test } from 'vitest';
import { storage } from '#device/storage';
import { knownUserNames } from '#session/access/userData';
import { current } from '#session/current';
import { createRun } from '../run/run';
import { lastSyncTokenOf, saveSyncTokens } from './syncTokens';

test.each([
  ['UserSync_KB', { username: 'KB', password: 'secret' }, 'KB'],
  ['BackgroundSync', {}, 'JS'],
  ['ChatSync', {}, 'JS'],
  ['JobSync', { username: 'jo@crew.example' }, 'JS'],
  ['CodeSync_ALL', { username: 'KB', password: 'secret' }, undefined],
])('a good %s of %o is heard of as the last of %s', (kind, request, name) => {
  storage.clear();
  current.sync = { username: 'JS', password: 'x', salt: '' };
  saveSyncTokens(createRun(kind, request), [], '20260101');
  expect(knownUserNames()).toEqual(name ? [name] : []);
  expect(lastSyncTokenOf('JS')).toBe(name === 'JS' ? '20260101' : '');
});
