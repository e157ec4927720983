import { expect, type Phone, test } from '../support/phone';

const job = 'R10234';

async function shoot(phone: Phone, address: string, prepare?: () => Promise<unknown>): Promise<string> {
  await phone.open(address, { job });
  await expect(phone.page.locator('.busy')).toBeHidden();
  await prepare?.();
  const picture = await phone.page.screenshot({ animations: 'disabled' });
  return `<img src="data:image/png;base64,${picture.toString('base64')}">`;
}

async function layOut({ page }: Phone, pictures: string[], name: string): Promise<void> {
  const sheet = await page.context().newPage();
  const style =
    'div { display: flex; gap: 20px; padding: 20px; width: max-content; background: #dfe6ec } img { border-radius: 16px }';
  await sheet.setContent(`<style>${style}</style><div>${pictures.join('')}</div>`);
  await sheet.locator('div').screenshot({ path: `docs/${name}.png` });
  await sheet.close();
}

test('the pictures of the README', async ({ phone, page }) => {
  await phone.startWork('KB');
  await phone.expectAllSent();
  const onPhone = [
    await shoot(phone, 'diarySearch.html?call=daily'),
    await shoot(phone, 'inventory.html', () => page.getByText('Sideboard').first().click()),
    await shoot(phone, 'checkList.html', async () => {
      await page.getByText('1. Loading').click();
      await expect(page.getByText('(8 of 35)')).toBeVisible();
    }),
    await shoot(phone, 'timesheet.html?isJob=true'),
  ];
  await layOut(phone, onPhone, 'phone');

  await page.setViewportSize({ width: 1024, height: 768 });
  const onTablet = [
    await shoot(phone, 'inventory.html'),
    await shoot(phone, 'reports.html?isJob=true&report=JobSummary', () =>
      expect(page.locator('#reportView table').first()).toBeVisible(),
    ),
  ];
  await layOut(phone, onTablet, 'tablet');
});
