import { html } from 'lit';
import { icon } from '#core/view/controls/icons';
import type { Diary } from '#database/rows';
import { visitKind } from '#records/diary/visitKind';
import { translate } from '#session/language/translation';
import { line, stateMark, statusOf, when } from './entryParts';

export { look } from './diaryListTemplate';

function iconOf(kind: string): string {
  if (kind.includes('Email')) return 'email';
  return kind.includes('Contact') ? 'phone' : 'diary';
}

export const row = (task: Diary) => html`
  <span class="diaryKind">${icon(iconOf(visitKind(task)))}</span>
  <div><b>${translate(task.dddesc)}</b>${line(when(task))}</div>
  ${stateMark(statusOf(task))}`;
