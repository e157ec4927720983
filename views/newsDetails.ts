import { html } from 'lit';
import { richText } from '#core/view/controls/richText';
import { page } from '#core/view/pages/page';
import type { Diary } from '#database/rows';
import { newsDetailsForm as form } from '#forms/news/newsDetailsForm';
import { toHtml } from '#values/text/notes';

const newsDetailsTemplate = ({ ddcomment, dddebrief }: Diary) => html`
  <h2>${ddcomment}</h2>
  <div class="readingText">${richText(toHtml(dddebrief))}</div>`;

export default page(form, { title: 'News Item' }, () => form.markup(newsDetailsTemplate));
