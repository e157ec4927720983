import type { Locator } from '@playwright/test';
import { findAccessibilityProblems } from './support/accessibility';
import { expect, type Office, type Phone, test, waitForServiceWorker } from './support/phone';

const phoneSize = { width: 390, height: 844 };
const sizes = { phone: phoneSize, tablet: { width: 1024, height: 768 }, "new office's phone": phoneSize };
const menus = ['Daily&type=List', 'Jobs', 'Jobs&menumode=Daily', 'Client', 'Warehouse', 'Tools'];

/*
 * These journeys open hundreds of menu entries. To save time, one call to the browser checks several things, and the
 * page itself waits for changes, every 20 milliseconds.
 */
const POLLING = { polling: 20 };

type AppModules = Awaited<ReturnType<Phone['appModules']>>;

async function waitUntilIdle({ page }: Phone, appModules: AppModules): Promise<{ address: string; layers: number }> {
  await page.waitForFunction(() => !document.querySelector('.busy')?.checkVisibility(), undefined, POLLING);
  return appModules.evaluate(({ navigate }) => ({
    address: navigate.getCurrent(),
    layers: document.querySelectorAll('.layer').length,
  }));
}

/** The browser translates pages, and "corrects" codes and e-mail addresses, unless these attributes forbid it. */
const CHANGED_BY_BROWSER =
  'html:not([translate=no]), :is([type=search], [data-scan-field], [inputmode=email]):not([autocorrect=off])';

/** The accessibility is only checked on request, because that is slow. */
async function findFaults({ page }: Phone, checksAccessibility: boolean): Promise<string[]> {
  await expect(page.locator('.page:not([hidden])')).not.toHaveText('');
  const hasFailed = await page.getByRole('alertdialog', { name: /went wrong|Oops|not opened|Nothing to open/ }).count();
  const wideElements = await page.evaluate(() => {
    // Finish all animations, except for those that never end.
    for (const animation of document.getAnimations())
      if (animation.effect?.getTiming().iterations === 1) animation.finish();
    return [...document.querySelectorAll('html, body, .page, .pane, .sheetBody')]
      .filter((element) => element.scrollWidth > element.clientWidth + 1)
      .map((element) => element.className || element.localName);
  });
  const changedByBrowser = await page
    .locator(CHANGED_BY_BROWSER)
    .evaluateAll((elements) => elements.map((element) => element.ariaLabel || element.localName));
  return [
    ...wideElements.map((name) => `${name} is wider than the screen`),
    ...changedByBrowser.map((name) => `the browser rewords ${name}`),
    ...(hasFailed ? ['says that it failed'] : []),
    ...(checksAccessibility ? await findAccessibilityProblems(page) : []),
  ];
}

/** Without this check, a menu that shows nothing would pass the test. */
async function findUnopenedEntries(office: Office, openedEntries: string[]): Promise<string[]> {
  return (await office.readRows('Code'))
    .filter(({ ctype, cdefault }) => ctype === 'Menu' && cdefault !== 'Heading')
    .map(({ cprogram, cdesc }) => `${cprogram} > ${cdesc}`)
    .filter((entry) => !openedEntries.some((openedEntry) => openedEntry.startsWith(entry)));
}

/**
 * The back button first closes the layers that the page has opened by itself, or questions that it asks. Then it must
 * lead back with a single tap.
 */
async function goBackTo(phone: Phone, appModules: AppModules, address: string): Promise<void> {
  let hasLeftPage = false;
  for (;;) {
    const state = await waitUntilIdle(phone, appModules);
    if (!state.layers && state.address === address) return;
    if (!state.layers) {
      expect(hasLeftPage, `one press leads from ${state.address} back to ${address}`).toBe(false);
      hasLeftPage = true;
    }
    await phone.page.goBack();
    await phone.page.waitForFunction(
      ({ appModules, state }) =>
        appModules.navigate.getCurrent() !== state.address ||
        document.querySelectorAll('.layer').length !== state.layers,
      { appModules, state },
      POLLING,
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
  test(`every menu entry opens its page without a network and without an error: ${user} on a ${size}`, async ({
    phone,
    page,
    office,
  }) => {
    if (company) {
      await office.reset(company);
      // This company lacks the setting by which the menu entries for beta testers are switched on below.
      await office.editRow('Code', { ctype: 'Setting', ccode: 'Mode', cdesc: 'Mode' });
    }
    const faults: string[] = [];
    let currentEntry = '';
    await page.setViewportSize(sizes[size]);
    await phone.startWork(user, { remember: true });
    page.on('pageerror', (error) => faults.push(`${currentEntry}: ${error.message}`));
    page.on('console', (message) => {
      const isError = message.type() === 'error' && !message.text().includes('ERR_INTERNET_DISCONNECTED');
      if (isError) faults.push(`${currentEntry}: ${message.text()}`);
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

    // KB taps, which fails if an entry is covered or outside the screen. JS uses the keyboard, which must work as well.
    const activate = (control: Locator) => (user === 'KB' ? control.tap() : control.press('Enter'));
    const checkedPages = new Set<string>();
    const openedEntries: string[] = [];
    /** `openMenu` is for a menu that closes after each choice. */
    async function checkEntries(
      menu: string,
      job: string,
      entries: Locator,
      openMenu?: () => Promise<void>,
    ): Promise<void> {
      await phone.open(menus.includes(menu) ? `menu.html?menu=${menu}` : 'backup.html', { job });
      const { address } = await waitUntilIdle(phone, appModules);
      await openMenu?.();
      const count = await entries.count();
      for (let index = 0; index < count; index++) {
        await goBackTo(phone, appModules, address);
        await openMenu?.();
        const entry = entries.nth(index);
        const label = (await entry.getAttribute('aria-label')) ?? (await entry.innerText());
        // "2. Crew and times" → "Crew and times"
        const name = label.replace(/^\d+\. /, '').replace(/\s+/g, ' ');
        currentEntry = `${menu} > ${name} (${job})`;
        if (await entry.isDisabled()) continue;
        openedEntries.push(`${menu.split('&')[0]} > ${name}`);
        await activate(entry);
        await page
          .waitForFunction(
            ({ appModules, address }) =>
              appModules.navigate.getCurrent() !== address || document.querySelector('.layer'),
            { appModules, address },
            POLLING,
          )
          .catch(() => Promise.reject(new Error(`${currentEntry} opens nothing`)));
        const openedAddress = (await waitUntilIdle(phone, appModules)).address;
        // Several entries open the same page with another title. Its accessibility is only checked once.
        const pageKey = `${openedAddress.replace(/&?(settitle|submenu)=[^&]*/g, '')} ${job}`;
        const pageFaults = await findFaults(phone, !checkedPages.has(pageKey));
        faults.push(...pageFaults.map((fault) => `${currentEntry}: ${fault}`));
        checkedPages.add(pageKey);
      }
      await goBackTo(phone, appModules, address);
    }

    for (const job of ['', 'R10234']) {
      // The steps make the journey faster: with thousands of actions in one step, the test runner becomes slow.
      await test.step(job || 'without a job', async () => {
        await checkEntries('GlobalFooter', job, page.locator('.mainFooter button'));
        await checkEntries('Menu', job, page.locator('.drawerList button'), () => activate(phone.button('Menu')));
        for (const menu of menus) await checkEntries(menu, job, page.locator('#menuMenu :is(button.tile, .taskTitle)'));
      });
    }
    expect.soft(faults).toEqual([]);
    expect(await findUnopenedEntries(office, openedEntries)).toEqual([]);
  });
}
