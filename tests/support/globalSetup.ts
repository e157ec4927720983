/*
 * Signs in two practice users at the same time, each in a separate browser context, and saves
 * their devices. The browser and server close even if a sign-in fails.
 */
import { chromium, type FullConfig } from '@playwright/test';
import { delayServiceWorker } from './app';
import { saveDeviceState } from './deviceState';
import { Phone } from './phone';
import { serve } from './serve';

/** See `deviceState.ts`. */
export default async function saveSignedInDevices({ projects }: FullConfig): Promise<void> {
  const [{ address, close }, browser] = await Promise.all([serve(), chromium.launch(projects[0]?.use.launchOptions)]);
  const signInAndSave = async (user: string) => {
    const context = await browser.newContext({ baseURL: address });
    await context.addInitScript(delayServiceWorker);
    const page = await context.newPage();
    // Without an office, `startWork` really signs in instead of restoring a saved device.
    const phone = new Phone(page);
    await phone.startWork(user, { remember: true });
    // Pending changes go out before the timers stop, so no sync alters the data during saving.
    await phone.expectAllSent();
    await phone.stopTimers();
    await saveDeviceState(page, user);
  };
  // If this fails, each journey signs in by itself, and its error says what is wrong.
  await Promise.allSettled(['JS', 'KB'].map(signInAndSave));
  await Promise.all([browser.close(), close()]);
}
