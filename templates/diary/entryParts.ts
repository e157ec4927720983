import '#styles/work/diary.css';
import { html, nothing } from 'lit';
import { icon } from '#core/view/controls/icons';
import type { DiaryEntry } from '#database/rows';
import { type EntryWithKind, entryKindOf } from '#records/diary/entryKind';
import { dates } from '#session/formats/dates';
import { measures } from '#session/formats/measures';
import { translate } from '#session/language/translation';
import { joinWithDashes } from '#values/text/strings';

/**
 * How the status of a diary entry is shown, by the letter that is stored in `ddcompleted`. Without one of these
 * letters, the work hasn't been started.
 */
const statuses: Partial<Record<string, { text: string; icon: string; className: string }>> = {
  S: { text: 'Started', icon: 'started', className: 'started' },
  Y: { text: 'Completed', icon: 'finished', className: 'done' },
};

/** Returns how the status of a diary entry is shown, or undefined if the work hasn't been started. */
export const statusOf = ({ ddcompleted: statusLetter }: DiaryEntry) => statuses[statusLetter];

/** Shows the status of a diary entry, such as "Started", with its icon. Without a status, nothing is shown. */
export const statusBadge = (status?: { text: string; icon: string }, className = '') =>
  status ? html`<span class="state ${className}">${icon(status.icon)}${translate(status.text)}</span>` : nothing;

/**
 * The icons for kinds of work in the diary, such as "Uplift". If several patterns match, the first one determines the
 * icon.
 */
const kindIcons = [
  { pattern: /Survey|Inspection/, icon: 'diary', colour: '#b2c87e' },
  { pattern: /Crate|Crating/, icon: 'crop', colour: '#caa5d3' },
  { pattern: /Uplift|Load/, icon: 'truck', colour: '#b2c87e' },
  { pattern: /Carton|Pack|Unpack/, icon: 'packing', colour: '#caa5d3' },
  { pattern: /Travel/, icon: 'highway', colour: '#f1ce8b' },
  { pattern: /Cont/, icon: 'drafts', colour: '#b2c87e' },
  { pattern: /Delivery/, icon: 'truck', colour: '#84c1ff' },
];

/** The icon beside a diary entry, which shows the kind of work. */
export function kindIcon(entry: EntryWithKind) {
  const kind = entryKindOf(entry);
  const defaultIcon = { icon: 'diary', colour: '#7cb8db' };
  const { icon: iconName, colour } = kindIcons.find(({ pattern }) => pattern.test(kind)) ?? defaultIcon;
  return html`<span class="diaryKind" style="background: ${colour}">${icon(iconName)}</span>`;
}

export const dateAndTime = ({ dddateiso: date, ddtime: startTime }: DiaryEntry): string =>
  joinWithDashes(dates.display(date), measures.displayTime(startTime));

/** A line of text below the title of a diary entry. Nothing is drawn for an empty text. */
export const diaryLine = (text: string) => (text ? html`<span class="diaryLine">${text}</span>` : nothing);

/** The heading and the text that are shown in place of an empty diary. */
export const emptyDiaryText = ['No Tasks', 'No Tasks match the current search criteria'] as const;

/** The text of a page that shows a diary entry, if the user hasn't selected one yet. */
export const noEntryNotice = () =>
  html`<p class="empty">${translate('Please choose an entry in the diary first.')}</p>`;
