import { vi } from 'vitest';

// Several test files run in the same process, so that they can share most of their imports. Each file still starts with
// new modules and without the mocks of the previous one.
vi.useRealTimers();
vi.unstubAllGlobals();
vi.unstubAllEnvs();
vi.resetModules();
