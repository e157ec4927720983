import { html } from 'lit';
import { toPlainNote } from '#core/view/controls/richText';
import type { Diary } from '#database/rows';
import { translate } from '#session/language/translation';
import { dateAndTime, diaryLine, kindIcon, statusBadge, statusOf } from './entryParts';

export const rowClass = (entry: Diary): string => statusOf(entry)?.className ?? '';

/** A diary entry in the diary of its job. */
export const row = (entry: Diary) => html`
  ${kindIcon(entry)}
  <div><b>${translate(entry.dddesc)}</b>${diaryLine(dateAndTime(entry))}${diaryLine(toPlainNote(entry.ddcomment))}</div>
  ${statusBadge(statusOf(entry))}`;
