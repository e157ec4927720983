import { isCustomerUsingApp } from '#core/navigation/history/clientLock';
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

/*
 * For a parameter that the user doesn't type, the office sets a list of choices, or where they come from:
 *
 * | `list`             | What the user chooses         |
 * | ------------------ | ----------------------------- |
 * | "Room,Destination" | one of these texts            |
 * | "{Room}"           | a code of this type           |
 * | "{checkTypes}"     | an inventory check of the job |
 * | "<costoption>"     | an invoice of the job         |
 * | contains "ddid"    | a diary entry of the job      |
 */

const isEntryParameter = ({ list }: ReportParamLine): boolean => !!list?.includes('ddid');

async function readEntryChoices() {
  const entries = await diary.getByRp(reportedJobNumber());
  return entries.map(({ ddid, dddesc, ddassigned: crew, dddate: date, ddtime: time }) => ({
    ddid,
    dddesc,
    when: `${crew} ${date} ${measures.displayTime(time)}`,
  }));
}

async function readChoices(list: string): Promise<string[]> {
  const jobNumber = reportedJobNumber();
  if (list === '{checkTypes}') return jobNumber ? parseChoices(await remcost.getCheckTypes(jobNumber)) : [];
  if (list.includes('<')) return (await invoice.getByRp(jobNumber)).map(({ indesc }) => indesc);
  return parseChoices(list);
}

function createLookup(list: string): FieldLookup<ReportParameters> {
  if (list.includes('ddid'))
    return createRowLookup(readEntryChoices, { column: 'ddid', short: 'ddid', line: 'dddesc', subline: 'when' });
  const isCodeType = list.includes('{') && list !== '{checkTypes}';
  if (isCodeType) return { filter: list.replace('{', '').replace('}', ''), column: 'cdesc', line: 'cdesc' };
  return createRowLookup(async () => (await readChoices(list)).map((cdesc) => ({ cdesc })), { column: 'cdesc' });
}

export async function openParameterForm(
  title: string,
  parameters: readonly ReportParamLine[],
): Promise<ReportParameters | undefined> {
  // A customer must not see the report of another job. Diary entries are only offered for the current job.
  const isJobFixed = isCustomerUsingApp() || parameters.some(isEntryParameter);
  const createField = (parameter: ReportParamLine): DynamicModalField<ReportParameters> => {
    const { key, label, list } = parameter;
    const isRequired = list === undefined ? key.includes('object') : isEntryParameter(parameter);
    return {
      text: label,
      value: key,
      group: 'Parameters',
      hidden: !label,
      disabled: key === 'rp' && isJobFixed,
      lookup: list === undefined ? undefined : createLookup(list),
      validate: { req: isRequired },
    };
  };
  const defaults = defaultParameters(parameters);
  const savedForm = await dynamicModal.open<ReportParameters>({
    title,
    item: defaults,
    values: parameters.map(createField),
    buttons: { run: true },
  });
  return savedForm && Object.fromEntries(parameters.map(({ key }) => [key, savedForm.row[key] ?? defaults[key] ?? '']));
}
