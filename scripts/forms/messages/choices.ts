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

const inOrder = async (kind: string) => (await code.getByType(kind)).sort((a, b) => a.cdesc.localeCompare(b.cdesc));

/** The client and those who look after the job stand before all other staff. */
async function peopleOfJob(request: MessageWrapper, staff: readonly Person[]): Promise<Person[]> {
  const { type, rpidnumber } = request;
  const number = jobNumberOfMessage(request);
  const [job] = number === current.removal.rnumber ? [current.removal] : await removal.getByRp(number);
  if (!job) return [];
  const { rname, remail, rfmobile, rsalesrep, rmanager } = job;
  const isReached = (type === 'Email' && remail) || (type === 'SMS' && rfmobile);
  const client =
    rname && isReached ? [{ ccode: 'CLIENT', cdesc: personName(job), cemail: remail, cphone: rfmobile }] : [];
  const inRole = (role: string, who: string) =>
    staff
      .filter(({ ccode, cdesc }) => rpidnumber !== '' && who && ccode === who && cdesc)
      .map(({ ccode, cdesc, cemail, cphone }) => ({ ccode, cdesc: `${translate(role)} (${cdesc})`, cemail, cphone }));
  const people = [...client, ...inRole('SALES REP', rsalesrep), ...inRole('MOVE MANAGER', rmanager)];
  return people.map((person) => ({ ...person, highlightRow: true }));
}

/** Addresses, numbers or staff codes, as the kind of message needs them. */
export async function choosePeople(request: MessageWrapper): Promise<string[] | undefined> {
  const way = request.type === 'Email' ? 'cemail' : request.type === 'SMS' ? 'cphone' : undefined;
  const staff = await inOrder('Payemp');
  const rows = [...(await peopleOfJob(request, staff)), ...staff.filter((person) => !way || person[way])];
  const shown = { short: 'ccode', line: 'cdesc', subline: way, useAlpha: true, isAlternate: true } as const;
  const picked = await globalLookup.pickMany<Person>({ kind: 'Payemp', rows, ...shown });
  return picked?.rows.map((person) => markupToText(person[way ?? 'ccode']));
}

export async function chooseParagraphs(): Promise<string[] | undefined> {
  const rows = await inOrder('Paragraph');
  const picked = await globalLookup.pickMany<Code>({ kind: 'Paragraph', rows, line: 'cdesc', useAlpha: true });
  return picked?.rows.map(({ ccomments }) => markupToText(toHtml(ccomments)));
}
