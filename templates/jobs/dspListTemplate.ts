import { html, nothing, type TemplateResult } from 'lit';
import { icon } from '#core/view/controls/icons';
import type { Custcon } from '#database/rows';
import { translateOfficeText } from '#session/language/translation';
import { contactButtons } from '#templates/summary/detailsAddressTemplate';
import { type ContactLabel, contactDetails } from './contactDetails';

/** The fields that the list shows for each kind of contact. */
const labelsOfKind = new Map<string, ContactLabel[]>([
  ['People', ['Title', 'First Name', 'Last name', 'Gender', 'Language', 'Nationality', 'Mobile', 'Work', 'Email']],
  ['Pets', ['Name', 'Gender', 'D.O.B']],
  ['Schools', ['Name', 'Address', 'Web', 'Visit']],
  ['Addresses', ['Address']],
  ['Houses', ['Address', 'Type', 'Size', 'Bedrooms', 'Bathrooms', 'Available', 'Visit']],
]);

export const rowClass = (): string => 'summaryBlock jobContact';

export const row = (contact: Custcon): TemplateResult => html`
  <div>
    <h3>${translateOfficeText(contact.cctype)}${icon('next')}</h3>
    ${contactDetails(contact, labelsOfKind.get(contact.cctype1) ?? [])}
  </div>`;

export const actions = (contact: Custcon) =>
  labelsOfKind.has(contact.cctype1) && contact.cctype1 !== 'Pets' ? contactButtons(contact, ' ') : nothing;
