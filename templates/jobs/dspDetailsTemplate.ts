/*
 * Builds the detail cards of a contact, chosen by its kind: three cards for people, one for pets,
 * schools, houses or addresses, and none for an unknown kind. Each card lists its labels in order,
 * and contactDetails looks up the values.
 */
import type { TemplateResult } from 'lit';
import { phoneValue, summaryCard } from '#core/summary/contactViews';
import type { Contact } from '#database/rows';
import { displayNameOf } from '#records/jobs/custcon';
import { getText } from '#session/language/translation';
import { type ContactLabel, contactDetails } from './contactDetails';

const personLabels: ContactLabel[] = ['Title', 'First Name', 'Last name', 'Gender', 'Status', 'D.O.B', 'Emp No'];

export function dspDetailsTemplate(contact: Contact): TemplateResult[] {
  const { cctype1: kind, ccname: lastName, ccfullname: wholeName, ccwork: workPhone, ccmobile: mobilePhone } = contact;
  const phones = { Work: phoneValue(workPhone), Mobile: phoneValue(mobilePhone) };
  // The replacements apply only where a card lists their label. "Name" defaults to the last name,
  // so only houses and addresses pass their own.
  const card = (heading: string, labels: ContactLabel[], name = lastName) =>
    summaryCard(heading, contactDetails(contact, labels, { ...phones, Name: name }));
  const type = getText(contact.cctype);
  switch (kind) {
    case 'People':
      return [
        card('Details', [...personLabels, 'Language', 'Nationality', 'Other Nat']),
        card('Contact', ['Work', 'Mobile', 'Fax', 'Email', 'Second Email', 'Web']),
        card('Documents', ['Permit Type', 'Permit Name', 'Permit Start', 'Permit Exp']),
      ];
    case 'Pets':
      return [card(type, ['Name', 'Gender', 'D.O.B'])];
    case 'Schools':
      return [card(type, ['Name', 'Address', 'Contact', 'Email', 'Web'])];
    case 'Houses':
    case 'Addresses': {
      // The stored full name wins; the derived display name is used only if it is empty.
      const name = wholeName || displayNameOf(contact);
      return [card(type, ['Address', 'Name', 'Contact', 'Mobile', 'Email', 'Access'], name)];
    }
    default:
      return [];
  }
}
