import { initialPassword as firstPassword } from './company/codes/people';
import type { OfficeRow } from './company/createRows';
import type { OfficeDatabase } from './officeDatabase';

/** Who may do what: passwords, and the settings that people changed for themselves. */
export class StaffAccounts {
  #books: OfficeDatabase;
  #passwords = new Map<string, string>();
  #settings = new Map<string, Map<string, string>>();

  constructor(books: OfficeDatabase) {
    this.#books = books;
  }

  reset(): void {
    this.#passwords.clear();
    this.#settings.clear();
  }

  /** The staff code behind a login; nothing when name or password is wrong. Nobody gets in without a password. */
  login(name: string, password: string): string | undefined {
    const wanted = name.trim().toUpperCase();
    const isWanted = (row: OfficeRow) =>
      [row.ccode, row.cnumber, row.cemail].some((text) => text && text.toUpperCase() === wanted);
    const code = this.#books.rows('Code').find((row) => row.ctype === 'Payemp' && isWanted(row))?.ccode;
    return code && password && password === this.#passwordOf(code) ? code : undefined;
  }

  changePassword(code: string, before: string, after: string): string {
    if (before !== this.#passwordOf(code)) return 'The old password is not correct.';
    if (!after) return 'The new password is empty.';
    this.#passwords.set(code, after);
    return '';
  }

  saveSetting = (code: string, rowid: string, value: string): void =>
    void this.#settings.set(code, (this.#settings.get(code) ?? new Map()).set(rowid, value));

  deleteSettings = (code: string): void => void this.#settings.delete(code);

  /** Menus and settings as one person has them. */
  menusAndSettingsOf(code: string): OfficeRow[] {
    const own = this.#settings.get(code);
    return this.#books
      .rows('Code')
      .filter(({ ctype }) => ctype === 'Menu' || ctype === 'Setting')
      .map((row) => ({ ...row, cvalue: own?.get(row.rowid!) ?? row.cvalue ?? '' }));
  }

  #passwordOf = (code: string): string => this.#passwords.get(code) ?? firstPassword;
}
