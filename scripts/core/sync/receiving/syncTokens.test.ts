/*
 * Checks whose name a successful run is stored under, by saving the tokens of one run and reading
 * back the known users and the last token of JS.
 */
import { expect, test } from 'vitest';
import { storage } from '#device/storage';
import { knownUserNames } from '#session/access/userData';
import { current } from '#session/current';
import { createRun } from '../run/run';
import { lastSyncTokenOf, saveSyncTokens } from './syncTokens';

// A name in the request counts only together with a password, so JobSync falls back to JS.
// CodeSync_ALL has both and still records nobody.
test.each([
  ['UserSync_KB', { username: 'KB', password: 'secret' }, 'KB'],
  ['BackgroundSync', {}, 'JS'],
  ['ChatSync', {}, 'JS'],
  ['JobSync', { username: 'jo@crew.example' }, 'JS'],
  ['CodeSync_ALL', { username: 'KB', password: 'secret' }, undefined],
])('a successful run of the kind "%s" with the request %o is recorded for the user %s', (kind, request, username) => {
  // Users left from an earlier case would otherwise show up in `knownUserNames`.
  storage.clear();
  current.sync = { username: 'JS', password: 'x', salt: '' };
  saveSyncTokens(createRun(kind, request), [], '20260101');
  expect(knownUserNames()).toEqual(username ? [username] : []);
  expect(lastSyncTokenOf('JS')).toBe(username === 'JS' ? '20260101' : '');
});
