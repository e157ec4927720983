import '#styles/shared/status.css';
import { html, nothing } from 'lit';
import { toolbar } from '#core/view/controls/commands';
import { list } from '#core/view/lists/list';
import { page } from '#core/view/pages/page';
import { statusForm } from '#forms/status/statusForm';
import { translate } from '#session/language/translation';
import * as statusListTemplate from '#templates/status/statusListTemplate';

const { logged, commands } = statusForm;

const noEvents = () => html`
  <div class="empty">
    <h2>${translate('No Events')}</h2>
    <p>${translate('No events match the current search criteria')}</p>
  </div>`;

export default page(
  statusForm,
  { title: 'Status', needsJob: ({ isJob }) => isJob === 'true' },
  () => html`
    ${toolbar(commands)}
    ${list('statusList', { rows: logged, template: statusListTemplate, searchable: true, empty: '' })}
    ${logged.isFilled && !logged.rows.length ? noEvents() : nothing}`,
);
