/*
 * Shows the additional addresses of a job, each with labelled details and buttons. `header`,
 * `rowClass` and `row` together serve as the row template of a list. `contactAddress` feeds both
 * the details and the buttons, so that both use the same address.
 */
import { html, type TemplateResult } from 'lit';
import { addressButtons, phoneValue } from '#core/summary/contactViews';
import { labelledValues } from '#core/view/controls/labelledValues';
import type { Contact } from '#database/rows';
import { joinLines } from '#session/formats/textLines';
import { translateOfficeText } from '#session/language/translation';
import { title } from './cells';

export const contactAddress = ({ ccadd1: line1, ccadd2: line2, ccsuburb: town, ccpost: postcode }: Contact): string =>
  joinLines(line1, line2, town, postcode);

export function addressDetails(contact: Contact): TemplateResult {
  const { ccaccess: access, cccontact: person, ccmobile: mobilePhone, ccemail: email, cccoment: comments } = contact;
  return labelledValues([
    ['Address', contactAddress(contact)],
    ['Access', access],
    ['Contact', person],
    ['Mobile', phoneValue(mobilePhone)],
    ['Email', email],
    ['Comments', comments],
  ]);
}

/** The `separator` is in the description of new photos, such as ";" in "R10234;Storage". */
export function contactButtons(contact: Contact, separator: string): TemplateResult {
  const { rpidnumber: jobNumber, cctype: addressType, tableID: contactId, ccemail: email } = contact;
  // `rp` is the job, while `id` and `table` point to the contact itself.
  return addressButtons({
    rp: jobNumber,
    ref: addressType,
    id: contactId,
    email,
    table: 'custcon',
    desc: jobNumber + separator + addressType,
    address: contactAddress(contact),
  });
}

/**
 * The title doesn't depend on the group, so no group name is taken.
 */
export const header = (): TemplateResult => title('Additional Addresses');

export const rowClass = (): string => 'summaryBlock';

/**
 * Only the heading is translated. The buttons get the stored `cctype`, so the description of new
 * photos doesn't depend on the language of the user.
 */
export const row = (contact: Contact): TemplateResult => html`
  <div>
    <h3>${translateOfficeText(contact.cctype)}</h3>
    ${addressDetails(contact)}${contactButtons(contact, ';')}
  </div>`;
