import { globalLookup, type LookupEntries } from '#core/toolkit/lookup/globalLookup';
import { spinner } from '#core/view/dialogs/spinner';
import type { ReferenceData } from '#database/rows';
import { storage } from '#device/storage';
import { code } from '#records/codes/code';
import { isAssignedToUser } from '#records/diary/assigned';
import { diary } from '#records/diary/diary';
import { remcost } from '#records/items/remcost';
import { dates } from '#session/formats/dates';
import type { ReferenceRow } from '#session/rows';

/**
 * Returns the numbers of the vehicles that the user drives today, such as "T7": the vehicle that they have selected at
 * the login, and the vehicles of today's appointments to which they are assigned.
 */
async function readTodaysVehicles(): Promise<Set<string>> {
  const today = dates.workDay();
  // "O" is the diary of the crews.
  const diaryEntries = await diary.get({ dateField: 'dddateiso', start: today, end: today, diary: 'O' });
  const ownEntries = diaryEntries.filter((entry) => entry.ddid && isAssignedToUser(entry));
  const vehicles = await Promise.all(
    ownEntries.map(({ ddid: entryId }) => remcost.get({ type: 'Vehicle', ddid: entryId, dateiso: today })),
  );
  const vehicleNumbers = vehicles.flat().map(({ rcno: vehicleNumber }) => vehicleNumber);
  return new Set([storage.get('loginVehicle') ?? '', ...vehicleNumbers].filter(Boolean));
}

/**
 * Returns the company's vehicles for a pick list. The vehicles that the user drives today are highlighted at the top of
 * the list. The others are sorted by name.
 */
async function readVehicleList(): Promise<ReferenceData[]> {
  const [ownNumbers, vehicles] = await Promise.all([readTodaysVehicles(), code.getByType('Vehicle')]);
  const findVehicle = (wantedNumber: string) => vehicles.find(({ cnumber: number }) => number === wantedNumber);
  const ownVehicles = [...ownNumbers].flatMap((number) => findVehicle(number) ?? []);
  const otherVehicles = vehicles
    .filter((vehicle) => !ownVehicles.includes(vehicle))
    .sort((a, b) => a.cdesc.localeCompare(b.cdesc));
  return [...ownVehicles.map((vehicle) => ({ ...vehicle, highlightRow: 'true' })), ...otherVehicles];
}

/**
 * Lets the user answer a question by selecting an entry of a pick list, such as a vehicle. Returns the answer, or
 * undefined if the user cancels.
 */
export async function chooseFromLookup(question: ReferenceRow): Promise<string | undefined> {
  const { cprogram: listName, cprogramtype: answerColumn, cdesc: questionText } = question;
  const column = (answerColumn || undefined) as LookupEntries['result'];
  const choice = await globalLookup.pick({
    kind: listName,
    rows: listName === 'Vehicle' ? await spinner.showDuring(readVehicleList) : undefined,
    title: questionText,
    line: 'cdesc', // the name of the entry
    subline: 'cnumber',
    result: column ?? 'ccode', // the column that becomes the answer
    sort: column,
    extrasearch: ['cbranch', 'cshowbrch'], // the user can also search for branches
  });
  return choice?.value;
}
