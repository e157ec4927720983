import { expect, it, vi } from 'vitest';
import { lifecycle } from './lifecycle';
import { offline } from './offline';

it.each([
  ['never answers', () => new Promise<boolean>(() => {})],
  ['refuses the question', () => Promise.reject(new Error('not here'))],
])('what follows the copy of the app begins also where the browser %s', async (_case, persist) => {
  vi.spyOn(lifecycle, 'onResume').mockReturnValue();
  vi.stubGlobal('navigator', { storage: { persist } });
  await expect(offline.keep()).resolves.toBeUndefined();
});
