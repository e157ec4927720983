import { html, nothing } from 'lit';
import { button } from '#core/view/controls/commands';
import { toPlainNote } from '#core/view/controls/richText';
import {
  canStartWork,
  diaryEntryHandlers,
  isDiaryStatusLocked,
  nextDiaryEntry,
} from '#forms/diary/daily/entryHandlers';
import { addressLine, type DiaryListRow, isJobOutOfDate, type ObjectCounts } from '#forms/diary/daily/listRow';
import { clientName, isCancelled, jobSize } from '#records/jobs/jobValues';
import { getParameter } from '#session/codes';
import { dates } from '#session/formats/dates';
import { measures } from '#session/formats/measures';
import { strings } from '#session/formats/strings';
import { translate } from '#session/language/translation';
import { joinWithDashes } from '#values/text/strings';
import { diaryLine, kindIcon, statusBadge, statusOf } from './entryParts';

/** Returns the type and the size of the job, and the id of the entry if the company wants that. */
function formatJobDetails({ diary, removal }: DiaryListRow): string {
  if (!removal.rnumber) return '';
  const isIdVisible = getParameter('ShowDDIDInDiary') === 'Y';
  const size = jobSize(removal);
  return joinWithDashes(isIdVisible ? diary.ddid : '', removal.rtype, size && strings.num(size));
}

const objectCounts = ({ packCount, packed, unpacked }: ObjectCounts) => html`
  <b class="diaryLine">${translate('Total No. of items')}: ${unpacked + packCount}</b>
  ${diaryLine(`${translate('Packages')}: ${packCount} (${translate('Packed')}: ${packed})`)}
  ${diaryLine(`${translate('Unpacked')}: ${unpacked}`)}`;

const warning = (text: string) => statusBadge({ text, icon: 'problem' }, 'diaryWarning');

export const rowClass = (entry: DiaryListRow): string =>
  `diaryEntry ${statusOf(entry.diary)?.className ?? ''} ${isJobOutOfDate(entry) ? 'diaryStale' : ''}`;

/** An entry of the daily diary: its time on the left, then its description, job, address and notes. */
export function row(entry: DiaryListRow) {
  const { diary, removal, counts, confirmed } = entry;
  return html`
    <span class="diaryWhen">
      ${diary.ddtime ? html`<time title=${translate('Start Time')}>${measures.displayTime(diary.ddtime)}</time>` : nothing}
      ${kindIcon(diary)}
    </span>
    <div>
      <span class="diaryTitle"><b>${translate(diary.dddesc)}</b>${diaryLine(dates.display(diary.dddateiso))}</span>
      ${diaryLine(joinWithDashes(diary.rpidnumber, clientName(removal)))}
      ${diaryLine(diary.ddonsite && `${translate('OnSite Time')}: ${measures.displayTime(diary.ddonsite)}`)}
      ${diaryLine(addressLine(entry))}
      ${diaryLine(formatJobDetails(entry))}
      ${counts ? objectCounts(counts) : nothing}
      ${diaryLine(toPlainNote(diary.ddcomment))}
      ${confirmed?.toLowerCase() === 'unconfirmed' ? warning('Labour Unconfirmed') : nothing}
      ${isJobOutOfDate(entry) ? warning('Out of date') : nothing}
    </div>`;
}

/** The status of an entry, such as "Started". It is a button unless the status is locked. A new entry has no status. */
function entryStatus(entry: DiaryListRow, enabled: boolean) {
  if (isCancelled(entry.removal)) return statusBadge({ text: 'CANCELLED', icon: 'void' }, 'diaryStatus diaryWarning');
  const status = statusOf(entry.diary);
  if (!status) return nothing;
  if (isDiaryStatusLocked()) return statusBadge(status, 'diaryStatus');
  return button({ ...status, enabled, run: () => diaryEntryHandlers.changeStatus(entry) }, 'diaryStatus state');
}

/** The status of an entry and its "Start" button. The button of the next entry is highlighted. */
export function actions(entry: DiaryListRow) {
  const enabled = !isJobOutOfDate(entry);
  const primary = entry === nextDiaryEntry.value;
  const parts = [
    entryStatus(entry, enabled),
    button(
      {
        text: 'Start',
        icon: 'next',
        visible: canStartWork,
        enabled,
        primary,
        run: () => diaryEntryHandlers.start(entry),
      },
      'diaryStart',
    ),
  ];
  return parts.some((part) => part !== nothing) ? html`${parts}` : nothing;
}
