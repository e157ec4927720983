import { accountState, loadAccount } from '#forms/account/accountList';
import { loadMaterials, materialsState } from '#forms/materials/materialsList';
import { addResources } from '#forms/timesheet/adding';
import { loadTimesheet, timesheetState } from '#forms/timesheet/timesheetList';
import { code } from '#records/codes/code';
import { diary } from '#records/diary/diary';
import { checkRecalc, getRecalculationMode } from '#records/items/materials/materials';
import { remcost } from '#records/items/remcost';

/** This job is small, so that it is quickly received for each test. */
export const SMALL_JOB = 'R10251';
/** The key of the diary entry at which both colleagues work on this job today. */
export const ENTRY_KEY = '3002';

export async function openTimesheet(): Promise<void> {
  timesheetState.isJob = true;
  await loadTimesheet();
}

/** Returns the name of the person or vehicle, or undefined if they are already booked. */
export async function bookResource(inid: string): Promise<string | undefined> {
  await openTimesheet();
  if ((await remcost.get({ ddid: ENTRY_KEY, inid })).length) return undefined;
  const [resource] = await code.get({ type: 'Labour,Vehicle', code: inid });
  const [entry] = await diary.getByMid(ENTRY_KEY);
  await addResources([resource!], entry);
  return resource!.cdesc;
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
