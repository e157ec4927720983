import type { TemplateResult } from 'lit';
import { phoneValue, summaryCard } from '#core/summary/contactViews';
import type { Custcon } from '#database/rows';
import { displayNameOf } from '#records/jobs/custcon';
import { getText } from '#session/language/translation';
import { type ContactLabel, contactDetails } from './contactDetails';

const personLabels: ContactLabel[] = ['Title', 'First Name', 'Last name', 'Gender', 'Status', 'D.O.B', 'Emp No'];

/** The blocks with the details of a contact. Each kind of contact has blocks and fields of its own. */
export function dspDetailsTemplate(contact: Custcon): TemplateResult[] {
  const phones = { Work: phoneValue(contact.ccwork), Mobile: phoneValue(contact.ccmobile) };
  const block = (heading: string, labels: ContactLabel[], name = contact.ccname) =>
    summaryCard(heading, contactDetails(contact, labels, { ...phones, Name: name }));
  const type = getText(contact.cctype);
  switch (contact.cctype1) {
    case 'People':
      return [
        block('Details', [...personLabels, 'Language', 'Nationality', 'Other Nat']),
        block('Contact', ['Work', 'Mobile', 'Fax', 'Email', 'Second Email', 'Web']),
        block('Documents', ['Permit Type', 'Permit Name', 'Permit Start', 'Permit Exp']),
      ];
    case 'Pets':
      return [block(type, ['Name', 'Gender', 'D.O.B'])];
    case 'Schools':
      return [block(type, ['Name', 'Address', 'Contact', 'Email', 'Web'])];
    case 'Houses':
    case 'Addresses':
      return [
        block(
          type,
          ['Address', 'Name', 'Contact', 'Mobile', 'Email', 'Access'],
          contact.ccfullname || displayNameOf(contact),
        ),
      ];
    default:
      return [];
  }
}
