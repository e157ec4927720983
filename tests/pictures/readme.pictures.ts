/*
 * Photographs pages of one job and saves them in two rows, one in the size of a phone and one in
 * that of a tablet. Each screenshot becomes an image tag with its data inside; the tags of a row
 * are then put on an empty page, and that page is photographed in turn.
 */
import { expect, type Phone, test } from '../support/phone';

const JOB = 'R10234';

async function takePicture(phone: Phone, address: string, prepare?: () => Promise<unknown>): Promise<string> {
  await phone.open(address, { job: JOB });
  await expect(phone.page.locator('.busy')).toBeHidden();
  // Runs once the page is no longer busy, so that its taps find the loaded content.
  await prepare?.();
  const picture = await phone.page.screenshot({ animations: 'disabled' });
  return `<img src="data:image/png;base64,${picture.toString('base64')}">`;
}

async function savePicturesInRow({ page }: Phone, pictures: string[], fileName: string): Promise<void> {
  // A page of its own leaves the phone's page as it is for the next pictures.
  const emptyPage = await page.context().newPage();
  const style =
    'div { display: flex; gap: 20px; padding: 20px; width: max-content; background: #dfe6ec } img { border-radius: 16px }';
  // With max-content, the row becomes as wide as its pictures instead of squeezing them into the
  // window.
  await emptyPage.setContent(`<style>${style}</style><div>${pictures.join('')}</div>`);
  await emptyPage.locator('div').screenshot({ path: `docs/${fileName}.png` });
  await emptyPage.close();
}

// This is no test: it takes the pictures for the README.
test('the pictures of the README', async ({ phone, page }) => {
  await phone.startWork('KB');
  await phone.expectAllSent();
  // The pictures are taken one after the other, because they all use the same page.
  const phonePictures = [
    await takePicture(phone, 'diarySearch.html?call=daily'),
    await takePicture(phone, 'inventory.html', () => page.getByText('Sideboard').first().click()),
    await takePicture(phone, 'checkList.html', async () => {
      await page.getByText('1. Loading').click();
      await expect(page.getByText('(8 of 35)')).toBeVisible();
    }),
    await takePicture(phone, 'timesheet.html?isJob=true'),
  ];
  await savePicturesInRow(phone, phonePictures, 'phone');

  // Only now, since the pictures above need the size of the phone.
  await page.setViewportSize({ width: 1024, height: 768 });
  const tabletPictures = [
    await takePicture(phone, 'inventory.html'),
    await takePicture(phone, 'reports.html?isJob=true&report=JobSummary', () =>
      expect(page.locator('#reportView table').first()).toBeVisible(),
    ),
  ];
  await savePicturesInRow(phone, tabletPictures, 'tablet');
});
