import { html, type TemplateResult } from 'lit';
import { phoneValue, placeButtons } from '#core/summary/contactViews';
import { onLines } from '#core/summary/jobValues';
import { facts } from '#core/view/controls/facts';
import type { Custcon } from '#database/rows';
import { inWords } from '#session/language/translation';
import { title } from './cells';

export const addressOf = ({ ccadd1, ccadd2, ccsuburb, ccpost }: Custcon): string =>
  onLines(ccadd1, ccadd2, ccsuburb, ccpost);

export const addressFacts = (contact: Custcon): TemplateResult =>
  facts([
    ['Address', addressOf(contact)],
    ['Access', contact.ccaccess],
    ['Contact', contact.cccontact],
    ['Mobile', phoneValue(contact.ccmobile)],
    ['Email', contact.ccemail],
    ['Comments', contact.cccoment],
  ]);

/** `between` parts the job's number from the type in the description of a photo. */
export function contactButtons(contact: Custcon, between: string): TemplateResult {
  const { rpidnumber: rp, cctype: ref, tableID: id, ccemail: email } = contact;
  return placeButtons({ rp, ref, id, email, table: 'custcon', desc: rp + between + ref, address: addressOf(contact) });
}

export const header = (): TemplateResult => title('Additional Addresses');

export const look = (): string => 'summaryBlock';

export const row = (contact: Custcon): TemplateResult => html`
  <div>
    <h3>${inWords(contact.cctype)}</h3>
    ${addressFacts(contact)}${contactButtons(contact, ';')}
  </div>`;
