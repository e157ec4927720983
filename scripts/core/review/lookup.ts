import { globalLookup, type LookupEntries } from '#core/toolkit/lookup/globalLookup';
import { spinner } from '#core/view/dialogs/spinner';
import type { Code } from '#database/rows';
import { storage } from '#device/storage';
import { code } from '#records/codes/code';
import { isAssignedToUser } from '#records/diary/assigned';
import { diary } from '#records/diary/diary';
import { remcost } from '#records/items/remcost';
import { dates } from '#session/formats/dates';
import type { CodeRow } from '#session/rows';

/** Returns the numbers of the user's vehicles: the one that they have signed in with, and those of their work today. */
async function readTodaysVehicles(): Promise<Set<string>> {
  const today = dates.workDay();
  // "O" is the diary of the crews.
  const entries = await diary.get({ dateField: 'dddateiso', start: today, end: today, diary: 'O' });
  const ownEntries = entries.filter((entry) => entry.ddid && isAssignedToUser(entry));
  const vehicleLines = await Promise.all(
    ownEntries.map(({ ddid }) => remcost.get({ type: 'Vehicle', ddid, dateiso: today })),
  );
  const vehicleNumbers = vehicleLines.flat().map(({ rcno }) => rcno);
  return new Set([storage.get('loginVehicle') ?? '', ...vehicleNumbers].filter(Boolean));
}

/** Returns all vehicles for a list. The user's own are highlighted at its top. */
async function readVehicleList(): Promise<Code[]> {
  const [ownNumbers, vehicles] = await Promise.all([readTodaysVehicles(), code.getByType('Vehicle')]);
  const ownVehicles = [...ownNumbers].flatMap((number) => vehicles.find(({ cnumber }) => cnumber === number) ?? []);
  const otherVehicles = vehicles
    .filter((vehicle) => !ownVehicles.includes(vehicle))
    .sort((a, b) => a.cdesc.localeCompare(b.cdesc));
  return [...ownVehicles.map((vehicle) => ({ ...vehicle, highlightRow: 'true' })), ...otherVehicles];
}

/**
 * Lets the user choose the answer of a question from a list of the office, such as the vehicles. Returns undefined if
 * they cancel. `cprogram` names the list, `cprogramtype` the column that is stored as the answer.
 */
export async function chooseFromLookup(questionCode: CodeRow): Promise<string | undefined> {
  const { cprogram: listName, cprogramtype, cdesc: questionText } = questionCode;
  const column = (cprogramtype || undefined) as LookupEntries['result'];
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
