import { page } from '#core/view/pages/page';
import { newsDetailsForm as form } from '#forms/news/newsDetailsForm';
import { newsDetailsTemplate } from '#templates/news/newsDetailsTemplate';

export default page(form, { title: 'News Item' }, () => form.markup(newsDetailsTemplate));
