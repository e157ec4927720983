/*
 * Binds the screens to one phone, so that a test can write jo.inventory.add(...) without passing
 * the phone along. They all share that phone and its page, so an action starts from wherever the
 * previous one, even of another screen, has left off.
 */
import type { Phone } from '../support/phone';
import { accountScreen, materialsScreen, timesScreen } from './bookings';
import { checksScreen } from './checks';
import { openTask } from './common';
import { inventoryScreen } from './inventory';
import { diaryScreen, jobsScreen } from './jobs';
import { questionsScreen } from './questions';
import { reportsScreen } from './reports';
import { syncScreen } from './sync';

export const screensOf = (phone: Phone) => ({
  phone,
  openTask: (task: string) => openTask(phone, task),
  account: accountScreen(phone),
  checks: checksScreen(phone),
  diary: diaryScreen(phone),
  inventory: inventoryScreen(phone),
  jobs: jobsScreen(phone),
  materials: materialsScreen(phone),
  questions: questionsScreen(phone),
  reports: reportsScreen(phone),
  sync: syncScreen(phone),
  times: timesScreen(phone),
});
