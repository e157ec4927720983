/*
 * Drives the phone's timesheet, expense, resource and diary pages in a browser and checks what
 * they show, often together with the rows stored in the office. A test acts through phone and page
 * on the same screen, while office prepares settings and faults and reads rows. The steps of a
 * test build on each other, so lines that were added or edited early are what later steps look
 * for.
 */
import { expect, type Phone, test } from '../support/phone';

const line = ({ page }: Phone, name: string) => page.locator('#timesheetList .row').filter({ hasText: name });
const field = ({ page }: Phone, name: string) => page.getByRole('dialog').getByLabel(name, { exact: true });
/**
 * Dialogs can be stacked, and last() takes the one that comes last in the page. A string matches
 * any part of a button's name, so callers pass an anchored pattern such as /^Add/ where that is
 * too loose.
 */
const dialogButton = ({ page }: Phone, name: string | RegExp) =>
  page.getByRole('dialog').last().getByRole('button', { name });

/** The form only uses the time when the field loses the focus. */
async function enterTime(phone: Phone, name: string, time: string): Promise<void> {
  await field(phone, name).fill(time);
  await field(phone, name).blur();
}

test('the hours of a night shift are right, can be copied to the whole crew, and arrive in the office', async ({
  phone,
  page,
  office,
}) => {
  await phone.open('timesheet.html?isJob=true', { job: 'R10234' });
  await line(phone, 'Jo Smith').click();
  await phone.tap('Edit');
  await enterTime(phone, 'Start', '22:00');
  await enterTime(phone, 'Finish', '02:00');
  await phone.tap('OK');
  await phone.tap('Break +');
  await phone.tap('Break +');
  // From 22:00 to 02:00 is 4 hours across midnight. Two taps on the break button take off 15
  // minutes each, which leaves 3 hours 30 minutes, shown as 3.30 and not as a decimal.
  await expect(field(phone, 'Actual')).toHaveValue('3.30');
  await phone.tap('Save');
  await phone.tap('Update');
  await expect(line(phone, 'Pack and uplift')).toContainText(/22:00\s+0.30\s+02:00\s+3.30/);

  await phone.tap('Add');
  await dialogButton(phone, /Pack and uplift/).click();
  await phone.tap('Select');
  await expect(dialogButton(phone, 'Karim Bell')).toBeHidden();
  await page.locator('#addResourceList .row').first().click();
  await dialogButton(phone, /^Add/).click();
  await expect(page.getByRole('dialog')).toBeHidden();
  await line(phone, 'Jo Smith').click();
  await phone.tap('Edit');
  await expect(field(phone, 'Actual')).toHaveValue('3.30');
  await phone.tap('Cancel');
  await phone.tap('Copy');
  await phone.tap('Copy to All Records');
  await phone.tap('Yes');
  await expect(line(phone, 'Karim Bell')).toContainText('3.30');

  expect(await phone.send()).toBe(true);
  const crew = (await office.readRows('Remcost')).filter(({ ddid, rctype }) => ddid === '3001' && rctype === 'Labour');
  // The office stores decimal hours, so 3.30 on the phone is 3.5 here. Number() makes trailing
  // zeros such as 3.50 irrelevant. Exactly three labour rows must have the copied start and hours.
  expect(crew.map(({ rcstart, rcact }) => `${rcstart} ${Number(rcact)}`)).toEqual(Array(3).fill('22:00 3.5'));
});

test('the customer gets one text message when the crew saves its start, even if the first try fails', async ({
  phone,
  page,
  office,
}) => {
  await office.editCode('SendSMSOnDiaryEdit', { ckeyaction: '0700', ccomments: 'We are with you at <StartTime>.' });
  await phone.open('timesheet.html?isJob=true', { job: 'R10234' });
  // Saving raises a question, which has to be closed before the page can be used again; Cancel
  // declines it. Each call saves the same start, 09:15, which the checks for duplicate messages
  // rely on.
  const saveStart = async () => {
    await line(phone, 'Karim Bell').click();
    await phone.tap('Edit');
    await enterTime(phone, 'Finish', '09:15');
    await enterTime(phone, 'Start', '09:15');
    await phone.tap('Save');
    await page.getByRole('alertdialog').getByRole('button', { name: 'Cancel' }).click();
  };
  await phone.stopTimers();
  await office.simulateFault({ error: 'FALSE No credit' });
  await saveStart();
  await phone.tap('Try again');
  const readTextMessages = async () =>
    (await office.readRows('Chat')).filter(({ chmessage }) => chmessage?.includes('with you at 09:15'));
  await expect.poll(readTextMessages).toHaveLength(1);
  await saveStart();
  // Sending first gives a second message the chance to arrive. Otherwise the count could be 1 just
  // because nothing has been sent yet.
  await phone.send();
  expect(await readTextMessages()).toHaveLength(1);

  // If the job gets another phone number, the same message is sent to that one, too.
  await (await phone.appModules()).evaluate(({ removal, current }) =>
    removal.save({ tableID: current.removal.tableID, rfmobile: '07700 900999' }),
  );
  await saveStart();
  await expect.poll(readTextMessages).toHaveLength(2);
  expect((await readTextMessages()).map(({ chddid }) => chddid)).toEqual(['3001', '3001']);
});

