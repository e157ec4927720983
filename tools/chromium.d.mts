export function browserOptions(...more: string[]): { executablePath: string | undefined; args: string[] };
export function ensureChromium(): void;
