import '#styles/work/diary.css';
import { html, nothing } from 'lit';
import { icon } from '#core/view/controls/icons';
import type { Diary } from '#database/rows';
import { type EntryWithKind, entryKindOf } from '#records/diary/entryKind';
import { dates } from '#session/formats/dates';
import { measures } from '#session/formats/measures';
import { translate } from '#session/language/translation';
import { joinWithDashes } from '#values/text/strings';

const statuses: Partial<Record<string, { text: string; icon: string; className: string }>> = {
  S: { text: 'Started', icon: 'started', className: 'started' },
  Y: { text: 'Completed', icon: 'finished', className: 'done' },
};

export const statusOf = ({ ddcompleted }: Diary) => statuses[ddcompleted];

export const statusBadge = (mark?: { text: string; icon: string }, classes = '') =>
  mark ? html`<span class="state ${classes}">${icon(mark.icon)}${translate(mark.text)}</span>` : nothing;

const looks = [
  { words: /Survey|Inspection/, icon: 'diary', colour: '#b2c87e' },
  { words: /Crate|Crating/, icon: 'crop', colour: '#caa5d3' },
  { words: /Uplift|Load/, icon: 'truck', colour: '#b2c87e' },
  { words: /Carton|Pack|Unpack/, icon: 'packing', colour: '#caa5d3' },
  { words: /Travel/, icon: 'highway', colour: '#f1ce8b' },
  { words: /Cont/, icon: 'drafts', colour: '#b2c87e' },
  { words: /Delivery/, icon: 'truck', colour: '#84c1ff' },
];

export function kindIcon(entry: EntryWithKind) {
  const kind = entryKindOf(entry);
  const look = looks.find(({ words }) => words.test(kind)) ?? { icon: 'diary', colour: '#7cb8db' };
  return html`<span class="diaryKind" style="background: ${look.colour}">${icon(look.icon)}</span>`;
}

export const dateAndTime = ({ dddateiso, ddtime }: Diary): string =>
  joinWithDashes(dates.display(dddateiso), measures.displayTime(ddtime));

export const diaryLine = (text: string) => (text ? html`<span class="diaryLine">${text}</span>` : nothing);

export const noTasks = ['No Tasks', 'No Tasks match the current search criteria'] as const;

export const noEntryNotice = () =>
  html`<p class="empty">${translate('Please choose an entry in the diary first.')}</p>`;
