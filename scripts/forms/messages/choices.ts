import type { MessageWrapper } from '#core/mail/mail';
import { jobNumberOfMessage } from '#core/mail/outbox';
import { globalLookup } from '#core/toolkit/lookup/globalLookup';
import type { Code } from '#database/rows';
import { markupToText } from '#device/apps/contact';
import { code } from '#records/codes/code';
import { personName } from '#records/jobs/jobValues';
import { removal } from '#records/jobs/removal';
import { current } from '#session/current';
import { translate } from '#session/language/translation';
import { toHtml } from '#values/text/notes';

type Person = Pick<Code, 'ccode' | 'cdesc' | 'cemail' | 'cphone'> & { highlightRow?: boolean };

const readSortedCodes = async (type: string) =>
  (await code.getByType(type)).sort((a, b) => a.cdesc.localeCompare(b.cdesc));

/**
 * Returns the customer of a message's job, and the staff who manage the job. The lookup shows them before everybody
 * else. The customer is only offered if they have an address or number for this type of message.
 */
async function readPeopleOfJob(request: MessageWrapper, staff: readonly Person[]): Promise<Person[]> {
  const { type, rpidnumber } = request;
  const jobNumber = jobNumberOfMessage(request);
  const [job] = jobNumber === current.removal.rnumber ? [current.removal] : await removal.getByRp(jobNumber);
  if (!job) return [];
  const { rname, remail, rfmobile, rsalesrep, rmanager } = job;
  const canBeReached = (type === 'Email' && remail) || (type === 'SMS' && rfmobile);
  const client =
    rname && canBeReached ? [{ ccode: 'CLIENT', cdesc: personName(job), cemail: remail, cphone: rfmobile }] : [];
  const findManager = (role: string, staffCode: string) =>
    staff
      .filter(({ ccode, cdesc }) => rpidnumber !== '' && staffCode && ccode === staffCode && cdesc)
      .map(({ ccode, cdesc, cemail, cphone }) => ({ ccode, cdesc: `${translate(role)} (${cdesc})`, cemail, cphone }));
  const people = [...client, ...findManager('SALES REP', rsalesrep), ...findManager('MOVE MANAGER', rmanager)];
  return people.map((person) => ({ ...person, highlightRow: true }));
}

/** Returns the column with a person's address for this type of message. Messages between users need none. */
function addressColumnOf(messageType?: string) {
  if (messageType === 'Email') return 'cemail';
  return messageType === 'SMS' ? 'cphone' : undefined;
}

/**
 * Lets the user choose the recipients of a message. Returns their e-mail addresses, telephone numbers or staff codes,
 * depending on the type of the message.
 */
export async function chooseRecipients(request: MessageWrapper): Promise<string[] | undefined> {
  const addressColumn = addressColumnOf(request.type);
  const staff = await readSortedCodes('Payemp');
  const reachableStaff = staff.filter((person) => !addressColumn || person[addressColumn]);
  const rows = [...(await readPeopleOfJob(request, staff)), ...reachableStaff];
  const columns = { short: 'ccode', line: 'cdesc', subline: addressColumn, useAlpha: true, isAlternate: true } as const;
  const picked = await globalLookup.pickMany<Person>({ kind: 'Payemp', rows, ...columns });
  return picked?.rows.map((person) => markupToText(person[addressColumn ?? 'ccode']));
}

/** Lets the user choose paragraphs that the office has prepared for messages. Returns their texts. */
export async function chooseParagraphs(): Promise<string[] | undefined> {
  const rows = await readSortedCodes('Paragraph');
  const picked = await globalLookup.pickMany<Code>({ kind: 'Paragraph', rows, line: 'cdesc', useAlpha: true });
  return picked?.rows.map(({ ccomments }) => markupToText(toHtml(ccomments)));
}
