/*
 * Builds the page on which a visitor writes messages and sees those in `Chat`. The form's script
 * posts the fields to the office and reloads the page, which then lists the rows anew. Values pass
 * through `html`, which escapes them unless they are `Markup`.
 */
import { attachmentName } from '#core/mail/wrapper';
import type { OfficeRow } from '../company/createRows';
import type { OfficeState } from '../operations/operationHandler';
import { html, Markup } from './html';
import { officePage } from './officePage';

/**
 * As plain text, the script would have the `>` of its arrow function escaped and wouldn't run. It
 * takes the first form of the document, so no other form may come before it. The reload waits for
 * the reply to the post, so that the new message is in the list.
 */
const script = new Markup(`
document.forms[0].addEventListener('submit', async (event) => {
  event.preventDefault();
  const body = JSON.stringify(Object.fromEntries(new FormData(event.target)));
  await fetch('/office/Chat.json', { method: 'POST', body });
  location.reload();
});
`);

/** The fields have the names of the columns in `Chat`. */
const messageForm = (staff: OfficeRow[]) => html`<form>
<label>To <select name="chto">${staff.map(({ ccode, cdesc }) => html`<option value="${ccode}">${cdesc}</option>`)}</select></label>
<label>Subject <input name="chsubject" required></label>
<label>Message <textarea name="chmessage" rows="3" required></textarea></label>
<button>Send</button> <small>It arrives with the app's next check, or with Refresh under Messages.</small></form>`;

/**
 * The link contains the whole file as base64, so the download needs no further request.
 */
const attachmentLink = (file: OfficeRow) =>
  html`<a download="${attachmentName(file)}" href="data:application/octet-stream;base64,${file.fidata}">${attachmentName(file)}</a> `;

function messageItem(message: OfficeRow, attachments: OfficeRow[]) {
  const readState = message.chread === 'Y' ? 'read' : 'unread';
  // Only messages in the inbox show whether they are read. Elsewhere the name of the folder is
  // shown, whatever `chread` says.
  const state = message.chfolder === 'inbox' ? readState : message.chfolder;
  // Empty fields are dropped, so one copy gives no stray comma. Without copies the text is empty,
  // and the words ", copies to" are left out below.
  const copies = [message.chcc, message.chbcc].filter(Boolean).join(', ');
  return html`<li><b>${message.chsubject}</b>
<small>${message.chtype} from ${message.chfrom} to ${message.chto || message.chmobile}${copies && `, copies to ${copies}`} · ${message.chdate} ${message.chtime} · ${state}</small>
<p class="letter">${message.chmessage}</p>${attachments.map(attachmentLink)}</li>`;
}

export function messagesPage({ database, receiver }: OfficeState): string {
  const staff = database.rows('Code').filter(({ ctype }) => ctype === 'Payemp');
  // The receiver knows the ids of the attachments by the `guid` of the message; the files
  // themselves are rows of `File`.
  const findAttachments = ({ guid }: OfficeRow) =>
    database.rows('File').filter(({ fiid }) => receiver.attachmentIdsOf(guid).includes(fiid!));
  // `toReversed` makes a copy, so the last row comes first on the page while the order in the
  // table stays as it is.
  const latestMessagesFirst = database.rows('Chat').toReversed();
  return officePage(
    'Post room',
    html`<p><a href="/office/">Practice office</a></p>`,
    html`<main><section><h2>Write to a colleague</h2>${messageForm(staff)}</section>
<section><h2>Messages, e-mails and text messages</h2><ul>${latestMessagesFirst.map((message) => messageItem(message, findAttachments(message)))}</ul></section></main>
<script>${script}</script>`,
  );
}
