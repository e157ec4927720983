import type { APIRequestContext, Locator, Page } from '@playwright/test';
import { appModulesOf, test as appTest, expect, waitForServiceWorker } from './app';
import { restoreDeviceState } from './deviceState';

type Row = Record<string, string>;

/** With these functions, a journey acts as the office's staff, or simulates faults of the office's connection. */
const createOfficeClient = (request: APIRequestContext, address: string) => {
  const office = {
    /** Whether the office has the data of its first day and works. Only then does a saved device state fit. */
    isNew: true,
    readRows: async (table: string): Promise<Row[]> => (await request.get(`${address}/office/${table}.json`)).json(),
    editRow(table: string, row: Row) {
      office.isNew = false;
      return request.post(`${address}/office/${table}.json`, { data: row });
    },
    /** Phones receive the change when they sign in. */
    async editCode(ccode: string, values: Row): Promise<void> {
      const code = (await office.readRows('Code')).find((row) => row.ccode === ccode);
      await office.editRow('Code', { ...code, ...values });
    },
    /** For example `{ status: 500, times: 2 }`. An empty object ends all faults. */
    simulateFault(fault: Record<string, unknown>) {
      office.isNew = false;
      return request.post(`${address}/office/misbehave`, { data: fault });
    },
    /** Restores the data of the first day. With a name, the office belongs to that company, such as "mover". */
    reset(company = '') {
      office.isNew = !company;
      return request.post(`${address}/office/reset`, { data: { company } });
    },
    /** The office's diary entries move along, unless somebody has changed them. */
    moveClock: (time: number) => request.post(`${address}/office/clock`, { data: { to: time } }),
  };
  return office;
};

export type Office = ReturnType<typeof createOfficeClient>;

/** Undoes `reportOffline`. Runs in the page. */
const endReportedOffline = (): void => {
  if (!Object.hasOwn(navigator, 'onLine')) return;
  Reflect.deleteProperty(navigator, 'onLine');
  dispatchEvent(new Event('online'));
};

/** The methods do what a user does, and wait for what a user sees. */
export class Phone {
  readonly page: Page;
  /** Visible while changes are pending or being sent. */
  readonly pendingSyncButton: Locator;
  #office: Office | undefined;

  /** With its office, a new phone starts with the data of a user who has signed in before, which is faster. */
  constructor(page: Page, office?: Office) {
    this.page = page;
    this.#office = office;
    this.pendingSyncButton = this.button('Sync');
  }

  button = (name: string): Locator => this.page.getByRole('button', { name, exact: true });

  #lastTap = { name: '', time: 0 };

  /** Waits before a second tap on the same button, because the app ignores a second tap within 0.3 s. */
  tap = async (name: string): Promise<void> => {
    const timeSinceLastTap = Date.now() - this.#lastTap.time;
    const delay = this.#lastTap.name === name ? 350 - timeSinceLastTap : 0;
    if (delay > 0) await this.page.waitForTimeout(delay);
    await this.button(name).click();
    this.#lastTap = { name, time: Date.now() };
  };

  /** Waits until the page has loaded, because the back button does nothing before. */
  async goBack(): Promise<void> {
    await expect(this.page.locator('.busy')).toHaveCount(0);
    await this.page.goBack();
  }

  /** Waits until a new phone has stored its copy of the app, because the app can't work offline before. */
  async setOffline(isOffline: boolean): Promise<void> {
    const isOpen = this.page.url().startsWith('http');
    if (isOffline && isOpen) await waitForServiceWorker(this.page);
    await this.page.context().setOffline(isOffline);
    if (!isOffline && isOpen) await this.page.evaluate(endReportedOffline);
  }

  /** Fills in the visible fields, because pages that the user has left may still have fields with the same labels. */
  async enterCredentials(user: string, password: string): Promise<void> {
    const visibleField = (label: string) => this.page.getByLabel(label, { exact: true }).filter({ visible: true });
    await visibleField('Username').fill(user);
    await visibleField('Password').fill(password);
  }

  async signIn(user = 'JS', password = 'practice'): Promise<void> {
    await this.enterCredentials(user, password);
    await this.tap('Login');
  }

