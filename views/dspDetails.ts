/*
 * Shows the details of one contact of the job, with commands made for that contact. The first row
 * of form.details is the one shown.
 */
import { html, nothing } from 'lit';
import { toolbar } from '#core/view/controls/commands';
import { emptyMessage } from '#core/view/lists/emptyMessage';
import { page } from '#core/view/pages/page';
import { dspDetailsForm as form } from '#forms/jobs/contacts/dspDetailsForm';
import { getText } from '#session/language/translation';
import { dspDetailsTemplate } from '#templates/jobs/dspDetailsTemplate';
import '#styles/work/jobs.css';

export default page(
  form,
  { title: () => getText(form.details.rows[0]?.cctype ?? '') || 'DSP', forceTitle: true, needsJob: true },
  () => {
    // Undefined when there are no rows. The page then stays blank until loading is done, and only
    // afterwards asks the user to choose an address.
    const [contact] = form.details.rows;
    return contact
      ? html`${toolbar(form.commands(contact))}<div id="dspDetails" class="columns">${dspDetailsTemplate(contact)}</div>`
      : html`${form.details.isLoaded ? emptyMessage(['No Records', "Please choose one of the job's addresses first."]) : nothing}`;
  },
);
