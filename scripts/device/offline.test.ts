import { expect, it, vi } from 'vitest';
import { lifecycle } from './lifecycle';
import { offline } from './offline';

it.each([
  ['never answers', () => new Promise<boolean>(() => {})],
  ['refuses the request', () => Promise.reject(new Error('not here'))],
])('the app starts even if the browser %s whether it may delete the data of the app', async (_case, persist) => {
  vi.spyOn(lifecycle, 'onResume').mockReturnValue();
  vi.stubGlobal('navigator', { storage: { persist } });
  await expect(offline.storeAppCopy()).resolves.toBeUndefined();
});
