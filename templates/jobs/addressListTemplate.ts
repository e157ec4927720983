/*
 * Renders a contact as a row with its type as heading, followed by the address details and contact
 * buttons shared with the summary, whose row class is re-exported here.
 */
import { html, type TemplateResult } from 'lit';
import type { Contact } from '#database/rows';
import { translateOfficeText } from '#session/language/translation';
import { addressDetails, contactButtons } from '#templates/summary/detailsAddressTemplate';

export { rowClass } from '#templates/summary/detailsAddressTemplate';

export const row = (contact: Contact): TemplateResult =>
  html`<div><h3>${translateOfficeText(contact.cctype)}</h3>${addressDetails(contact)}${contactButtons(contact, ' ')}</div>`;
