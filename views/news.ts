import { html } from 'lit';
import { toolbar } from '#core/view/controls/commands';
import { list } from '#core/view/lists/list';
import { page } from '#core/view/pages/page';
import { newsForm as form } from '#forms/news/newsForm';
import * as newsListTemplate from '#templates/news/newsListTemplate';
import '#styles/shared/reading.css';

export default page(
  form,
  { title: 'News' },
  () => html`
    ${toolbar(form.commands)}
    ${list('newsList', {
      rows: form.news,
      template: newsListTemplate,
      tap: form.open,
      pull: form.refresh,
      searchable: true,
      empty: 'No News Available',
    })}`,
);
