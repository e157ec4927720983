import { vi } from 'vitest';

// Several files share a process, which saves most of their imports. Each begins with modules and a world of its own.
vi.useRealTimers();
vi.unstubAllGlobals();
vi.unstubAllEnvs();
vi.resetModules();
