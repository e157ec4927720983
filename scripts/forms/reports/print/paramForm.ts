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

/** Whether the user selects a diary entry for this parameter. */
const isEntryParameter = ({ list }: ReportParamLine): boolean => !!list?.includes('ddid');

/** Returns the diary entries of the current job, each with the crew and the time at which it takes place. */
async function readEntryChoices() {
  const entries = await diary.getByRp(reportedJobNumber());
  return entries.map(({ ddid, dddesc, ddassigned, dddate, ddtime }) => ({
    ddid,
    dddesc,
    when: `${ddassigned} ${dddate} ${measures.displayTime(ddtime)}`,
  }));
}

/**
 * Returns the choices for a parameter. `list` is "{checkTypes}" for the checks of the job, something like
 * "<costoption>" for its invoices, or the choices themselves, separated by commas.
 */
async function readChoices(list: string): Promise<string[]> {
  const jobNumber = reportedJobNumber();
  if (list === '{checkTypes}') return jobNumber ? parseChoices(await remcost.getCheckTypes(jobNumber)) : [];
  if (list.includes('<')) return (await invoice.getByRp(jobNumber)).map(({ indesc }) => indesc);
  return parseChoices(list);
}

/** Returns the lookup for a parameter. A `list` such as "{Room}" offers all codes of the type "Room". */
function createLookup(list: string): FieldLookup<ReportParameters> {
  if (list.includes('ddid'))
    return createRowLookup(readEntryChoices, { column: 'ddid', short: 'ddid', line: 'dddesc', subline: 'when' });
  if (list.includes('{') && list !== '{checkTypes}') {
    return { filter: list.replace('{', '').replace('}', ''), column: 'cdesc', line: 'cdesc' };
  }
  return createRowLookup(async () => (await readChoices(list)).map((cdesc) => ({ cdesc })), { column: 'cdesc' });
}

/** Asks the user for the parameters of a report. Returns undefined if they cancel. */
export async function openParameterForm(
  title: string,
  lines: readonly ReportParamLine[],
): Promise<ReportParameters | undefined> {
  const createField = (line: ReportParamLine): DynamicModalField<ReportParameters> => ({
    text: line.label,
    value: line.key,
    group: 'Parameters',
    hidden: !line.label,
    // The form offers the diary entries of the current job only, so the job number can't be changed beside them. A
    // customer must not see the report of another job.
    disabled: line.key === 'rp' && (isDeviceWithCustomer() || lines.some(isEntryParameter)),
    lookup: line.list === undefined ? undefined : createLookup(line.list),
    validate: { req: line.list === undefined ? line.key.includes('object') : isEntryParameter(line) },
  });
  const defaults = defaultParameters(lines);
  const answer = await dynamicModal.open<ReportParameters>({
    title,
    item: defaults,
    values: lines.map(createField),
    buttons: { run: true },
  });
  return answer && Object.fromEntries(lines.map(({ key }) => [key, answer.row[key] ?? defaults[key] ?? '']));
}
