/*
 * Shows the logged events as a searchable list below the form's commands. Each event passes
 * through `row`, which builds its text, and through `eventMapButton`, which supplies its action.
 */
import '#styles/shared/status.css';
import { html, nothing } from 'lit';
import { eventMapButton } from '#core/maps/mapButton';
import { toolbar } from '#core/view/controls/commands';
import { icon } from '#core/view/controls/icons';
import { list } from '#core/view/lists/list';
import { page } from '#core/view/pages/page';
import type { StoredEvent } from '#database/rows';
import { statusForm } from '#forms/status/statusForm';
import { dates } from '#session/formats/dates';
import { measures } from '#session/formats/measures';
import { strings } from '#session/formats/strings';
import { translate } from '#session/language/translation';

const highLevelBadge = () => html`<span class="state">${icon('problem')}${translate('High')}</span>`;

/**
 * The details arrive as one text with HTML line breaks. The split accepts `<br>`, `<br/>` and `<BR
 * />`, so "a<br/>b" becomes the parts "a" and "b". An empty address or empty details leave out
 * their paragraph.
 */
function row(event: StoredEvent) {
  const { ebrief: summary, edetails: details, erep: user, elocation: address, elevel: level } = event;
  const { edateiso: date, etime: time, etype: type, enumber: jobNumber } = event;
  // The level is a text, so the comparison needs '1' in quotes. Any other level gets neither the
  // badge nor the highlight.
  const isImportant = level === '1';
  const isJobEvent = type === 'Removals';
  return html`
    <div class="statusEvent ${isImportant ? 'statusHigh' : ''}">
      <p class="statusBrief"><b>${translate(summary)}</b>${isImportant ? highLevelBadge() : nothing}</p>
      <p>${user} - ${dates.display(date)} ${measures.displayTime(time)}${isJobEvent ? ` - ${jobNumber}` : ''}</p>
      ${address ? html`<p>${address}</p>` : nothing}
      ${details ? html`<p>${strings.arrayToHtml(details.split(/<br\s*\/?>/i))}</p>` : nothing}
    </div>`;
}

const statusListTemplate = { row, actions: (event: StoredEvent) => eventMapButton(event) };

/**
 * Both are taken once, when the module loads. The form must therefore change these objects and not
 * replace them, or the page would keep showing the old ones.
 */
const { loggedEvents, commands } = statusForm;

const emptyText = ['No Events', 'No events match the current search criteria'] as const;

export default page(
  statusForm,
  { title: 'Status', needsJob: ({ isJob }) => isJob === 'true' },
  () => html`
    ${toolbar(commands)}
    ${list('statusList', { rows: loggedEvents, template: statusListTemplate, searchable: true, emptyText })}`,
);
