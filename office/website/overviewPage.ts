import { companyNames } from '../company/company';
import type { Fault } from '../faults';
import { type OfficeDatabase, officeKeyColumn, type StoredRow } from '../officeDatabase';
import { parseSyncToken } from '../replyRows';
import { faultChoices } from './faultChoices';
import { html, Markup } from './html';
import { officePage } from './officePage';
import { jobNumberOf, rowTitleOf, tableTitles } from './tableTitles';

const NEWEST = 12;

interface Arrival extends StoredRow {
  table: string;
}

/** What people have sent, the newest first. */
const arrivals = (books: OfficeDatabase): Arrival[] =>
  books
    .tableNames()
    .flatMap((table) => books.storedRows(table).map((entry) => ({ ...entry, table })))
    .filter(({ changedBy }) => changedBy)
    .sort((one, other) => other.changedAt.localeCompare(one.changedAt))
    .slice(0, NEWEST);

const arrival = ({ table, row, changedAt, changedBy, isDeleted }: Arrival) => html`<li>
  <time>${new Date(parseSyncToken(changedAt)).toLocaleTimeString('en-GB')}</time> <b>${changedBy}</b>${isDeleted ? ' deleted' : ''}
  <a href="/office/${table}#${row[officeKeyColumn(table)]}">${rowTitleOf(row) || row[officeKeyColumn(table)]}</a>
  <small>${tableTitles[table]} ${jobNumberOf(table, row)}</small></li>`;

const waiting = html`<p>Nothing yet. Open <a href="/" target="tavu">the app</a>, sign in as <b>JS</b> (surveyor) or
<b>KB</b> (crew) with the password <b>practice</b>, change something, and see it arrive here.</p>`;

const trouble =
  (present: string) =>
  ([label, how]: [string, Fault]) =>
    html`<button data-trouble="${JSON.stringify(how)}" aria-pressed="${JSON.stringify(how) === present}">${label}</button>`;

/** Parts with an id are drawn anew while somebody looks. */
const script = new Markup(`
const draw = async () => {
  const reply = await fetch(location.href).catch(() => undefined);
  if (!reply?.ok) return;
  const fresh = new DOMParser().parseFromString(await reply.text(), 'text/html');
  for (const part of document.querySelectorAll('[id]')) part.innerHTML = fresh.getElementById(part.id).innerHTML;
};
const post = (place, body = {}) => fetch('/office/' + place, { method: 'POST', body: JSON.stringify(body) });
document.addEventListener('click', async ({ target }) => {
  const { trouble, company } = target.dataset;
  if (trouble) {
    await post('misbehave');
    await post('misbehave', { ...JSON.parse(trouble), times: 1e9 });
  }
  if (company !== undefined) {
    if (!confirm('Everything that was sent to the office will be gone.')) return;
    await post('reset', { company });
  }
  if (trouble || company !== undefined) await draw();
});
setInterval(() => document.hidden || draw(), 2000);
`);

/** What the office holds, what came last, and the means to try the app with. */
export function overviewPage(books: OfficeDatabase, { times: _, ...mischief }: Fault): string {
  const latest = arrivals(books);
  const tables = Object.entries(tableTitles).map(
    ([table, words]) =>
      html`<li><a href="/office/${table}">${words}</a> <small>${books.rows(table).length}</small></li>`,
  );
  const choices = Object.entries(companyNames).map(
    ([key, name]) => html`<button data-company="${key}" aria-pressed="${key === books.company}">${name}</button>`,
  );
  return officePage(
    'Practice office',
    html`<p><span id="company">${companyNames[books.company]}</span>. A company that does not exist. <a href="/" target="tavu">Open the app</a> · <a href="/office/post">Post room</a></p>`,
    html`<main>
<section><h2>What came in last</h2><div id="arrivals">${latest.length ? html`<ul>${latest.map(arrival)}</ul>` : waiting}</div></section>
<section><h2>How the office answers the app</h2>
<p>Choose a trouble and go on working in the app: nothing may get lost.</p><div id="troubles">${faultChoices.map(trouble(JSON.stringify(mischief)))}</div></section>
<section><h2>What the office holds</h2><ul class="tables" id="tables">${tables}</ul></section>
<section><h2>Begin anew, as on the first day</h2><p id="companies">${choices}</p>
<small>Another company has other settings, words and units. A phone that is signed in gets them with “Refresh Codes”.</small></section>
</main>
<script>${script}</script>`,
  );
}
