import { isWithCustomer } from '#core/navigation/history/clientLock';
import { type DynamicModalField, dynamicModal, type FieldLookup, lookupOver } from '#core/toolkit/editor/dynamicModal';
import { invoice } from '#records/account/invoice';
import { diary } from '#records/diary/diary';
import { remcost } from '#records/items/remcost';
import { measures } from '#session/formats/measures';
import { choicesIn, defaultsOf, jobAtHand, type Parameters, type ReportParamLine } from './paramLines';

const isVisit = ({ list }: ReportParamLine): boolean => !!list?.includes('ddid');

async function visits() {
  const entries = await diary.getByRp(jobAtHand());
  return entries.map(({ ddid, dddesc, ddassigned, dddate, ddtime }) => ({
    ddid,
    dddesc,
    when: `${ddassigned} ${dddate} ${measures.clock(ddtime)}`,
  }));
}

async function choices(list: string): Promise<string[]> {
  const rp = jobAtHand();
  if (list === '{checkTypes}') return rp ? choicesIn(await remcost.getCheckTypes(rp)) : [];
  if (list.includes('<')) return (await invoice.getByRp(rp)).map(({ indesc }) => indesc);
  return choicesIn(list);
}

function lookupOf(list: string): FieldLookup<Parameters> {
  if (list.includes('ddid'))
    return lookupOver(visits, { column: 'ddid', short: 'ddid', line: 'dddesc', subline: 'when' });
  if (list.includes('{') && list !== '{checkTypes}') {
    return { filter: list.replace('{', '').replace('}', ''), column: 'cdesc', line: 'cdesc' };
  }
  return lookupOver(async () => (await choices(list)).map((cdesc) => ({ cdesc })), { column: 'cdesc' });
}

/** Answers nothing after "Cancel". */
export async function askParameters(title: string, lines: readonly ReportParamLine[]): Promise<Parameters | undefined> {
  const field = (line: ReportParamLine): DynamicModalField<Parameters> => ({
    text: line.label,
    value: line.key,
    group: 'Parameters',
    hidden: !line.label,
    // The visits offered are those of the current job, and a customer has no business with another.
    disabled: line.key === 'rp' && (isWithCustomer() || lines.some(isVisit)),
    lookup: line.list === undefined ? undefined : lookupOf(line.list),
    validate: { req: line.list === undefined ? line.key.includes('object') : isVisit(line) },
  });
  const item = defaultsOf(lines);
  const answer = await dynamicModal.open<Parameters>({ title, item, values: lines.map(field), buttons: { run: true } });
  return answer && Object.fromEntries(lines.map(({ key }) => [key, answer.row[key] ?? item[key] ?? '']));
}
