/*
 * Renders a contact as a summary row whose fields depend on its kind, with contact buttons as
 * actions.
 */
import { html, nothing, type TemplateResult } from 'lit';
import { icon } from '#core/view/controls/icons';
import type { Contact } from '#database/rows';
import { translateOfficeText } from '#session/language/translation';
import { contactButtons } from '#templates/summary/detailsAddressTemplate';
import { type ContactLabel, contactDetails } from './contactDetails';

/**
 * The order of the labels is the order on screen. The keys also decide which kinds can have
 * buttons, so adding a kind here gives it buttons too.
 */
const labelsOfKind = new Map<string, ContactLabel[]>([
  ['People', ['Title', 'First Name', 'Last name', 'Gender', 'Language', 'Nationality', 'Mobile', 'Work', 'Email']],
  ['Pets', ['Name', 'Gender', 'D.O.B']],
  ['Schools', ['Name', 'Address', 'Web', 'Visit']],
  ['Addresses', ['Address']],
  ['Houses', ['Address', 'Type', 'Size', 'Bedrooms', 'Bathrooms', 'Available', 'Visit']],
]);

export const rowClass = (): string => 'summaryBlock jobContact';

/**
 * A kind that isn't in the map still gets its heading, but with an empty list of details.
 */
export function row(contact: Contact): TemplateResult {
  const { cctype: type, cctype1: kind } = contact;
  return html`
    <div>
      <h3>${translateOfficeText(type)}${icon('next')}</h3>
      ${contactDetails(contact, labelsOfKind.get(kind) ?? [])}
    </div>`;
}

/**
 * Pets are excluded although they are in the map, and an unknown kind has no buttons either.
 */
export const actions = (contact: Contact) => {
  const { cctype1: kind } = contact;
  return labelsOfKind.has(kind) && kind !== 'Pets' ? contactButtons(contact, ' ') : nothing;
};
