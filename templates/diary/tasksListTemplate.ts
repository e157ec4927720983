import { html } from 'lit';
import { icon } from '#core/view/controls/icons';
import type { DiaryEntry } from '#database/rows';
import { entryKindOf } from '#records/diary/entryKind';
import { translate } from '#session/language/translation';
import { dateAndTime, diaryLine, statusBadge, statusOf } from './entryParts';

export { rowClass } from './diaryListTemplate';

function iconNameOf(kind: string): string {
  if (kind.includes('Email')) return 'email';
  return kind.includes('Contact') ? 'phone' : 'diary';
}

export function row(task: DiaryEntry) {
  const { dddesc: description } = task;
  return html`
    <span class="diaryKind">${icon(iconNameOf(entryKindOf(task)))}</span>
    <div><b>${translate(description)}</b>${diaryLine(dateAndTime(task))}</div>
    ${statusBadge(statusOf(task))}`;
}
