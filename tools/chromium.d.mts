/**
 * Finds an installed Chromium for the browser tests, or installs one.
 */
export function browserOptions(...args: string[]): { executablePath: string | undefined; args: string[] };
export function ensureChromium(): void;
