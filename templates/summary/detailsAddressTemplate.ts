import { html, type TemplateResult } from 'lit';
import { addressButtons, phoneValue } from '#core/summary/contactViews';
import { labelledValues } from '#core/view/controls/labelledValues';
import type { Custcon } from '#database/rows';
import { joinLines } from '#session/formats/textLines';
import { translateOfficeText } from '#session/language/translation';
import { title } from './cells';

export const contactAddress = ({ ccadd1, ccadd2, ccsuburb, ccpost }: Custcon): string =>
  joinLines(ccadd1, ccadd2, ccsuburb, ccpost);

export const addressDetails = (contact: Custcon): TemplateResult =>
  labelledValues([
    ['Address', contactAddress(contact)],
    ['Access', contact.ccaccess],
    ['Contact', contact.cccontact],
    ['Mobile', phoneValue(contact.ccmobile)],
    ['Email', contact.ccemail],
    ['Comments', contact.cccoment],
  ]);

/**
 * The buttons of an address: map, camera, photos and e-mail. A new photo gets the number of the job and the type of the
 * address as its description, with `separator` in between.
 */
export function contactButtons(contact: Custcon, separator: string): TemplateResult {
  const { rpidnumber: rp, cctype: ref, tableID: id, ccemail: email } = contact;
  return addressButtons({
    rp,
    ref,
    id,
    email,
    table: 'custcon',
    desc: rp + separator + ref,
    address: contactAddress(contact),
  });
}

export const header = (): TemplateResult => title('Additional Addresses');

export const rowClass = (): string => 'summaryBlock';

export const row = (contact: Custcon): TemplateResult => html`
  <div>
    <h3>${translateOfficeText(contact.cctype)}</h3>
    ${addressDetails(contact)}${contactButtons(contact, ';')}
  </div>`;
