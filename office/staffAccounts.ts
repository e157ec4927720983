import { initialPassword } from './company/codes/people';
import type { OfficeRow } from './company/createRows';
import type { OfficeDatabase } from './officeDatabase';

export class StaffAccounts {
  #database: OfficeDatabase;
  /** By staff code. Users who haven't changed their password still have the initial one. */
  #passwords = new Map<string, string>();
  /** By staff code, and then by the `rowid` of the setting. */
  #settings = new Map<string, Map<string, string>>();

  constructor(database: OfficeDatabase) {
    this.#database = database;
  }

  reset(): void {
    this.#passwords.clear();
    this.#settings.clear();
  }

  /** The name can be a staff code, a staff number or an e-mail address. Returns the staff code, such as "JS". */
  login(name: string, password: string): string | undefined {
    const upperCaseName = name.trim().toUpperCase();
    const isUser = ({ ctype, ccode, cnumber, cemail }: OfficeRow) =>
      ctype === 'Payemp' && [ccode, cnumber, cemail].some((text) => text && text.toUpperCase() === upperCaseName);
    const staffCode = this.#database.rows('Code').find(isUser)?.ccode;
    return staffCode && password && password === this.#getPassword(staffCode) ? staffCode : undefined;
  }

  /** Returns why this isn't possible, or an empty text if the password was changed. */
  changePassword(staffCode: string, oldPassword: string, newPassword: string): string {
    if (oldPassword !== this.#getPassword(staffCode)) return 'The old password is not correct.';
    if (!newPassword) return 'The new password is empty.';
    this.#passwords.set(staffCode, newPassword);
    return '';
  }

  saveSetting(staffCode: string, rowid: string, value: string): void {
    const settings = this.#settings.get(staffCode) ?? new Map<string, string>();
    this.#settings.set(staffCode, settings.set(rowid, value));
  }

  deleteSettings = (staffCode: string): void => void this.#settings.delete(staffCode);

  /** The value that the user has chosen for a setting is in `cvalue`. */
  menusAndSettingsOf(staffCode: string): OfficeRow[] {
    const ownValues = this.#settings.get(staffCode);
    return this.#database
      .rows('Code')
      .filter(({ ctype }) => ctype === 'Menu' || ctype === 'Setting')
      .map((row) => ({ ...row, cvalue: ownValues?.get(row.rowid!) ?? row.cvalue ?? '' }));
  }

  #getPassword = (staffCode: string): string => this.#passwords.get(staffCode) ?? initialPassword;
}
