/*
 * Resets timers, stubs and the module cache, so later imports run afresh.
 */
import { vi } from 'vitest';

vi.useRealTimers();
vi.unstubAllGlobals();
vi.unstubAllEnvs();
vi.resetModules();