test('a training belongs to no job, and expenses and resources are added to their lists', async ({
  phone,
  page,
  office,
}) => {
  await phone.open('timesheet.html', { job: 'R10234' });
  await phone.tap('Add');
  await dialogButton(phone, 'Training').click();
  await expect(line(phone, 'Training')).not.toContainText('R10234');

  await phone.open('expense.html');
  await phone.tap('Add');
  await dialogButton(phone, /^Expense:/).click();
  await page.getByRole('dialog').last().locator('.row').first().click();
  await field(phone, 'Value').fill('5.01');
  await phone.tap('Save');
  await expect(page.locator('#expenseList')).toContainText('5.01');
  expect(await phone.send()).toBe(true);
  expect(await office.readRows('Remcost')).toContainEqual(
    expect.objectContaining({ rctype: 'Expense', rcactcost: '5.01', inid: '501', payid: '104' }),
  );

  await phone.open('resources.html');
  await phone.tap('Packing');
  await phone.tap('Add');
  await dialogButton(phone, /^\s*Packing\s*$/).click();
  const carton = page.locator('#addResourceList .row').filter({ hasText: 'Wardrobe carton' });
  await carton.click();
  await dialogButton(phone, /^Wardrobe carton \+/).click();
  const listedCartons = page.locator('#resourceList .row').filter({ hasText: 'Wardrobe carton' });
  // count() reads at once and does not wait, so it has to run before the cartons are added. The
  // tap on the carton and the tap on its plus button make two, and each becomes a row of its own.
  const countBefore = await listedCartons.count();
  await dialogButton(phone, /^Add/).click();
  await expect(listedCartons).toHaveCount(countBefore + 2);
});

test('times that are edited for a diary entry are copied to its crew, also with the 12-hour clock', async ({
  phone,
  page,
  office,
}) => {
  await office.editCode('Use24HourTime', { ckeyaction: 'No' });
  await office.editCode('StopDiaryCompletion', { ctype: 'Setting', ccode: 'StopDiaryCompletion', ckeyaction: 'Yes' });
  // Both entries of the job are today, and the crew works on the delivery.
  const delivery = (await office.readRows('Diary')).find(({ ddid }) => ddid === '3007');
  const packing = (await office.readRows('Diary')).find(({ ddid }) => ddid === '3001');
  await office.editRow('Diary', { ...delivery, dddate: packing?.dddate ?? '', dddateiso: packing?.dddateiso ?? '' });
  await phone.open('diarySearch.html?call=daily');
  const entry = page.getByRole('listitem').filter({ hasText: 'Keys are with the neighbour' });
  await entry.getByRole('button', { name: 'Start', exact: true }).click();
  await phone.expectPage('Jobs');

  await phone.open('timesheet.html?isJob=true');
  await line(phone, 'Pack and uplift').click();
  await phone.tap('Edit');
  await expect(field(phone, 'Finish')).toHaveAttribute('type', 'time');
  // A time input takes its value as 24-hour HH:mm whatever clock the page displays, so 12:50 is
  // ten to one in the afternoon.
  await enterTime(phone, 'Finish', '12:50');
  await phone.tap('Finish +');
  await phone.tap('Break +');
  await phone.tap('Save');
  // From 8:00 to 13:00 is 5 hours, and a break of 15 minutes leaves 4.45. The edit was made on the
  // line of the diary entry, so these values on Karim Bell's line show the copy.
  await expect(line(phone, 'Karim Bell')).toContainText(/8:00 AM\s+0.15\s+1:00 PM\s+4.45/);
  // Although the other entry was edited, the crew still works on the delivery.
  expect(await (await phone.appModules()).evaluate(({ current }) => current.diary.ddid)).toBe('3007');

  // The dialog has only one entry, which is selected already. A tap on it must not unselect it.
  await phone.tap('Add');
  await page.locator('#timesheetDiaryList .row').click();
  await phone.tap('Select');
  await dialogButton(phone, 'Ann Brown').click();
  await dialogButton(phone, /^Add/).click();
  // Given an array, toHaveText demands exactly two matching rows in this order, so the delivery
  // comes before the person added to it.
  await expect(page.locator('#timesheetList .row').filter({ hasText: /Delivery|Ann Brown/ })).toHaveText([
    /Delivery/,
    /Ann Brown/,
  ]);
});
