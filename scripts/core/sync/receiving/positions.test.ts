/*
 * Runs `movePositions` for several kinds of sync and checks which user's name it leaves behind:
 * that of the request, that of the signed-in user JS, or none.
 */
import { expect, test } from 'vitest';
import { storage } from '#device/storage';
import { knownNames } from '#session/access/userData';
import { current } from '#session/current';
import { createRun } from '../run/run';
import { lastOfUser, movePositions } from './positions';

test.each([
  ['UserSync_KB', { username: 'KB', password: 'secret' }, 'KB'],
  ['BackgroundSync', {}, 'JS'],
  ['ChatSync', {}, 'JS'],
  ['JobSync', { username: 'jo@crew.example' }, 'JS'],
  ['CodeSync_ALL', { username: 'KB', password: 'secret' }, undefined],
])('a good %s of %o is heard of as the last of %s', (kind, request, name) => {
  // The whole list of known names is compared below, so a name left by an earlier case would fail
  // the next.
  storage.clear();
  current.sync = { username: 'JS', password: 'x', salt: '' };
  movePositions(createRun(kind, request), [], '20260101');
  expect(knownNames()).toEqual(name ? [name] : []);
  // For KB, the position of JS must stay empty.
  expect(lastOfUser('JS')).toBe(name === 'JS' ? '20260101' : '');
});
