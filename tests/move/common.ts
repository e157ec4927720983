import type { Locator } from '@playwright/test';
import { expect, type Phone } from '../support/phone';

export const topDialog = ({ page }: Phone): Locator => page.getByRole('dialog').last();

export const field = (phone: Phone, label: string): Locator => topDialog(phone).getByLabel(label, { exact: true });

export const rowWithText = ({ page }: Phone, text: string): Locator =>
  page.getByRole('listitem').filter({ hasText: text });

export const pressButton = (within: Locator, name: string): Promise<void> =>
  within.getByRole('button', { name, exact: true }).click();

/** Fills a form's field from its list. */
export async function pickFromList(phone: Phone, label: string, choice: string): Promise<void> {
  await phone.page.getByRole('button', { name: new RegExp(`^${label}:`) }).click();
  await topDialog(phone).getByText(choice, { exact: true }).click();
}

/** A form closes when what it holds is stored. */
export async function tapSave(phone: Phone): Promise<void> {
  await phone.tap('Save');
  await expect(phone.page.getByRole('dialog')).toHaveCount(0);
}

export async function openFromDrawer(phone: Phone, entry: string): Promise<void> {
  await phone.tap('Menu');
  await phone.tap(entry);
}

export async function openFromJobMenu(phone: Phone, entry: string): Promise<void> {
  await openFromDrawer(phone, 'Job Menu');
  await phone.tap(entry);
}

/** Opens a task of the diary entry at work, whatever its number is on this visit. */
export async function openTask(phone: Phone, task: string): Promise<void> {
  await openFromDrawer(phone, 'Job Tasks');
  await phone.page.getByRole('button', { name: new RegExp(`^\\d+\\. ${task}$`) }).click();
}
