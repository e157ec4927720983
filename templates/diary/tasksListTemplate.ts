import { html } from 'lit';
import { icon } from '#core/view/controls/icons';
import type { Diary } from '#database/rows';
import { entryKindOf } from '#records/diary/entryKind';
import { translate } from '#session/language/translation';
import { dateAndTime, diaryLine, statusBadge, statusOf } from './entryParts';

export { rowClass } from './diaryListTemplate';

function iconOf(kind: string): string {
  if (kind.includes('Email')) return 'email';
  return kind.includes('Contact') ? 'phone' : 'diary';
}

export const row = (task: Diary) => html`
  <span class="diaryKind">${icon(iconOf(entryKindOf(task)))}</span>
  <div><b>${translate(task.dddesc)}</b>${diaryLine(dateAndTime(task))}</div>
  ${statusBadge(statusOf(task))}`;
