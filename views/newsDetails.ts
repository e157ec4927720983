import { html } from 'lit';
import { richText } from '#core/view/controls/richText';
import { page } from '#core/view/pages/page';
import type { DiaryEntry } from '#database/rows';
import { newsDetailsForm as form } from '#forms/news/newsDetailsForm';
import { toHtml } from '#values/text/notes';

const newsDetailsTemplate = ({ ddcomment: headline, dddebrief: text }: DiaryEntry) => html`
  <h2>${headline}</h2>
  <div class="readingText">${richText(toHtml(text))}</div>`;

export default page(form, { title: 'News Item' }, () => form.markup(newsDetailsTemplate));
