/** Short texts by key that outlive the app: the device's local storage. */
export const storage = {
  get: (key: string): string | null => localStorage.getItem(key),
  set: (key: string, value: string): void => localStorage.setItem(key, value),
  remove: (key: string): void => localStorage.removeItem(key),
  keys: (): string[] => Object.keys(localStorage),
  clear: (): void => localStorage.clear(),
};
