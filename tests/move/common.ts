/*
 * Holds the small steps that the screens of the journeys share: finding fields and rows, choosing,
 * saving, and opening pages through the drawer. The locators search anew at each use, so they may
 * be created before their element appears.
 */
import type { Locator } from '@playwright/test';
import { expect, type Phone } from '../support/phone';

/**
 * Of several open dialogs, the last one in the document is taken as the top one.
 */
export const topDialog = ({ page }: Phone): Locator => page.getByRole('dialog').last();

export const field = (phone: Phone, label: string): Locator => topDialog(phone).getByLabel(label, { exact: true });

export const rowWithText = ({ page }: Phone, text: string): Locator =>
  page.getByRole('listitem').filter({ hasText: text });

export const pressButton = (parent: Locator, name: string): Promise<void> =>
  parent.getByRole('button', { name, exact: true }).click();

export async function pickFromList(phone: Phone, label: string, choice: string): Promise<void> {
  await phone.page.getByRole('button', { name: new RegExp(`^${label}:`) }).click();
  await topDialog(phone).getByText(choice, { exact: true }).click();
}

/** When the form has closed, its values are stored. */
export async function tapSave(phone: Phone): Promise<void> {
  await phone.tap('Save');
  // No dialog at all may remain, so this does not suit a form that was opened from another dialog.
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

/** The tasks are numbered, such as "3. Check Off". The number may be different at each diary entry. */
export async function openTask(phone: Phone, task: string): Promise<void> {
  await openFromDrawer(phone, 'Job Tasks');
  // The label becomes part of a pattern, so characters with a special meaning there would need
  // escaping.
  await phone.page.getByRole('button', { name: new RegExp(`^\\d+\\. ${task}$`) }).click();
}
