import { accountState, loadAccount } from '#forms/account/accountList';
import { loadMaterials, materialsState } from '#forms/materials/materialsList';
import { loadTimesheet, timesheetState } from '#forms/timesheet/timesheetList';
import { checkRecalc, getRecalculationMode } from '#records/items/materials/materials';

/** This job is small, so that it is quickly received for each test. */
export const SMALL_JOB = 'R10251';
/** The key of the diary entry at which both colleagues work on this job today. */
export const ENTRY_KEY = '3002';

export async function openTimesheet(): Promise<void> {
  timesheetState.isJob = true;
  await loadTimesheet();
}

export async function openMaterials(): Promise<void> {
  Object.assign(materialsState, { job: SMALL_JOB, diaryEntries: [] });
  await checkRecalc('show', getRecalculationMode(), 'true');
  await loadMaterials();
}

export async function openAccount(): Promise<void> {
  Object.assign(accountState, { job: SMALL_JOB, isCosting: false, currentGroup: '' });
  await loadAccount();
  accountState.currentGroup = accountState.invoices[0]?.ciinv ?? '';
}
