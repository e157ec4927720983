import '#styles/work/diary.css';
import { html, nothing } from 'lit';
import { icon } from '#core/view/controls/icons';
import type { DiaryEntry } from '#database/rows';
import { type EntryWithKind, entryKindOf } from '#records/diary/entryKind';
import { dates } from '#session/formats/dates';
import { measures } from '#session/formats/measures';
import { translate } from '#session/language/translation';
import { joinWithDashes } from '#values/text/strings';

/** Without one of these letters in `ddcompleted`, the work hasn't been started. */
const statuses: Partial<Record<string, { text: string; icon: string; className: string }>> = {
  S: { text: 'Started', icon: 'started', className: 'started' },
  Y: { text: 'Completed', icon: 'finished', className: 'done' },
};

export const statusOf = ({ ddcompleted: statusLetter }: DiaryEntry) => statuses[statusLetter];

export const statusBadge = (status?: { text: string; icon: string }, className = '') =>
  status ? html`<span class="state ${className}">${icon(status.icon)}${translate(status.text)}</span>` : nothing;

/** The first pattern that matches determines the icon. */
const kindIcons = [
  { pattern: /Survey|Inspection/, icon: 'diary', colour: '#b2c87e' },
  { pattern: /Crate|Crating/, icon: 'crop', colour: '#caa5d3' },
  { pattern: /Uplift|Load/, icon: 'truck', colour: '#b2c87e' },
  { pattern: /Carton|Pack|Unpack/, icon: 'packing', colour: '#caa5d3' },
  { pattern: /Travel/, icon: 'highway', colour: '#f1ce8b' },
  { pattern: /Cont/, icon: 'drafts', colour: '#b2c87e' },
  { pattern: /Delivery/, icon: 'truck', colour: '#84c1ff' },
];

export function kindIcon(entry: EntryWithKind) {
  const kind = entryKindOf(entry);
  const defaultIcon = { icon: 'diary', colour: '#7cb8db' };
  const { icon: iconName, colour } = kindIcons.find(({ pattern }) => pattern.test(kind)) ?? defaultIcon;
  return html`<span class="diaryKind" style="background: ${colour}">${icon(iconName)}</span>`;
}

export const dateAndTime = ({ dddateiso: date, ddtime: startTime }: DiaryEntry): string =>
  joinWithDashes(dates.display(date), measures.displayTime(startTime));

export const diaryLine = (text: string) => (text ? html`<span class="diaryLine">${text}</span>` : nothing);

export const emptyDiaryText = ['No Tasks', 'No Tasks match the current search criteria'] as const;

export const noEntryNotice = () =>
  html`<p class="empty">${translate('Please choose an entry in the diary first.')}</p>`;
