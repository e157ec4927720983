import '#styles/shared/status.css';
import { html, nothing } from 'lit';
import { eventMapButton } from '#core/maps/mapButton';
import { toolbar } from '#core/view/controls/commands';
import { icon } from '#core/view/controls/icons';
import { list } from '#core/view/lists/list';
import { page } from '#core/view/pages/page';
import type { Event } from '#database/rows';
import { statusForm } from '#forms/status/statusForm';
import { dates } from '#session/formats/dates';
import { measures } from '#session/formats/measures';
import { strings } from '#session/formats/strings';
import { translate } from '#session/language/translation';

const highLevelBadge = () => html`<span class="state">${icon('problem')}${translate('High')}</span>`;

/** An event with its text, user, time and place. The level "1" is high, and such events are marked. */
function row(event: Event) {
  const { ebrief, erep, edateiso, etime, etype, enumber, elocation, edetails, elevel } = event;
  const isHigh = elevel === '1';
  return html`
    <div class="statusEvent ${isHigh ? 'statusHigh' : ''}">
      <p class="statusBrief"><b>${translate(ebrief)}</b>${isHigh ? highLevelBadge() : nothing}</p>
      <p>${erep} - ${dates.display(edateiso)} ${measures.displayTime(etime)}${etype === 'Removals' ? ` - ${enumber}` : ''}</p>
      ${elocation ? html`<p>${elocation}</p>` : nothing}
      ${edetails ? html`<p>${strings.arrayToHtml(edetails.split(/<br\s*\/?>/i))}</p>` : nothing}
    </div>`;
}

const statusListTemplate = { row, actions: (event: Event) => eventMapButton(event) };

const { loggedEvents, commands } = statusForm;

const emptyText = ['No Events', 'No events match the current search criteria'] as const;

/** The page that lists the logged events of a job or of the user. */
export default page(
  statusForm,
  { title: 'Status', needsJob: ({ isJob }) => isJob === 'true' },
  () => html`
    ${toolbar(commands)}
    ${list('statusList', { rows: loggedEvents, template: statusListTemplate, searchable: true, emptyText })}`,
);
