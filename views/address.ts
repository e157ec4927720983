/*
 * Lists the form's addresses for the current job as cards, for reading only: the list gets no tap
 * handler and the page has no toolbar.
 */
import { list } from '#core/view/lists/list';
import { page } from '#core/view/pages/page';
import { addressForm as form } from '#forms/jobs/contacts/addressForm';
import * as addressListTemplate from '#templates/jobs/addressListTemplate';

export default page(form, { title: 'Addresses', forceTitle: true, needsJob: true }, () =>
  list('addressList', {
    rows: form.addresses,
    template: addressListTemplate,
    className: 'cards pairs',
    emptyText: 'This job has no further addresses.',
  }),
);
