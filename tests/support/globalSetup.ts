import { chromium, type FullConfig } from '@playwright/test';
import { delayServiceWorker } from './app';
import { saveDeviceState } from './deviceState';
import { Phone } from './phone';
import { serve } from './serve';

/** Signs the practice users in, once for all journeys. */
export default async function prepare({ projects }: FullConfig): Promise<void> {
  const [{ address, close }, browser] = await Promise.all([serve(), chromium.launch(projects[0]?.use.launchOptions)]);
  const signIn = async (user: string) => {
    const context = await browser.newContext({ baseURL: address });
    await context.addInitScript(delayServiceWorker);
    const page = await context.newPage();
    const phone = new Phone(page);
    await phone.startWork(user, { remember: true });
    await phone.expectAllSent();
    await phone.stopTimers();
    await saveDeviceState(page, user);
  };
  // Where that fails, each journey signs in by itself, and says what is wrong.
  await Promise.allSettled(['JS', 'KB'].map(signIn));
  await Promise.all([browser.close(), close()]);
}
