import '#styles/work/diary.css';
import { html, nothing } from 'lit';
import { icon } from '#core/view/controls/icons';
import type { Diary } from '#database/rows';
import { type EntryWithKind, entryKindOf } from '#records/diary/entryKind';
import { dates } from '#session/formats/dates';
import { measures } from '#session/formats/measures';
import { translate } from '#session/language/translation';
import { joinWithDashes } from '#values/text/strings';

/** How the values of `ddcompleted` are shown. Other values mean that nobody has started yet. */
const statuses: Partial<Record<string, { text: string; icon: string; className: string }>> = {
  S: { text: 'Started', icon: 'started', className: 'started' },
  Y: { text: 'Completed', icon: 'finished', className: 'done' },
};

/** Returns how the status of an entry is shown, or undefined if nobody has started it. */
export const statusOf = ({ ddcompleted }: Diary) => statuses[ddcompleted];

export const statusBadge = (status?: { text: string; icon: string }, className = '') =>
  status ? html`<span class="state ${className}">${icon(status.icon)}${translate(status.text)}</span>` : nothing;

/** The icons for kinds of work, such as "Uplift". The first pattern that matches counts. */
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

export const dateAndTime = ({ dddateiso, ddtime }: Diary): string =>
  joinWithDashes(dates.display(dddateiso), measures.displayTime(ddtime));

/** A line of text in the row of an entry. An empty text takes no line. */
export const diaryLine = (text: string) => (text ? html`<span class="diaryLine">${text}</span>` : nothing);

export const noTasks = ['No Tasks', 'No Tasks match the current search criteria'] as const;

export const noEntryNotice = () =>
  html`<p class="empty">${translate('Please choose an entry in the diary first.')}</p>`;
