import { chromium } from '@playwright/test';
import { browserOptions } from '../../tools/chromium.mjs';
import { Phone } from './phone';
import { keepDevice } from './prepared';
import { serve } from './serve';

/** Signs the practice users in, once for all journeys. */
export default async function prepare(): Promise<void> {
  const [{ address, close }, browser] = await Promise.all([serve(), chromium.launch(browserOptions())]);
  const signIn = async (user: string) => {
    const page = await (await browser.newContext({ baseURL: address })).newPage();
    const phone = new Phone(page);
    await phone.startWork(user, { remember: true });
    await phone.seeAllSent();
    await phone.stopTimers();
    await keepDevice(page, user);
  };
  // Where that fails, each journey signs in by itself, and says what is wrong.
  await Promise.allSettled(['JS', 'KB'].map(signIn));
  await Promise.all([browser.close(), close()]);
}
