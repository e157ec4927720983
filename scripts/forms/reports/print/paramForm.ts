import { isDeviceWithCustomer } from '#core/navigation/history/clientLock';
import {
  createRowLookup,
  type DynamicModalField,
  dynamicModal,
  type FieldLookup,
} from '#core/toolkit/editor/dynamicModal';
import { invoice } from '#records/account/invoice';
import { diary } from '#records/diary/diary';
import { remcost } from '#records/items/remcost';
import { measures } from '#session/formats/measures';
import {
  defaultParameters,
  parseChoices,
  type ReportParameters,
  type ReportParamLine,
  reportedJobNumber,
} from './paramLines';

const isVisit = ({ list }: ReportParamLine): boolean => !!list?.includes('ddid');

async function visits() {
  const entries = await diary.getByRp(reportedJobNumber());
  return entries.map(({ ddid, dddesc, ddassigned, dddate, ddtime }) => ({
    ddid,
    dddesc,
    when: `${ddassigned} ${dddate} ${measures.displayTime(ddtime)}`,
  }));
}

async function choices(list: string): Promise<string[]> {
  const rp = reportedJobNumber();
  if (list === '{checkTypes}') return rp ? parseChoices(await remcost.getCheckTypes(rp)) : [];
  if (list.includes('<')) return (await invoice.getByRp(rp)).map(({ indesc }) => indesc);
  return parseChoices(list);
}

function lookupOf(list: string): FieldLookup<ReportParameters> {
  if (list.includes('ddid'))
    return createRowLookup(visits, { column: 'ddid', short: 'ddid', line: 'dddesc', subline: 'when' });
  if (list.includes('{') && list !== '{checkTypes}') {
    return { filter: list.replace('{', '').replace('}', ''), column: 'cdesc', line: 'cdesc' };
  }
  return createRowLookup(async () => (await choices(list)).map((cdesc) => ({ cdesc })), { column: 'cdesc' });
}

/** Answers nothing after "Cancel". */
export async function askParameters(
  title: string,
  lines: readonly ReportParamLine[],
): Promise<ReportParameters | undefined> {
  const field = (line: ReportParamLine): DynamicModalField<ReportParameters> => ({
    text: line.label,
    value: line.key,
    group: 'Parameters',
    hidden: !line.label,
    // The visits offered are those of the current job, and a customer has no business with another.
    disabled: line.key === 'rp' && (isDeviceWithCustomer() || lines.some(isVisit)),
    lookup: line.list === undefined ? undefined : lookupOf(line.list),
    validate: { req: line.list === undefined ? line.key.includes('object') : isVisit(line) },
  });
  const item = defaultParameters(lines);
  const answer = await dynamicModal.open<ReportParameters>({
    title,
    item,
    values: lines.map(field),
    buttons: { run: true },
  });
  return answer && Object.fromEntries(lines.map(({ key }) => [key, answer.row[key] ?? item[key] ?? '']));
}
