import '#styles/shared/summary.css';
import { html, nothing, type TemplateResult } from 'lit';
import { mail } from '#core/mail/mail';
import { addressButton } from '#core/maps/mapButton';
import { photoButtons } from '#core/media/photoViews';
import { button, type Command } from '#core/view/controls/commands';
import { message } from '#core/view/dialogs/message';
import { phoneEntries } from '#session/formats/phoneNumbers';
import { translate } from '#session/language/translation';

/** The row of a job that a message or a photo is about. */
export interface RelatedRow {
  rp: string;
  table: 'removal' | 'custcon';
  id: number;
  /** Which of the job's addresses. */
  ref?: string;
}

/** Opens a new e-mail or text message about a job, or places a call. */
export const loadMessage = (type: 'Email' | 'SMS' | 'Phone', value: string, about?: RelatedRow): Promise<unknown> =>
  mail
    .init({
      type,
      action: 'New',
      ...(about && { table: about.table, tableId: about.id, ref: about.ref, subject: about.rp, number: about.rp }),
      ...(type === 'Email' ? { to: value } : { mobile: value }),
    })
    .then(mail.showError);

const callButton = (number: string) =>
  button({
    text: translate('Call %1', number),
    icon: 'phone',
    iconOnly: true,
    run: () => loadMessage('Phone', number),
  });

/** The value of a telephone field, each number with a button that dials it. */
export const phoneValue = (field: string): TemplateResult | '' =>
  field.trim() &&
  html`${phoneEntries(field).map(
    ({ text, number }) => html`<span class="summaryPhone"><span>${text}</span>${number && callButton(number)}</span>`,
  )}`;

export const emailButton = (address: string, about: RelatedRow) =>
  address && message.hasEmail()
    ? button({ text: 'Email', icon: 'email', iconOnly: true, run: () => loadMessage('Email', address, about) })
    : nothing;

interface ContactPlace extends RelatedRow {
  /** Its name on the map, and the reference of its photos. */
  ref: string;
  /** The description of a new photo. */
  desc: string;
  address: string;
  email: string;
}

/** Map, camera, photos and e-mail of an address. */
export const placeButtons = (place: ContactPlace): TemplateResult => {
  const { rp, ref, id, desc, address, email } = place;
  return html`<div class="summaryButtons">${[
    addressButton(ref, address),
    photoButtons({ rp, table: 'removal', ref, item: id, desc }),
    emailButton(email, place),
  ]}</div>`;
};

/** A block under its heading, with what can be done to it at the heading's end. */
export const summaryCard = (
  heading: string,
  content: unknown,
  commands: readonly Command[] = [],
): TemplateResult => html`
  <section class="card summaryCard" aria-label=${translate(heading)}>
    <header><h2>${translate(heading)}</h2>${commands.map((command) => button(command))}</header>
    ${content}
  </section>`;
