import type { APIRequestContext, JSHandle, Locator, Page } from '@playwright/test';
import { type App, test as appTest, expect, HANDLE } from './app';

type Row = Record<string, string>;

/** The practice office as a curious person sees it. */
export const officeOf = (request: APIRequestContext, address: string) => ({
  rows: async (table: string): Promise<Row[]> => (await request.get(`${address}/office/${table}.json`)).json(),
  change: (table: string, row: Row) => request.post(`${address}/office/${table}.json`, { data: row }),
  misbehave: (how: Record<string, unknown>) => request.post(`${address}/office/misbehave`, { data: how }),
  reset: () => request.post(`${address}/office/reset`),
});

export type Office = ReturnType<typeof officeOf>;

/** With an office that is as on its first day. */
export const test = appTest.extend<{ office: Office }>({
  office: [
    async ({ address, request }, use) => {
      const office = officeOf(request, address);
      await office.reset();
      await use(office);
    },
    { auto: true },
  ],
});

export { expect } from './app';

/** The modules of the running app: `page.evaluate((tavu) => tavu.removal.get({}), await modules(page))`. */
export const modules = (page: Page): Promise<JSHandle<App>> =>
  page.evaluateHandle((handle) => import(handle) as Promise<App>, HANDLE);

/** Names and passwords are asked for on several pages, and those that were left are still there. */
const field = (page: Page, label: string) => page.getByLabel(label, { exact: true }).filter({ visible: true });

export async function identify(page: Page, user: string, password: string): Promise<void> {
  await field(page, 'Username').fill(user);
  await field(page, 'Password').fill(password);
}

export async function signIn(page: Page, user = 'JS', password = 'practice'): Promise<void> {
  await identify(page, user, password);
  await page.getByRole('button', { name: 'Login' }).click();
}

/** Stands on the home page of everybody in the crew. */
export const todaysWork = (page: Page): Locator => page.getByText('Pack and uplift').first();

/** A new phone, all the way to the home page with today's work on it. */
export async function startWork(page: Page, user?: string): Promise<void> {
  await page.goto('/');
  await signIn(page, user);
  await expect(todaysWork(page)).toBeVisible({ timeout: 30_000 });
}

export async function signOut(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'Menu' }).click();
  await page.getByRole('button', { name: 'Log out' }).click();
  await page.getByRole('button', { name: 'OK' }).click();
  await expect(page.getByRole('button', { name: 'Login' })).toBeVisible();
}

/** Stands in the header for as long as something waits to be sent. */
export const unsentMark = (page: Page): Locator => page.getByRole('button', { name: 'Sync', exact: true });

/** Changes a job as its screens will do. */
export async function noteOnJob(page: Page, rnumber: string, rsmspecial: string): Promise<void> {
  await page.evaluate(
    async ({ tavu, rnumber, rsmspecial }) => {
      const [job] = await tavu.removal.getByRp(rnumber);
      await tavu.removal.save({ tableID: job?.tableID, rnumber, rsmspecial });
    },
    { tavu: await modules(page), rnumber, rsmspecial },
  );
}

/** Sends what waits, as the sync screen does; answers whether the office took it. */
export const send = async (page: Page): Promise<boolean> =>
  page.evaluate(
    async ({ sync }) => {
      await sync.setManualSync(true, true);
      return sync.get(sync.wrapper({ userDriven: true, silent: true }));
    },
    await modules(page),
  );
