import type { Remcost } from '#database/rows';
import { personName } from '#records/jobs/jobValues';
import { getSetting, getSMSTemplate } from '#session/codes';
import { phoneEntries } from '#session/formats/phoneNumbers';
import type { LineRow } from './lines';

export interface TimesMessage {
  text: string;
  names: string;
  /** Empty where nobody can be reached. */
  mobile: string;
  /** The office hears of a finish, the customer of a start. */
  isFinish: boolean;
}

/** Work that ends as it begins is a slip. */
const hasFinish = ({ rcstart, rcfinish, rcact }: Remcost): boolean =>
  !!rcfinish && (Number(rcact) > 0 || rcfinish !== rcstart);

const address = (first = '', second = ''): string => first && `${first}, ${second}`;

/** Whom the crew goes to: the customer at the origin, or the one at the destination. */
function customerOf({ diary, removal: job }: LineRow) {
  const kind = diary?.ddkeyaction.toUpperCase() ?? '';
  const origin = { name: personName(job), mobile: job.rfmobile, address: address(job.rfadd1, job.rfadd2) };
  const destination = {
    name: personName(job, job.rtname),
    mobile: job.rtmobile,
    address: address(job.rtadd1, job.rtadd2),
  };
  return kind.includes('DELIVER') ? destination : kind.includes('UPLIFT') ? origin : undefined;
}

function calcSMSMessage(usual: string, row: LineRow, description: string): string {
  const { remcost: line, removal: job } = row;
  const template = getSMSTemplate(`TimesheetStart${job.rtype ?? ''}`).record.ccomments || usual;
  if (template.includes('<StartTime>') && !line.rcstart) return '';
  const values = {
    StartTime: line.rcstart,
    EmployeeName: line.rcno,
    ClientName: customerOf(row)?.name,
    JobNumber: job.rnumber,
    BranchName: job.rbrch,
    OriginAddress: address(job.rfadd1, job.rfadd2),
    DestinationAddress: customerOf(row)?.address,
    DiaryActionDescription: description,
  };
  return Object.entries(values).reduce((text, [name, value = '']) => text.replace(`<${name}>`, () => value), template);
}

function plainLines(line: Remcost, description: string): string[] {
  const { rpidnumber, rcno, rcstart, rcfinish, rcbreaks, rcact } = line;
  const hours = (stored: string) => Number(stored).toFixed(2);
  const finish = [`Finish: ${rcfinish}`, rcbreaks && `Break: ${hours(rcbreaks)}`, `Actual: ${hours(rcact)}`];
  return [
    rpidnumber && `Job: ${rpidnumber}`,
    description && `Diary: ${description}`,
    rcstart && `Assigned: ${rcno}\nStart: ${rcstart}`,
    ...(hasFinish(line) ? finish : []),
  ].filter(Boolean);
}

/** The fields are free text, and the setting may just say "Yes". */
const numberIn = (text = ''): string => phoneEntries(text).find(({ number }) => number)?.number ?? '';

/** The message about these lines of one action; nothing where the office wants none for their job. */
export function composeTimesMessage(edited: readonly LineRow[], isJob: boolean): TimesMessage | undefined {
  const { value, record } = getSetting('SendSMSOnDiaryEdit');
  const { cdomtypes, cextypes, cbranches, ccomments: template } = record;
  const isIn = (list: string, item?: string) => !!item && list.includes(item);
  const applies = ({ removal: { rtype, rbrch } }: LineRow) =>
    (!cdomtypes || isIn(cdomtypes, rtype)) && !isIn(cextypes, rtype) && (!cbranches || isIn(cbranches, rbrch));
  const rows = edited.filter((row) => row.remcost.rcno && applies(row));
  const last = rows.at(-1);
  if (!last || ['', 'no'].includes(value.toLowerCase())) return undefined;

  const description = (isJob ? last.diary?.dddesc : last.diary?.ddtype) ?? '';
  const isFinish = hasFinish(last.remcost);
  const starts = template && !isFinish ? rows.filter(({ remcost }) => !hasFinish(remcost)) : [];
  const text = starts.length
    ? starts.map((row) => calcSMSMessage(template, row, description)).join('\n\n')
    : rows.flatMap(({ remcost }) => plainLines(remcost, description)).join('\n');
  return {
    text: text.replace(/\n+$/, ''),
    names: `${rows.map(({ remcost }) => remcost.rcno).join(' ,')} `,
    mobile: (rows.some(({ remcost }) => remcost.rcstart) && numberIn(customerOf(last)?.mobile)) || numberIn(value),
    isFinish,
  };
}
