import type { Phone } from '../support/phone';
import { expect, test } from '../support/phone';
import { typeByHand } from '../support/scanner';
import { tapQuickly } from '../support/taps';

const rows = ({ page }: Phone) => page.getByRole('dialog').getByRole('listitem');

test('the driver can select their vehicle from a list when they sign in', async ({ phone, office, page }) => {
  await office.editCode('VehicleLogin', { cvalue: 'Yes' });
  const { cnumber } = (await office.readRows('Code')).findLast(({ ctype }) => ctype === 'Vehicle')!;
  await phone.startWork();
  await phone.signOut();
  await phone.tap('Lookup');
  await page.getByRole('searchbox').fill(cnumber!.toLowerCase());
  await expect(rows(phone)).toHaveCount(1);
  await rows(phone).click();
  await expect(page.getByLabel('Vehicle', { exact: true })).toHaveValue(cnumber!);
});

test('the selected rows of a long list stay selected while the user scrolls, searches and jumps to a letter', async ({
  phone,
  page,
}) => {
  await phone.startWork();
  const selection = (await phone.appModules()).evaluate(({ globalLookup }) => {
    const rows = [...'ABMZ'].flatMap((letter) =>
      Array.from({ length: 60 }, (_, index) => ({ cdesc: `${letter}-${index}` })),
    );
    return globalLookup.pickMany({ rows, line: 'cdesc', result: 'cdesc', useAlpha: true });
  });
  const row = (text: string) => page.getByRole('dialog').getByText(text, { exact: true });
  await row('A-39').scrollIntoViewIfNeeded();
  await row('A-55').click();
  // No row begins with K, so the list shows the next letter.
  await phone.tap('K');
  await expect(row('M-0')).toBeInViewport();
  await row('M-0').click();
  await row('M-1').click();
  await page.getByRole('searchbox').fill('m-0');
  await expect(rows(phone).getByRole('img', { name: 'Selected' })).toBeVisible();
  await row('M-0').click();
  await phone.tap('Add');
  expect((await selection)?.values).toEqual(['A-55', 'M-1']);
});

test('"Refresh" in a list of locations finds one that the office has just added', async ({ phone, office, page }) => {
  await phone.startWork();
  await office.editRow('Code', { ctype: 'Location', ccode: 'C-07', cdesc: 'New bay', cbranch: 'HAL' });
  const selection = (await phone.appModules()).evaluate(({ globalLookup }) =>
    globalLookup.pick({ kind: 'Location', result: 'ccode', location: 'c-0' }),
  );
  await expect(page.getByText('Nothing found for "C-0".')).toBeVisible();
  await phone.tap('Refresh');
  await expect(rows(phone)).toHaveText([/C-07:\s*New bay/]);

  await page.getByRole('searchbox').fill('');
  await phone.tap('Refresh');
  await page.getByRole('alertdialog').getByRole('button', { name: 'OK' }).click();
  await rows(phone).filter({ hasText: 'Loading dock' }).click();
  expect(await selection).toMatchObject({ value: 'DOCK', row: { cdesc: 'Loading dock', clocation: '' } });
});

test('the keypad accepts taps and keys, and shows a decimal comma if the user has set one', async ({ phone, page }) => {
  await phone.startWork();
  const enteredNumber = (await phone.appModules()).evaluate(({ calc, setSetting }) => {
    setSetting('decimalseparator', 'COMMA');
    return calc.openCalc({ init: '12.5' });
  });
  await expect(page.getByLabel('Value')).toHaveText('12,5');
  for (const key of ['3', ',', '4', 'Step up']) await phone.tap(key);
  await typeByHand(page, '2');
  expect(await enteredNumber).toBe('3.52');
});

test('the keypad counts every digit of a fast user, even right after the tap that has opened it', async ({
  phone,
  page,
}) => {
  await phone.open('test.html');
  await phone.tap('Windows');
  await phone.tap('Form');
  await page.getByLabel('Quantity', { exact: true }).click();
  for (const digit of ['1', '2', '2']) await tapQuickly(phone.button(digit));
  await expect(page.getByRole('status', { name: 'Value' })).toHaveText('122');
});
