import { html } from 'lit';
import { toolbar } from '#core/view/controls/commands';
import { list } from '#core/view/lists/list';
import { page } from '#core/view/pages/page';
import { dspForm as form } from '#forms/jobs/contacts/dspForm';
import * as dspListTemplate from '#templates/jobs/dspListTemplate';
import '#styles/work/jobs.css';

/** Lists the job's destination services (DSP), such as people and schools, or its addresses. */
export default page(
  form,
  { title: ({ type }) => type || 'DSP', forceTitle: true, needsJob: true },
  () => html`
    ${toolbar(form.commands)}
    ${list('dspList', {
      rows: form.contacts,
      template: dspListTemplate,
      onTap: form.open,
      className: 'cards pairs',
      emptyText: 'Nothing of this kind has been entered for the job.',
    })}`,
);
