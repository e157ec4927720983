/*
 * The addresses that the user has been to, oldest first; the last one is the page on screen.
 * And the point in the day's work to which a detour can lead back.
 */
let addresses: readonly string[] = [];

export const visited = {
  all: (): readonly string[] => addresses,
  /** The address of the page on screen; the empty text before there is one. */
  current: (): string => addresses.at(-1) ?? '',
  /** A page that opens again under its own address is no new step: one press of the back button leaves it. */
  add(address: string): void {
    if (address !== visited.current()) addresses = [...addresses, address];
  },
  cut(length: number): void {
    addresses = addresses.slice(0, length);
  },
};

export const restorePoint = {
  /** While on, each page that opens, and each title, becomes the point to restore. */
  recording: false,
  length: undefined as number | undefined,
  address: '',
  title: '',
};

export function clearHistory(): void {
  visited.cut(0);
  restorePoint.length = undefined;
}

export function enableRecord(on: boolean): void {
  if (restorePoint.recording) restorePoint.length = visited.all().length;
  restorePoint.recording = on;
}
