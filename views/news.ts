import '#styles/shared/reading.css';
import { html } from 'lit';
import { toolbar } from '#core/view/controls/commands';
import { icon } from '#core/view/controls/icons';
import { richText } from '#core/view/controls/richText';
import { list } from '#core/view/lists/list';
import { page } from '#core/view/pages/page';
import type { DiaryEntry } from '#database/rows';
import { newsForm as form } from '#forms/news/newsForm';
import { dates } from '#session/formats/dates';
import { measures } from '#session/formats/measures';
import { toHtml } from '#values/text/notes';
import { shortenMarkup } from '#values/text/shorten';

const row = ({ ddcomment: headline, dddateiso: date, ddtime: time, dddebrief: text }: DiaryEntry) => html`
  <div>
    <b>${headline}</b>
    <span class="sub">${dates.display(date)} @ ${measures.displayTime(time)}</span>
    <div class="readingText">${richText(shortenMarkup(toHtml(text), 150, 149))}</div>
  </div>
  ${icon('next')}`;

const newsListTemplate = { row };

export default page(
  form,
  { title: 'News' },
  () => html`
    ${toolbar(form.commands)}
    ${list('newsList', {
      rows: form.news,
      template: newsListTemplate,
      onTap: form.open,
      onPull: form.refresh,
      searchable: true,
      emptyText: 'No News Available',
    })}`,
);
