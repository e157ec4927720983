/*
 * Renders the start page of the practice office: the latest changes, the choice of faults, the
 * tables with their row counts, and the companies to begin anew with. The page is built from the
 * database on each call. Its script fetches the same address again and copies the contents of the
 * elements with an id, so one rendering serves the first load and the updates. Clicks are caught
 * on the document, so buttons that an update has replaced go on working.
 */
import { companyNames } from '../company/company';
import type { Fault } from '../faults';
import { type OfficeDatabase, officeKeyColumn, type StoredRow } from '../officeDatabase';
import { parseSyncToken } from '../replyRows';
import { faultChoices } from './faultChoices';
import { html, Markup } from './html';
import { officePage } from './officePage';
import { jobNumberOf, rowTitleOf, tableTitles } from './tableTitles';

const MAX_CHANGES = 12;

interface Change extends StoredRow {
  table: string;
}

/**
 * Rows without changedBy are left out. The times are compared as text, newest first. Deleted rows
 * stay in, and changeItem marks them.
 */
const getLatestChanges = (database: OfficeDatabase): Change[] =>
  database
    .tableNames()
    .flatMap((table) => database.storedRows(table).map((storedRow) => ({ ...storedRow, table })))
    .filter(({ changedBy }) => changedBy)
    .sort((a, b) => b.changedAt.localeCompare(a.changedAt))
    .slice(0, MAX_CHANGES);

function changeItem({ table, row, changedAt, changedBy, isDeleted }: Change) {
  // The key is also the id of the row on the table's page, so the link can jump there. It stands
  // in for the title when no descriptive column is filled.
  const key = row[officeKeyColumn(table)];
  return html`<li>
  <time>${new Date(parseSyncToken(changedAt)).toLocaleTimeString('en-GB')}</time> <b>${changedBy}</b>${isDeleted ? ' deleted' : ''}
  <a href="/office/${table}#${key}">${rowTitleOf(row) || key}</a>
  <small>${tableTitles[table]} ${jobNumberOf(table, row)}</small></li>`;
}

const noChangesText = html`<p>Nothing yet. Open <a href="/" target="tavu">the app</a>, sign in as <b>JS</b> (surveyor) or
<b>KB</b> (crew) with the password <b>practice</b>, change something, and see it arrive here.</p>`;

const faultButton = (label: string, fault: Fault, currentFault: Fault) => {
  const faultJson = JSON.stringify(fault);
  // Compared as JSON text, so the order of the properties counts: the same fault with its
  // properties in another order would not show as pressed.
  const isCurrent = faultJson === JSON.stringify(currentFault);
  return html`<button data-fault="${faultJson}" aria-pressed="${isCurrent}">${label}</button>`;
};

/** Every 2 seconds, all elements with an `id` are updated from a new copy of the page. */
const script = new Markup(`
const update = async () => {
  const reply = await fetch(location.href).catch(() => undefined);
  if (!reply?.ok) return;
  const newPage = new DOMParser().parseFromString(await reply.text(), 'text/html');
  for (const element of document.querySelectorAll('[id]')) element.innerHTML = newPage.getElementById(element.id).innerHTML;
};
const post = (command, body = {}) => fetch('/office/' + command, { method: 'POST', body: JSON.stringify(body) });
document.addEventListener('click', async ({ target }) => {
  const { fault, company } = target.dataset;
  if (fault) {
    await post('misbehave');
    await post('misbehave', { ...JSON.parse(fault), times: 1e9 });
  }
  if (company !== undefined) {
    if (!confirm('Everything that was sent to the office will be gone.')) return;
    await post('reset', { company });
  }
  if (fault || company !== undefined) await update();
});
setInterval(() => document.hidden || update(), 2000);
`);

/**
 * The script sends a choice with times set to 1e9, so times is taken off again before the fault is
 * compared with the choices.
 */
export function overviewPage(database: OfficeDatabase, { times: _, ...currentFault }: Fault): string {
  const changes = getLatestChanges(database);
  const changeList = changes.length ? html`<ul>${changes.map(changeItem)}</ul>` : noChangesText;
  const faultButtons = faultChoices.map(([label, fault]) => faultButton(label, fault, currentFault));
  const tableItems = Object.entries(tableTitles).map(
    ([table, title]) =>
      html`<li><a href="/office/${table}">${title}</a> <small>${database.rows(table).length}</small></li>`,
  );
  const companyButtons = Object.entries(companyNames).map(
    ([key, name]) => html`<button data-company="${key}" aria-pressed="${key === database.company}">${name}</button>`,
  );
  // The elements with an id are there in each rendering, even if they have nothing to show: the
  // script looks each of them up in the new page and would fail on a missing one. That is why the
  // id is on the div around the changes and not on the list, which gives way to a text when there
  // are none.
  return officePage(
    'Practice office',
    html`<p><span id="company">${companyNames[database.company]}</span>. A company that does not exist. <a href="/" target="tavu">Open the app</a> · <a href="/office/post">Post room</a></p>`,
    html`<main>
<section><h2>What came in last</h2><div id="changes">${changeList}</div></section>
<section><h2>How the office answers the app</h2>
<p>Choose a trouble and go on working in the app: nothing may get lost.</p><div id="faults">${faultButtons}</div></section>
<section><h2>What the office holds</h2><ul class="tables" id="tables">${tableItems}</ul></section>
<section><h2>Begin anew, as on the first day</h2><p id="companies">${companyButtons}</p>
<small>Another company has other settings, words and units. A phone that is signed in gets them with “Refresh Codes”.</small></section>
</main>
<script>${script}</script>`,
  );
}
