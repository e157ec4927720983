import type { APIRequestContext, Locator, Page } from '@playwright/test';
import { appModulesOf, test as appTest, expect, waitForServiceWorker } from './app';
import { restoreDeviceState } from './deviceState';

type Row = Record<string, string>;

/** The practice office as a curious person sees it. */
const officeOf = (request: APIRequestContext, address: string) => {
  const office = {
    /** Still as on its first day, and well. */
    isNew: true,
    rows: async (table: string): Promise<Row[]> => (await request.get(`${address}/office/${table}.json`)).json(),
    editRow(table: string, row: Row) {
      office.isNew = false;
      return request.post(`${address}/office/${table}.json`, { data: row });
    },
    /** Changes an entry of a menu, or a setting, for phones that sign in from now on. */
    async editCode(ccode: string, cells: Row): Promise<void> {
      const code = (await office.rows('Code')).find((row) => row.ccode === ccode);
      await office.editRow('Code', { ...code, ...cells });
    },
    /** One way to go wrong each time it is called; without any, all is well again. */
    simulateFault(how: Record<string, unknown>) {
      office.isNew = false;
      return request.post(`${address}/office/misbehave`, { data: how });
    },
    /** All as on the first day; of another company, where its name is given. */
    reset(company = '') {
      office.isNew = !company;
      return request.post(`${address}/office/reset`, { data: { company } });
    },
    /** The office lives on another day; its visits that nobody has touched move along. */
    moveClock: (to: number) => request.post(`${address}/office/clock`, { data: { to } }),
  };
  return office;
};

export type Office = ReturnType<typeof officeOf>;

/** What a person does with the app, and sees of it. */
export class Phone {
  readonly page: Page;
  /** Stands in the header for as long as something is sent, or waits for it. */
  readonly pendingSyncButton: Locator;
  #office: Office | undefined;

  /** With its office, a new phone begins as one on which the user has signed in this morning. */
  constructor(page: Page, office?: Office) {
    this.page = page;
    this.#office = office;
    this.pendingSyncButton = this.button('Sync');
  }

  button = (name: string): Locator => this.page.getByRole('button', { name, exact: true });

  #last = { name: '', time: 0 };

  /** Who taps a button again has looked at it: a second tap within 0.3 s is the same finger's. */
  tap = async (name: string): Promise<void> => {
    const wait = this.#last.name === name ? 350 - (Date.now() - this.#last.time) : 0;
    if (wait > 0) await this.page.waitForTimeout(wait);
    await this.button(name).click();
    this.#last = { name, time: Date.now() };
  };

  /** The back button does nothing while a page is still loading. */
  async goBack(): Promise<void> {
    await expect(this.page.locator('.busy')).toHaveCount(0);
    await this.page.goBack();
  }

  /** A phone that is new has first to get its copy of the app. */
  async setOffline(isOffline: boolean): Promise<void> {
    const isOpen = this.page.url().startsWith('http');
    if (isOffline && isOpen) await waitForServiceWorker(this.page);
    await this.page.context().setOffline(isOffline);
  }

  /** Names and passwords are asked for on several pages, and those that were left are still there. */
  async enterCredentials(user: string, password: string): Promise<void> {
    const field = (label: string) => this.page.getByLabel(label, { exact: true }).filter({ visible: true });
    await field('Username').fill(user);
    await field('Password').fill(password);
  }

  async signIn(user = 'JS', password = 'practice'): Promise<void> {
    await this.enterCredentials(user, password);
    await this.tap('Login');
  }

  /** A new phone, all the way to the home page with today's work on it. */
  async startWork(user = 'JS', { remember = false } = {}): Promise<void> {
    const isNew = !this.page.url().startsWith('http');
    if (isNew && this.#office?.isNew && (await restoreDeviceState(this.page, user))) {
      await this.page.goto('/');
      await this.expectTodaysWork();
      if (!remember) await (await this.appModules()).evaluate(({ storage }) => storage.set('loginRemember', 'false'));
      return;
    }
    if (isNew) await this.page.goto('/');
    await this.page.getByLabel('Remember details').setChecked(remember);
    await this.signIn(user);
    await this.expectTodaysWork();
  }

