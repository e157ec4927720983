import type { JobLine } from '#database/rows';
import { personName } from '#records/jobs/jobValues';
import { getSetting, getSMSTemplate } from '#session/codes';
import { splitPhoneNumbers } from '#session/formats/phoneNumbers';
import type { ResourceRow } from './lines';

export interface TimesMessage {
  text: string;
  names: string;
  mobile: string;
  isFinish: boolean;
}

/** A finish that equals the start, without worked hours, is a mistake and doesn't count. */
const hasFinish = ({ rcstart: start, rcfinish: finish, rcact: workedHours }: JobLine): boolean =>
  !!finish && (Number(workedHours) > 0 || finish !== start);

const formatAddress = (firstLine = '', secondLine = ''): string => firstLine && `${firstLine}, ${secondLine}`;

function customerOf({ diary: entry, removal: job }: ResourceRow) {
  const kindOfWork = entry?.ddkeyaction.toUpperCase() ?? '';
  const origin = { name: personName(job), mobile: job.rfmobile, address: formatAddress(job.rfadd1, job.rfadd2) };
  // Another person than the customer may receive the goods at the destination (`rtname`).
  const destination = {
    name: personName(job, job.rtname),
    mobile: job.rtmobile,
    address: formatAddress(job.rtadd1, job.rtadd2),
  };
  if (kindOfWork.includes('DELIVER')) return destination;
  return kindOfWork.includes('UPLIFT') ? origin : undefined;
}

function calcSMSMessage(defaultTemplate: string, row: ResourceRow, description: string): string {
  const { remcost: line, removal: job } = row;
  const { rcstart: start, rcno: employeeName } = line;
  const { rtype: jobType = '', rnumber: jobNumber, rbrch: branch } = job;
  const { ccomments: templateForJobType } = getSMSTemplate(`TimesheetStart${jobType}`).record;
  const template = templateForJobType || defaultTemplate;
  if (template.includes('<StartTime>') && !start) return '';
  const customer = customerOf(row);
  const values = {
    StartTime: start,
    EmployeeName: employeeName,
    ClientName: customer?.name,
    JobNumber: jobNumber,
    BranchName: branch,
    OriginAddress: formatAddress(job.rfadd1, job.rfadd2),
    DestinationAddress: customer?.address,
    DiaryActionDescription: description,
  };
  return Object.entries(values).reduce((text, [name, value = '']) => text.replace(`<${name}>`, () => value), template);
}

function formatPlainLines(line: JobLine, description: string): string[] {
  const { rpidnumber: jobNumber, rcno: name, rcstart: start, rcfinish: finish, rcbreaks: breaks, rcact: worked } = line;
  const toTwoDigits = (hours: string) => Number(hours).toFixed(2);
  const finishLines = [
    `Finish: ${finish}`,
    breaks && `Break: ${toTwoDigits(breaks)}`,
    `Actual: ${toTwoDigits(worked)}`,
  ];
  return [
    jobNumber && `Job: ${jobNumber}`,
    description && `Diary: ${description}`,
    start && `Assigned: ${name}\nStart: ${start}`,
    ...(hasFinish(line) ? finishLines : []),
  ].filter(Boolean);
}

/** A column may say "07700 900111 (wife)", and a setting "Yes". */
const findPhoneNumber = (text = ''): string => splitPhoneNumbers(text).find(({ number }) => number)?.number ?? '';

/**
 * Returns undefined if the settings don't ask for messages about this type of job or branch.
 *
 * If the last person has finished, the message is for the office and lists everybody. Otherwise it tells the customer
 * who has started, if possible in the words of the company's template.
 */
export function composeTimesMessage(savedRows: readonly ResourceRow[], isForJob: boolean): TimesMessage | undefined {
  const { value, record } = getSetting('SendSMSOnDiaryEdit');
  const { cdomtypes: jobTypes, cextypes: excludedJobTypes, cbranches: branches, ccomments: template } = record;
  const isListed = (list: string, item?: string) => !!item && list.includes(item);
  const isWanted = ({ removal: { rtype: jobType, rbrch: branch } }: ResourceRow) =>
    (!jobTypes || isListed(jobTypes, jobType)) &&
    !isListed(excludedJobTypes, jobType) &&
    (!branches || isListed(branches, branch));
  const rows = savedRows.filter((row) => row.remcost.rcno && isWanted(row));
  const lastRow = rows.at(-1);
  if (!lastRow || ['', 'no'].includes(value.toLowerCase())) return undefined;

  const { dddesc: nameOfEntry = '', ddtype: codeOfAction = '' } = lastRow.diary ?? {};
  const description = isForJob ? nameOfEntry : codeOfAction;
  const isFinish = hasFinish(lastRow.remcost);
  const rowsForTemplate = template && !isFinish ? rows.filter(({ remcost }) => !hasFinish(remcost)) : [];
  const text = rowsForTemplate.length
    ? rowsForTemplate.map((row) => calcSMSMessage(template, row, description)).join('\n\n')
    : rows.flatMap(({ remcost }) => formatPlainLines(remcost, description)).join('\n');
  const hasStart = rows.some(({ remcost }) => remcost.rcstart);
  return {
    text: text.replace(/\n+$/, ''),
    names: `${rows.map(({ remcost }) => remcost.rcno).join(' ,')} `,
    // Only a message about a start goes to this number. If the customer has none, it is the number in the setting.
    mobile: (hasStart && findPhoneNumber(customerOf(lastRow)?.mobile)) || findPhoneNumber(value),
    isFinish,
  };
}
