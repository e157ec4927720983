export function browserOptions(): { executablePath: string | undefined; args: string[] };
export function ensureChromium(): void;
