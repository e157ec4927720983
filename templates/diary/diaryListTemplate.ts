import { html } from 'lit';
import { toPlainNote } from '#core/view/controls/richText';
import type { DiaryEntry } from '#database/rows';
import { translate } from '#session/language/translation';
import { dateAndTime, diaryLine, kindIcon, statusBadge, statusOf } from './entryParts';

export const rowClass = (entry: DiaryEntry): string => statusOf(entry)?.className ?? '';

export function row(entry: DiaryEntry) {
  const { dddesc: description, ddcomment: comment } = entry;
  return html`
    ${kindIcon(entry)}
    <div><b>${translate(description)}</b>${diaryLine(dateAndTime(entry))}${diaryLine(toPlainNote(comment))}</div>
    ${statusBadge(statusOf(entry))}`;
}
