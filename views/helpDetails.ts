import { page } from '#core/view/pages/page';
import { helpDetailsForm as form } from '#forms/help/helpDetailsForm';
import { helpDetailsTemplate } from '#templates/help/helpDetailsTemplate';

export default page(form, { title: 'Help Item' }, () => form.markup(helpDetailsTemplate));
