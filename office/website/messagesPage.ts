import { attachmentName } from '#core/mail/wrapper';
import type { OfficeRow } from '../company/createRows';
import type { OfficeState } from '../operations/operationHandler';
import { html, Markup } from './html';
import { officePage } from './officePage';

const script = new Markup(`
document.forms[0].addEventListener('submit', async (event) => {
  event.preventDefault();
  const body = JSON.stringify(Object.fromEntries(new FormData(event.target)));
  await fetch('/office/Chat.json', { method: 'POST', body });
  location.reload();
});
`);

const writing = (staff: OfficeRow[]) => html`<form>
<label>To <select name="chto">${staff.map(({ ccode, cdesc }) => html`<option value="${ccode}">${cdesc}</option>`)}</select></label>
<label>Subject <input name="chsubject" required></label>
<label>Message <textarea name="chmessage" rows="3" required></textarea></label>
<button>Send</button> <small>It arrives with the app's next check, or with Refresh under Messages.</small></form>`;

const download = (file: OfficeRow) =>
  html`<a download="${attachmentName(file)}" href="data:application/octet-stream;base64,${file.fidata}">${attachmentName(file)}</a> `;

function letter(row: OfficeRow, files: OfficeRow[]) {
  const state = row.chfolder === 'inbox' ? (row.chread === 'Y' ? 'read' : 'unread') : row.chfolder;
  const copies = [row.chcc, row.chbcc].filter(Boolean).join(', ');
  return html`<li><b>${row.chsubject}</b>
<small>${row.chtype} from ${row.chfrom} to ${row.chto || row.chmobile}${copies && `, copies to ${copies}`} · ${row.chdate} ${row.chtime} · ${state}</small>
<p class="letter">${row.chmessage}</p>${files.map(download)}</li>`;
}

/** Where the office writes to the crew, and sees what was sent through it. */
export function messagesPage({ database, receiver }: OfficeState): string {
  const staff = database.rows('Code').filter(({ ctype }) => ctype === 'Payemp');
  const filesOf = ({ guid }: OfficeRow) =>
    database.rows('File').filter(({ fiid }) => receiver.attachmentIdsOf(guid).includes(fiid!));
  const letters = database.rows('Chat').toReversed();
  return officePage(
    'Post room',
    html`<p><a href="/office/">Practice office</a></p>`,
    html`<main><section><h2>Write to a colleague</h2>${writing(staff)}</section>
<section><h2>Messages, e-mails and text messages</h2><ul>${letters.map((row) => letter(row, filesOf(row)))}</ul></section></main>
<script>${script}</script>`,
  );
}
