import { html, type TemplateResult } from 'lit';
import type { Custcon } from '#database/rows';
import { inWords } from '#session/language/translation';
import { addressFacts, contactButtons } from '#templates/summary/detailsAddressTemplate';

export { look } from '#templates/summary/detailsAddressTemplate';

export const row = (contact: Custcon): TemplateResult =>
  html`<div><h3>${inWords(contact.cctype)}</h3>${addressFacts(contact)}${contactButtons(contact, ' ')}</div>`;
