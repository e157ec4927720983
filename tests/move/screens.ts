import type { Phone } from '../support/phone';
import { accountOn, materialsOn, timesOn } from './bookings';
import { checksOn } from './checks';
import { fromTasks } from './common';
import { inventoryOn } from './inventory';
import { diaryOn, jobsOn } from './jobs';
import { questionsOn } from './questions';
import { reportsOn } from './reports';
import { syncOn } from './sync';

/** Somebody with a phone in his hand, and the screens that he works with. */
export const holding = (phone: Phone) => ({
  phone,
  openTask: (task: string) => fromTasks(phone, task),
  account: accountOn(phone),
  checks: checksOn(phone),
  diary: diaryOn(phone),
  inventory: inventoryOn(phone),
  jobs: jobsOn(phone),
  materials: materialsOn(phone),
  questions: questionsOn(phone),
  reports: reportsOn(phone),
  sync: syncOn(phone),
  times: timesOn(phone),
});
