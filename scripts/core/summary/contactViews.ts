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
  /** The number of the job. */
  rp: string;
  table: 'removal' | 'custcon';
  /** The row ID in the table. */
  id: number;
  /** The address of the job, such as "Uplift". */
  ref?: string;
}

/**
 * Opens a new e-mail or text message to `recipient`, which is an address or a number, or calls the number. `row` is the
 * job or contact to which the message belongs.
 */
export const loadMessage = (type: 'Email' | 'SMS' | 'Phone', recipient: string, row?: RelatedRow): Promise<unknown> =>
  mail
    .init({
      type,
      action: 'New',
      ...(row && { table: row.table, tableId: row.id, ref: row.ref, subject: row.rp, number: row.rp }),
      ...(type === 'Email' ? { to: recipient } : { mobile: recipient }),
    })
    .then(mail.showError);

/** Returns a button that calls a phone number. With the type "Phone", `loadMessage` makes a call. */
const callButton = (number: string) =>
  button({
    text: translate('Call %1', number),
    icon: 'phone',
    iconOnly: true,
    run: () => loadMessage('Phone', number),
  });

/** Shows the telephone numbers in a field, each with a button that calls it. */
export const phoneValue = (field: string): TemplateResult | '' =>
  field.trim() &&
  html`${splitPhoneNumbers(field).map(
    ({ text, number }) => html`<span class="summaryPhone"><span>${text}</span>${number && callButton(number)}</span>`,
  )}`;

/** A button that opens an e-mail. There is none without an address, or if the office has turned off e-mails. */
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

/** Returns the buttons beside an address in the summary of a job: for the map, the camera, the photos and an e-mail. */
export const addressButtons = (place: ContactPlace): TemplateResult => {
  const { rp, ref, id, desc, address, email } = place;
  return html`<div class="summaryButtons">${[
    addressMapButton(ref, address),
    photoButtons({ rp, table: 'removal', ref, item: id, desc }),
    emailButton(email, place),
  ]}</div>`;
};

/** Returns a card of a job's summary, such as "Vehicles", with the `commands` as buttons beside its heading. */
export const summaryCard = (
  heading: string,
  content: unknown,
  commands: readonly Command[] = [],
): TemplateResult => html`
  <section class="card summaryCard" aria-label=${translate(heading)}>
    <header><h2>${translate(heading)}</h2>${commands.map((command) => button(command))}</header>
    ${content}
  </section>`;
