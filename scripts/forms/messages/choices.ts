import type { MessageWrapper } from '#core/mail/mail';
import { jobNumberOfMessage } from '#core/mail/outbox';
import { globalLookup } from '#core/toolkit/lookup/globalLookup';
import type { ReferenceData } from '#database/rows';
import { markupToText } from '#device/apps/contact';
import { code } from '#records/codes/code';
import { personName } from '#records/jobs/jobValues';
import { removal } from '#records/jobs/removal';
import { current } from '#session/current';
import { translate } from '#session/language/translation';
import { toHtml } from '#values/text/notes';

type Person = Pick<ReferenceData, 'ccode' | 'cdesc' | 'cemail' | 'cphone'> & { highlightRow?: boolean };

const readSortedCodes = async (type: string) =>
  (await code.getByType(type)).sort((a, b) => a.cdesc.localeCompare(b.cdesc));

async function readPeopleOfJob(request: MessageWrapper, staff: readonly Person[]): Promise<Person[]> {
  const { type, rpidnumber: givenJob } = request;
  const jobNumber = jobNumberOfMessage(request);
  const [job] = jobNumber === current.removal.rnumber ? [current.removal] : await removal.getByRp(jobNumber);
  if (!job) return [];
  const { rname: customerName, remail: email, rfmobile: mobile, rsalesrep: salesRep, rmanager: moveManager } = job;
  const canBeReached = (type === 'Email' && email) || (type === 'SMS' && mobile);
  const customer = { ccode: 'CLIENT', cdesc: personName(job), cemail: email, cphone: mobile };
  // An empty job number means that the message isn't about a job. If it is undefined, the current job is meant.
  const isAboutJob = givenJob !== '';
  const findManager = (role: string, managerCode: string): Person[] =>
    staff
      .filter(({ ccode: staffCode, cdesc: name }) => isAboutJob && managerCode && staffCode === managerCode && name)
      .map(({ ccode, cdesc: name, cemail, cphone }) => ({
        ccode,
        cdesc: `${translate(role)} (${name})`,
        cemail,
        cphone,
      }));
  const people: Person[] = [
    ...(customerName && canBeReached ? [customer] : []),
    ...findManager('SALES REP', salesRep),
    ...findManager('MOVE MANAGER', moveManager),
  ];
  return people.map((person) => ({ ...person, highlightRow: true }));
}

/** Messages between users need no address. */
function addressColumnOf(messageType?: string) {
  if (messageType === 'Email') return 'cemail';
  return messageType === 'SMS' ? 'cphone' : undefined;
}

/** Returns e-mail addresses, telephone numbers or staff codes, depending on the type of the message. */
export async function chooseRecipients(request: MessageWrapper): Promise<string[] | undefined> {
  const addressColumn = addressColumnOf(request.type);
  const staff = await readSortedCodes('Payemp');
  const reachableStaff = staff.filter((person) => !addressColumn || person[addressColumn]);
  const rows = [...(await readPeopleOfJob(request, staff)), ...reachableStaff];
  const columns = { short: 'ccode', line: 'cdesc', subline: addressColumn, useAlpha: true, isAlternate: true } as const;
  const picked = await globalLookup.pickMany<Person>({ kind: 'Payemp', rows, ...columns });
  const returnedColumn = addressColumn ?? 'ccode';
  return picked?.rows.map((person) => markupToText(person[returnedColumn]));
}

export async function chooseParagraphs(): Promise<string[] | undefined> {
  const rows = await readSortedCodes('Paragraph');
  const picked = await globalLookup.pickMany<ReferenceData>({ kind: 'Paragraph', rows, line: 'cdesc', useAlpha: true });
  return picked?.rows.map(({ ccomments: paragraph }) => markupToText(toHtml(paragraph)));
}
