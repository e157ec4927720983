import '#styles/shared/status.css';
import { html } from 'lit';
import { toolbar } from '#core/view/controls/commands';
import { list } from '#core/view/lists/list';
import { page } from '#core/view/pages/page';
import { statusForm } from '#forms/status/statusForm';
import * as statusListTemplate from '#templates/status/statusListTemplate';

const { logged, commands } = statusForm;

const noEvents = ['No Events', 'No events match the current search criteria'] as const;

export default page(
  statusForm,
  { title: 'Status', needsJob: ({ isJob }) => isJob === 'true' },
  () => html`
    ${toolbar(commands)}
    ${list('statusList', { rows: logged, template: statusListTemplate, searchable: true, empty: noEvents })}`,
);
