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

async function readTodaysVehicles(): Promise<Set<string>> {
  const today = dates.workDay();
  // "O" is the diary of operations.
  const diaryEntries = await diary.get({ dateField: 'dddateiso', start: today, end: today, diary: 'O' });
  const ownEntries = diaryEntries.filter((entry) => entry.ddid && isAssignedToUser(entry));
  const vehicles = await Promise.all(
    ownEntries.map(({ ddid: entryId }) => remcost.get({ type: 'Vehicle', ddid: entryId, dateiso: today })),
  );
  const vehicleNumbers = vehicles.flat().map(({ rcno: vehicleNumber }) => vehicleNumber);
  return new Set([storage.get('loginVehicle') ?? '', ...vehicleNumbers].filter(Boolean));
}

async function readVehicleList(): Promise<ReferenceData[]> {
  const [ownNumbers, vehicles] = await Promise.all([readTodaysVehicles(), code.getByType('Vehicle')]);
  const findVehicle = (wantedNumber: string) => vehicles.find(({ cnumber: number }) => number === wantedNumber);
  const ownVehicles = [...ownNumbers].flatMap((number) => findVehicle(number) ?? []);
  const otherVehicles = vehicles
    .filter((vehicle) => !ownVehicles.includes(vehicle))
    .sort((a, b) => a.cdesc.localeCompare(b.cdesc));
  return [...ownVehicles.map((vehicle) => ({ ...vehicle, highlightRow: 'true' })), ...otherVehicles];
}

/** Returns undefined if the user cancels. */
export async function chooseFromLookup(question: ReferenceRow): Promise<string | undefined> {
  const { cprogram: listName, cprogramtype: answerColumn, cdesc: questionText } = question;
  const column = (answerColumn || undefined) as LookupEntries['result'];
  const choice = await globalLookup.pick({
    kind: listName,
    rows: listName === 'Vehicle' ? await spinner.showDuring(readVehicleList) : undefined,
    title: questionText,
    line: 'cdesc',
    subline: 'cnumber',
    result: column ?? 'ccode',
    sort: column,
    extrasearch: ['cbranch', 'cshowbrch'],
  });
  return choice?.value;
}
