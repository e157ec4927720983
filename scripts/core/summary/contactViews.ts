import '#styles/shared/summary.css';
import { html, nothing, type TemplateResult } from 'lit';
import { mail } from '#core/mail/mail';
import { addressMapButton } from '#core/maps/mapButton';
import { photoButtons } from '#core/media/photoViews';
import { button, type Command } from '#core/view/controls/commands';
import { message } from '#core/view/dialogs/message';
import { splitPhoneNumbers } from '#session/formats/phoneNumbers';
import { translate } from '#session/language/translation';

/** The job or contact that a message or a photo is about. */
export interface RelatedRow {
  /** The job number. */
  rp: string;
  table: 'removal' | 'custcon';
  /** The row ID in the table. */
  id: number;
  /** The address of the job, such as "Uplift". */
  ref?: string;
}

/** With the type "Phone", calls the number. */
export const loadMessage = (type: 'Email' | 'SMS' | 'Phone', recipient: string, row?: RelatedRow): Promise<unknown> =>
  mail
    .init({
      type,
      action: 'New',
      ...(row && { table: row.table, tableId: row.id, ref: row.ref, subject: row.rp, number: row.rp }),
      ...(type === 'Email' ? { to: recipient } : { mobile: recipient }),
    })
    .then(mail.showError);

const callButton = (number: string) =>
  button({
    text: translate('Call %1', number),
    icon: 'phone',
    iconOnly: true,
    run: () => loadMessage('Phone', number),
  });

export const phoneValue = (field: string): TemplateResult | '' =>
  field.trim() &&
  html`${splitPhoneNumbers(field).map(
    ({ text, number }) => html`<span class="summaryPhone"><span>${text}</span>${number && callButton(number)}</span>`,
  )}`;

export const emailButton = (address: string, relatedRow: RelatedRow) =>
  address && message.hasEmail()
    ? button({ text: 'Email', icon: 'email', iconOnly: true, run: () => loadMessage('Email', address, relatedRow) })
    : nothing;

interface ContactPlace extends RelatedRow {
  /** The name of the place on the map. Its photos are also stored under this name. */
  ref: string;
  /** The description of a new photo. */
  desc: string;
  address: string;
  email: string;
}

/** Photos belong to the job, even those of a contact's address. They are found by `rp` and `ref`. */
export const addressButtons = (place: ContactPlace): TemplateResult => {
  const { rp, ref, id, desc, address, email } = place;
  return html`<div class="summaryButtons">${[
    addressMapButton(ref, address),
    photoButtons({ rp, table: 'removal', ref, item: id, desc }),
    emailButton(email, place),
  ]}</div>`;
};

export const summaryCard = (
  heading: string,
  content: unknown,
  commands: readonly Command[] = [],
): TemplateResult => html`
  <section class="card summaryCard" aria-label=${translate(heading)}>
    <header><h2>${translate(heading)}</h2>${commands.map((command) => button(command))}</header>
    ${content}
  </section>`;
