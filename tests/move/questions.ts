/*
 * Fills in questionnaires, both those of the crew and those that a customer answers and signs on
 * the same phone. A question is found by the exact name of its group, and its controls are looked
 * up only inside it, so equal choices of other questions don't interfere. Customer pages end with
 * finish and then leaveCustomerPages, which leads back to the home page.
 */
import { sign } from '../support/media';
import { expect, type Phone } from '../support/phone';
import { openTask, pressButton } from './common';

export function questionsScreen(phone: Phone) {
  const { page } = phone;
  const question = (name: string) => page.getByRole('group', { name, exact: true });

  async function answer(name: string, choice: string): Promise<void> {
    await pressButton(question(name), choice);
    // Waits until the choice is marked as pressed, so that the next step doesn't overtake it.
    await expect(question(name).getByRole('button', { name: choice, exact: true, pressed: true })).toBeVisible();
  }

  /** Taps on entries of the question's list or on keys of its keypad, such as "4", "2" and "OK". */
  async function pick(name: string, ...texts: string[]): Promise<void> {
    await question(name).locator('.pick').click();
    for (const text of texts) await page.locator('.layer').getByText(text, { exact: true }).last().click();
    // "OK" only confirms and is never shown, so "4", "2" and "OK" have to result in "42".
    await expect(question(name)).toContainText(texts.filter((text) => text !== 'OK').join(''));
  }

  return {
    answer,
    pick,
    write: (name: string, text: string) => question(name).getByRole('textbox').fill(text),
    // This is a plain click, so a switch that is on already would go off.
    switchOn: (name: string) => question(name).getByRole('switch').click(),

    async openVehicleCheck(): Promise<void> {
      await phone.tap('Today');
      await phone.tap('1. Vehicle check');
    },

    async handToCustomer(questionnaire: string): Promise<void> {
      await openTask(phone, 'Walkthrough');
      await phone.tap(questionnaire);
    },

    async signAsCustomer(): Promise<void> {
      await phone.tap('Sign here');
      await sign(phone);
    },

    async finish(): Promise<void> {
      await phone.tap('Finish Review');
      await expect(page.getByRole('heading', { name: 'Review Complete' })).toBeVisible();
    },

    /** The app asks for the password of the crew, because a customer has the phone. */
    async leaveCustomerPages(password: string): Promise<void> {
      // Leads to the password dialog first, not to the home page.
      await phone.tap('Home');
      await page.getByRole('alertdialog').getByRole('textbox').fill(password);
      await phone.tap('Ok');
      await phone.expectPage('Home');
    },
  };
}