  /** A new phone of a new office gets the saved device state of this user, which is faster than to sign in. */
  async startWork(user = 'JS', { remember = false } = {}): Promise<void> {
    const isNewPhone = !this.page.url().startsWith('http');
    if (isNewPhone && this.#office?.isNew && (await restoreDeviceState(this.page, user))) {
      await this.page.goto('/');
      await this.expectTodaysWork();
      if (!remember) await (await this.appModules()).evaluate(({ storage }) => storage.set('loginRemember', 'false'));
      return;
    }
    if (isNewPhone) await this.page.goto('/');
    await this.page.getByLabel('Remember details').setChecked(remember);
    await this.signIn(user);
    await this.expectTodaysWork();
  }

  /**
   * Opens a page without the taps that lead there, for example `phone.open('inventory.html', { job: 'R10234' })`. A new
   * phone signs in first.
   */
  async open(address: string, { job, user }: { job?: string; user?: string } = {}): Promise<void> {
    if (!this.page.url().startsWith('http')) await this.startWork(user, { remember: true });
    const appModules = await this.appModules();
    await appModules.evaluate(
      async ({ current, navigate, setCurrentRemoval }, target) => {
        if (target.job && !current.user.ccode) throw new Error('The app was open already: call startWork() first.');
        if (target.job !== undefined) await setCurrentRemoval(target.job);
        await navigate.toPage(target.address);
      },
      { address, job },
    );
  }

  async signOut(): Promise<void> {
    await this.tap('Menu');
    await this.tap('Log out');
    await this.tap('OK');
    await expect(this.button('Login')).toBeVisible();
  }

  /** "Pack and uplift" is in the diary of everybody in the crew today. */
  expectTodaysWork = (): Promise<void> => expect(this.page.getByText('Pack and uplift').first()).toBeVisible();

  expectPage = (title: string): Promise<void> =>
    expect(this.page.getByRole('banner').getByRole('heading')).toHaveText(title);

  expectAllSent = (): Promise<void> => expect(this.pendingSyncButton).toBeHidden();

  /** Afterwards, a draft or setting that contains this text survives a restart. */
  async waitUntilStored(text: string): Promise<void> {
    const appModules = await this.appModules();
    await expect
      .poll(() => appModules.evaluate(({ storage }) => storage.keys().map(storage.get).join()))
      .toContain(text);
    // `storage` returns a text before the device has stored it. Texts are stored in order, so wait for another one.
    await appModules.evaluate(({ storage }) => storage.setSecret('next', ''));
  }

  /** Also waits for an active sync. Afterwards, the app sends nothing by itself. */
  async stopTimers(): Promise<void> {
    const appModules = await this.appModules();
    await expect
      .poll(() =>
        appModules.evaluate(({ sync, syncWorker }) => syncWorker('ALL').then(() => sync.currentRunKind.value || '')),
      )
      .toBe('');
  }

  /** See `tests/handle.ts`. */
  appModules = () => appModulesOf(this.page);

  /** Replaces the notes for the crew. */
  async saveJobNote(rnumber: string, rsmspecial: string): Promise<void> {
    const appModules = await this.appModules();
    await appModules.evaluate(
      async ({ removal }, noteColumns) => {
        const [job] = await removal.getByRp(noteColumns.rnumber);
        await removal.save({ ...noteColumns, tableID: job?.tableID });
      },
      { rnumber, rsmspecial },
    );
  }

  async addItem(rpidnumber: string, rcdesc: string): Promise<void> {
    const appModules = await this.appModules();
    const item = { rpidnumber, rctype: 'Furniture', rcinvent: 'Y', rcdesc, rcunique: crypto.randomUUID() };
    await appModules.evaluate(({ database }, row) => database.save('Remcost', row), item);
  }

  /** As the sync page does. Returns whether the server has accepted the changes. */
  async send(): Promise<boolean> {
    const appModules = await this.appModules();
    return appModules.evaluate(
      async ({ sync }) =>
        (await sync.sendRequest({ userDriven: true, silent: true }, 'withChanges')).outcome === 'done',
    );
  }

  /** Resolves when the request has left the phone. `result` is that of `send`. */
  async startSending(): Promise<{ result: Promise<boolean | undefined> }> {
    const requestStart = this.page.waitForRequest((request) => request.method() === 'POST');
    const result = this.send().catch(() => undefined);
    await requestStart;
    return { result };
  }
}

/** Each journey starts with the data of the office's first day. */
export const test = appTest.extend<{ office: Office; phone: Phone }>({
  office: [
    async ({ address, request }, use) => {
      const office = createOfficeClient(request, address);
      await office.reset();
      await use(office);
    },
    { auto: true },
  ],
  phone: ({ page, office }, use) => use(new Phone(page, office)),
});

export { expect, waitForServiceWorker } from './app';
