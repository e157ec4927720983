import type { Locator } from '@playwright/test';
import { findAccessibilityProblems } from './support/accessibility';
import { expect, type Office, type Phone, test, waitForServiceWorker } from './support/phone';

const phoneSize = { width: 390, height: 844 };
const sizes = { phone: phoneSize, tablet: { width: 1024, height: 768 }, "new office's phone": phoneSize };
const menus = ['Daily&type=List', 'Jobs', 'Jobs&menumode=Daily', 'Client', 'Warehouse', 'Tools'];

const often = { polling: 20 };

type Tavu = Awaited<ReturnType<Phone['appModules']>>;

/*
 * Hundreds of doors are opened. So the page itself waits, and answers many questions at once: asking it again and again
 * from here would take longer than the doors.
 */

/** Where the app is, once it has come to rest: the address, and how many layers lie over the page. */
async function restOf({ page }: Phone, appModules: Tavu): Promise<{ address: string; layers: number }> {
  await page.waitForFunction(() => !document.querySelector('.busy')?.checkVisibility(), undefined, often);
  return appModules.evaluate(({ navigate }) => ({
    address: navigate.getCurrent(),
    layers: document.querySelectorAll('.layer').length,
  }));
}

/** A browser translates pages, and corrects codes and addresses as if they were prose, unless it is told not to. */
const REWORDED =
  'html:not([translate=no]), :is([type=search], [data-scan-field], [inputmode=email]):not([autocorrect=off])';

/** What is wrong with the page on screen, as far as any page can be judged. */
async function faultsOf({ page }: Phone, isNew: boolean): Promise<string[]> {
  await expect(page.locator('.page:not([hidden])')).not.toHaveText('');
  const hasFailed = await page.getByRole('alertdialog', { name: /went wrong|Oops|not opened|Nothing to open/ }).count();
  const tooWide = await page.evaluate(() => {
    for (const one of document.getAnimations()) if (one.effect?.getTiming().iterations === 1) one.finish();
    return [...document.querySelectorAll('html, body, .page, .pane, .sheetBody')]
      .filter((box) => box.scrollWidth > box.clientWidth + 1)
      .map((box) => box.className || box.localName);
  });
  const reworded = await page
    .locator(REWORDED)
    .evaluateAll((found) => found.map((one) => one.ariaLabel || one.localName));
  return [
    ...tooWide.map((box) => `${box} is wider than the screen`),
    ...reworded.map((name) => `the browser rewords ${name}`),
    ...(hasFailed ? ['says that it failed'] : []),
    ...(isNew ? await findAccessibilityProblems(page) : []),
  ];
}

/** The office's menu entries that are not among those opened: a menu that shows nothing has no faults either. */
async function missed(office: Office, opened: string[]): Promise<string[]> {
  return (await office.readRows('Code'))
    .filter(({ ctype, cdefault }) => ctype === 'Menu' && cdefault !== 'Heading')
    .map(({ cprogram, cdesc }) => `${cprogram} > ${cdesc}`)
    .filter((entry) => !opened.some((door) => door.startsWith(entry)));
}

/** What a page opens by itself is closed first; then one press has to be enough. Some ask a question as they go. */
async function goBackTo(phone: Phone, appModules: Tavu, address: string): Promise<void> {
  let hasLeft = false;
  for (;;) {
    const rest = await restOf(phone, appModules);
    if (!rest.layers && rest.address === address) return;
    if (!rest.layers) {
      expect(hasLeft, `one press leads from ${rest.address} back to ${address}`).toBe(false);
      hasLeft = true;
    }
    await phone.page.goBack();
    await phone.page.waitForFunction(
      ({ appModules, rest }) =>
        appModules.navigate.getCurrent() !== rest.address || document.querySelectorAll('.layer').length !== rest.layers,
      { appModules, rest },
      often,
    );
  }
}

for (const [user, size, company = ''] of [
  ['JS', 'phone'],
  ['JS', 'tablet'],
  ['KB', 'phone'],
  ['KB', 'tablet'],
  ['JS', "new office's phone", 'newcomer'],
] as const) {
  test(`every entry of every menu opens without a network: ${user} on a ${size}`, async ({ phone, page, office }) => {
    if (company) {
      await office.reset(company);
      // Without the setting, what is being tried out has no door.
      await office.editRow('Code', { ctype: 'Setting', ccode: 'Mode', cdesc: 'Mode' });
    }
    const faults: string[] = [];
    let door = '';
    await page.setViewportSize(sizes[size]);
    await phone.startWork(user, { remember: true });
    page.on('pageerror', (error) => faults.push(`${door}: ${error.message}`));
    page.on('console', (line) => {
      const isError = line.type() === 'error' && !line.text().includes('ERR_INTERNET_DISCONNECTED');
      if (isError) faults.push(`${door}: ${line.text()}`);
    });
    await waitForServiceWorker(page);
    await phone.setOffline(true);
    await page.reload();
    await phone.expectTodaysWork();
    const appModules = await phone.appModules();
    await appModules.evaluate(({ setSetting }) => {
      setSetting('ClientPasswordLock', '');
      setSetting('Mode', 'Beta');
    });

    // A tap finds what lies covered or out of reach, a key what can't be had without a finger.
    const use = (control: Locator) => (user === 'KB' ? control.tap() : control.press('Enter'));
    const judged = new Set<string>();
    const opened: string[] = [];
    async function tryAll(menu: string, job: string, entries: Locator, reach?: () => Promise<void>): Promise<void> {
      await phone.open(menus.includes(menu) ? `menu.html?menu=${menu}` : 'backup.html', { job });
      const { address } = await restOf(phone, appModules);
      await reach?.();
      const count = await entries.count();
      for (let place = 0; place < count; place++) {
        await goBackTo(phone, appModules, address);
        await reach?.();
        const entry = entries.nth(place);
        const label = (await entry.getAttribute('aria-label')) ?? (await entry.innerText());
        const name = label.replace(/^\d+\. /, '').replace(/\s+/g, ' ');
        door = `${menu} > ${name} (${job})`;
        if (await entry.isDisabled()) continue;
        opened.push(`${menu.split('&')[0]} > ${name}`);
        await use(entry);
        await page
          .waitForFunction(
            ({ appModules, address }) =>
              appModules.navigate.getCurrent() !== address || document.querySelector('.layer'),
            { appModules, address },
            often,
          )
          .catch(() => Promise.reject(new Error(`${door} opens nothing`)));
        const opening = (await restOf(phone, appModules)).address;
        // Several doors lead to one page: once is enough for the slow check.
        const seen = `${opening.replace(/&?(settitle|submenu)=[^&]*/g, '')} ${job}`;
        faults.push(...(await faultsOf(phone, !judged.has(seen))).map((fault) => `${door}: ${fault}`));
        judged.add(seen);
      }
      await goBackTo(phone, appModules, address);
    }

    for (const job of ['', 'R10234']) {
      // Outside a step, the test runner looks through all that was done so far each time something is done.
      await test.step(job || 'without a job', async () => {
        await tryAll('GlobalFooter', job, page.locator('.mainFooter button'));
        await tryAll('Menu', job, page.locator('.drawerList button'), () => use(phone.button('Menu')));
        for (const menu of menus) await tryAll(menu, job, page.locator('#menuMenu :is(button.tile, .taskTitle)'));
      });
    }
    expect.soft(faults).toEqual([]);
    expect(await missed(office, opened)).toEqual([]);
  });
}
