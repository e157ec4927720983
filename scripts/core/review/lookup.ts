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

/** The numbers of the vehicle that the user signed in with, and of those on his work of today. */
async function todaysVehicles(): Promise<Set<string>> {
  const dateiso = dates.workDay();
  const entries = await diary.get({ dateField: 'dddateiso', start: dateiso, end: dateiso, diary: 'O' });
  const own = entries.filter((entry) => entry.ddid && isAssignedToUser(entry));
  const lines = await Promise.all(own.map(({ ddid }) => remcost.get({ type: 'Vehicle', ddid, dateiso })));
  return new Set([storage.get('loginVehicle') ?? '', ...lines.flat().map(({ rcno }) => rcno)].filter(Boolean));
}

/** All vehicles, the user's own first. */
async function vehicleList(): Promise<Code[]> {
  const [numbers, codes] = await Promise.all([todaysVehicles(), code.getByType('Vehicle')]);
  const own = [...numbers].flatMap((number) => codes.find(({ cnumber }) => cnumber === number) ?? []);
  const others = codes.filter((one) => !own.includes(one)).sort((a, b) => a.cdesc.localeCompare(b.cdesc));
  return [...own.map((one) => ({ ...one, highlightRow: 'true' })), ...others];
}

/** Lets the user pick the answer of a lookup question. */
export async function chooseFromLookup({ cprogram: kind, cprogramtype, cdesc }: CodeRow): Promise<string | undefined> {
  const column = (cprogramtype || undefined) as LookupEntries['result'];
  const picked = await globalLookup.pick({
    kind,
    rows: kind === 'Vehicle' ? await spinner.showDuring(vehicleList) : undefined,
    title: cdesc,
    line: 'cdesc',
    subline: 'cnumber',
    result: column ?? 'ccode',
    sort: column,
    extrasearch: ['cbranch', 'cshowbrch'],
  });
  return picked?.value;
}