  /** From a new phone straight to a page: `await phone.open('inventory.html', { job: 'R10234' })`. */
  async open(address: string, { job, user }: { job?: string; user?: string } = {}): Promise<void> {
    if (!this.page.url().startsWith('http')) await this.startWork(user, { remember: true });
    const appModules = await this.appModules();
    await appModules.evaluate(
      async ({ current, navigate, setCurrentRemoval }, wanted) => {
        if (wanted.job && !current.user.ccode) throw new Error('The app was open already: call startWork() first.');
        if (wanted.job !== undefined) await setCurrentRemoval(wanted.job);
        await navigate.toPage(wanted.address);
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

  /** Everybody in the crew has this entry today. */
  expectTodaysWork = (): Promise<void> => expect(this.page.getByText('Pack and uplift').first()).toBeVisible();

  expectPage = (title: string): Promise<void> =>
    expect(this.page.getByRole('banner').getByRole('heading')).toHaveText(title);

  expectAllSent = (): Promise<void> => expect(this.pendingSyncButton).toBeHidden();

  /** Comes back when the device has stored this text: from then on it outlives the app. */
  async waitUntilStored(text: string): Promise<void> {
    const appModules = await this.appModules();
    await expect
      .poll(() => appModules.evaluate(({ storage }) => storage.keys().map(storage.get).join()))
      .toContain(text);
    // It is known before it is stored, and what is stored next comes after it.
    await appModules.evaluate(({ storage }) => storage.setSecret('next', ''));
  }

  /** For a journey in which nothing may leave the phone by itself. */
  async stopTimers(): Promise<void> {
    const appModules = await this.appModules();
    await expect
      .poll(() =>
        appModules.evaluate(({ sync, syncWorker }) => syncWorker('ALL').then(() => sync.runningKind.value || '')),
      )
      .toBe('');
  }

  appModules = () => appModulesOf(this.page);

  /** Changes a job as its screens will do. */
  async saveJobNote(rnumber: string, rsmspecial: string): Promise<void> {
    const appModules = await this.appModules();
    await appModules.evaluate(
      async ({ removal }, note) => {
        const [job] = await removal.getByRp(note.rnumber);
        await removal.save({ ...note, tableID: job?.tableID });
      },
      { rnumber, rsmspecial },
    );
  }

  /** Adds a piece of furniture to a job's inventory as its screen will do. */
  async addItem(rpidnumber: string, rcdesc: string): Promise<void> {
    const appModules = await this.appModules();
    const item = { rpidnumber, rctype: 'Furniture', rcinvent: 'Y', rcdesc, rcunique: crypto.randomUUID() };
    await appModules.evaluate(({ database }, row) => database.save('Remcost', row), item);
  }

  /** Sends what waits, as the sync screen does; answers whether the office took it. */
  async send(): Promise<boolean> {
    const appModules = await this.appModules();
    return appModules.evaluate(
      async ({ sync }) =>
        (await sync.sendRequest({ userDriven: true, silent: true }, 'withChanges')).outcome === 'done',
    );
  }

  /** Sends, and goes on as soon as the message has left the phone. */
  async startSending(): Promise<{ result: Promise<boolean | undefined> }> {
    const leaving = this.page.waitForRequest((request) => request.method() === 'POST');
    const result = this.send().catch(() => undefined);
    await leaving;
    return { result };
  }
}

/** Each journey begins with an office that is as on its first day. */
export const test = appTest.extend<{ office: Office; phone: Phone }>({
  office: [
    async ({ address, request }, use) => {
      const office = officeOf(request, address);
      await office.reset();
      await use(office);
    },
    { auto: true },
  ],
  phone: ({ page, office }, use) => use(new Phone(page, office)),
});

export { expect, waitForServiceWorker } from './app';
