import type { Locator } from '@playwright/test';
import { barriersOf } from './support/barriers';
import { expect, type Office, type Phone, test } from './support/phone';

const sizes = { phone: { width: 390, height: 844 }, tablet: { width: 1024, height: 768 } };
const menus = ['Daily&type=List', 'Jobs', 'Jobs&menumode=Daily', 'Client', 'Warehouse', 'Tools'];

/** Hundreds of doors open at once, most of them: a tenth of a second of waiting for each would add up to minutes. */
const often = { intervals: [20] };

const addressOf = async (phone: Phone) => (await phone.tavu()).evaluate(({ navigate }) => navigate.getCurrent());

/** What is wrong with the page on screen, as far as any page can be judged. */
async function faultsOf({ page }: Phone, isNew: boolean): Promise<string[]> {
  await expect(page.locator('.busy')).toBeHidden();
  const shown = page.locator('.page:not([hidden])');
  await expect(shown).not.toHaveText('');
  const hasFailed = await page.getByRole('alertdialog', { name: /went wrong|Oops|not opened|Nothing to open/ }).count();
  await page.evaluate(() =>
    document.getAnimations().forEach((one) => void (one.effect?.getTiming().iterations === 1 && one.finish())),
  );
  const tooWide = await page
    .locator('html, body, .page, .pane, .sheetBody')
    .evaluateAll((boxes) =>
      boxes.filter((box) => box.scrollWidth > box.clientWidth + 1).map((box) => box.className || box.localName),
    );
  return [
    ...tooWide.map((box) => `${box} is wider than the screen`),
    ...(hasFailed ? ['says that it failed'] : []),
    ...(isNew ? await barriersOf(page) : []),
  ];
}

/** The office's menu entries that are not among those opened: a menu that shows nothing has no faults either. */
async function missed(office: Office, opened: string[]): Promise<string[]> {
  return (await office.rows('Code'))
    .filter(({ ctype, cdefault }) => ctype === 'Menu' && cdefault !== 'Heading')
    .map(({ cprogram, cdesc }) => `${cprogram} > ${cdesc}`)
    .filter((entry) => !opened.some((door) => door.startsWith(entry)));
}

async function closeLayers(phone: Phone): Promise<void> {
  const layers = phone.page.locator('.layer');
  while (await layers.count()) {
    const top = await layers.last().elementHandle();
    await phone.goBack();
    await top?.waitForElementState('hidden');
  }
}

/** What a page opens by itself is closed first; then one press has to be enough. Some ask a question as they go. */
async function goBackTo(phone: Phone, address: string): Promise<void> {
  await closeLayers(phone);
  if ((await addressOf(phone)) !== address) await phone.goBack();
  await expect.poll(() => addressOf(phone), often).toBe(address);
  await expect(phone.page.locator('.busy')).toBeHidden();
  await closeLayers(phone);
}

for (const [user, size] of [
  ['JS', 'phone'],
  ['JS', 'tablet'],
  ['KB', 'phone'],
  ['KB', 'tablet'],
] as const) {
  test(`every entry of every menu opens without a network: ${user} on a ${size}`, async ({ phone, page, office }) => {
    await office.changeCode('ClientPasswordLock', { ckeyaction: '' });
    await office.changeCode('Mode', { ckeyaction: 'Beta' });
    test.setTimeout(1_500_000);
    const faults: string[] = [];
    let door = '';
    page.on('pageerror', (error) => faults.push(`${door}: ${error.message}`));
    page.on('console', (line) => {
      const isError = line.type() === 'error' && !line.text().includes('ERR_INTERNET_DISCONNECTED');
      if (isError) faults.push(`${door}: ${line.text()}`);
    });
    await page.setViewportSize(sizes[size]);
    await phone.startWork(user, { remember: true });
    await page.waitForFunction(() => navigator.serviceWorker.controller);
    await phone.offline(true);
    await page.reload();
    await phone.seeTodaysWork();

    // A tap finds what lies covered or out of reach, a key what can't be had without a finger.
    const use = (control: Locator) => (user === 'KB' ? control.tap() : control.press('Enter'));
    const judged = new Set<string>();
    const opened: string[] = [];
    async function tryAll(menu: string, job: string, entries: Locator, reach?: () => Promise<void>): Promise<void> {
      await phone.open(menus.includes(menu) ? `menu.html?menu=${menu}` : 'backup.html', { job });
      await expect(page.locator('.busy')).toBeHidden();
      const address = await addressOf(phone);
      await reach?.();
      const count = await entries.count();
      for (let place = 0; place < count; place++) {
        await goBackTo(phone, address);
        await reach?.();
        const entry = entries.nth(place);
        const label = (await entry.getAttribute('aria-label')) ?? (await entry.innerText());
        const name = label.replace(/^\d+\. /, '').replace(/\s+/g, ' ');
        door = `${menu} > ${name} (${job})`;
        if (await entry.isDisabled()) continue;
        opened.push(`${menu.split('&')[0]} > ${name}`);
        await use(entry);
        await expect
          .poll(async () => (await addressOf(phone)) !== address || (await page.locator('.layer').count()) > 0, {
            ...often,
            message: door,
          })
          .toBe(true);
        // Several doors lead to one page: once is enough for the slow check.
        const seen = `${(await addressOf(phone)).replace(/&?(settitle|submenu)=[^&]*/g, '')} ${job}`;
        faults.push(...(await faultsOf(phone, !judged.has(seen))).map((fault) => `${door}: ${fault}`));
        judged.add(seen);
      }
      await goBackTo(phone, address);
    }

    for (const job of ['', 'R10234']) {
      await tryAll('GlobalFooter', job, page.locator('.mainFooter button'));
      await tryAll('Menu', job, page.locator('.drawerList button'), () => use(phone.button('Menu')));
      for (const menu of menus) await tryAll(menu, job, page.locator('#menuMenu :is(button.tile, .taskTitle)'));
    }
    expect.soft(faults).toEqual([]);
    expect(await missed(office, opened)).toEqual([]);
  });
}
