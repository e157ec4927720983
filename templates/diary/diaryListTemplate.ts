import { html } from 'lit';
import { plainNote } from '#core/view/controls/richText';
import type { Diary } from '#database/rows';
import { translate } from '#session/language/translation';
import { kindIcon, line, stateMark, statusOf, when } from './entryParts';

export const look = (entry: Diary): string => statusOf(entry)?.look ?? '';

export const row = (entry: Diary) => html`
  ${kindIcon(entry)}
  <div><b>${translate(entry.dddesc)}</b>${line(when(entry))}${line(plainNote(entry.ddcomment))}</div>
  ${stateMark(statusOf(entry))}`;
