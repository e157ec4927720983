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

function formatJobDetails({ diary: { ddid: entryId }, removal: job }: DiaryListRow): string {
  const { rnumber: jobNumber, rtype: jobType } = job;
  if (!jobNumber) return '';
  const isIdVisible = getParameter('ShowDDIDInDiary') === 'Y';
  const size = jobSize(job);
  return joinWithDashes(isIdVisible ? entryId : '', jobType, size && strings.num(size));
}

const objectCounts = ({ packCount, packed, unpacked }: ObjectCounts) => html`
  <b class="diaryLine">${translate('Total No. of items')}: ${unpacked + packCount}</b>
  ${diaryLine(`${translate('Packages')}: ${packCount} (${translate('Packed')}: ${packed})`)}
  ${diaryLine(`${translate('Unpacked')}: ${unpacked}`)}`;

const warning = (text: string) => statusBadge({ text, icon: 'problem' }, 'diaryWarning');

export const rowClass = (entry: DiaryListRow): string =>
  `diaryEntry ${statusOf(entry.diary)?.className ?? ''} ${isJobOutOfDate(entry) ? 'diaryStale' : ''}`;

export function row(entry: DiaryListRow) {
  const { diary, removal: job, counts, confirmed: crewConfirmation } = entry;
  const { dddesc: description, rpidnumber: jobNumber, ddcomment: comment } = diary;
  const { dddateiso: date, ddtime: startTime, ddonsite: onSiteTime } = diary;
  const isCrewUnconfirmed = crewConfirmation?.toLowerCase() === 'unconfirmed';
  return html`
    <span class="diaryWhen">
      ${startTime ? html`<time title=${translate('Start Time')}>${measures.displayTime(startTime)}</time>` : nothing}
      ${kindIcon(diary)}
    </span>
    <div>
      <span class="diaryTitle"><b>${translate(description)}</b>${diaryLine(dates.display(date))}</span>
      ${diaryLine(joinWithDashes(jobNumber, clientName(job)))}
      ${diaryLine(onSiteTime && `${translate('OnSite Time')}: ${measures.displayTime(onSiteTime)}`)}
      ${diaryLine(addressLine(entry))}
      ${diaryLine(formatJobDetails(entry))}
      ${counts ? objectCounts(counts) : nothing}
      ${diaryLine(toPlainNote(comment))}
      ${isCrewUnconfirmed ? warning('Labour Unconfirmed') : nothing}
      ${isJobOutOfDate(entry) ? warning('Out of date') : nothing}
    </div>`;
}

function entryStatus(entry: DiaryListRow, enabled: boolean) {
  if (isCancelled(entry.removal)) return statusBadge({ text: 'CANCELLED', icon: 'void' }, 'diaryStatus diaryWarning');
  const status = statusOf(entry.diary);
  if (!status) return nothing;
  if (isDiaryStatusLocked()) return statusBadge(status, 'diaryStatus');
  return button({ ...status, enabled, run: () => diaryEntryHandlers.changeStatus(entry) }, 'diaryStatus state');
}

export function actions(entry: DiaryListRow) {
  const enabled = !isJobOutOfDate(entry);
  const isNextEntry = entry === nextDiaryEntry.value;
  const startCommand = {
    text: 'Start',
    icon: 'next',
    visible: canStartWork,
    enabled,
    primary: isNextEntry,
    run: () => diaryEntryHandlers.start(entry),
  };
  const controls = [entryStatus(entry, enabled), button(startCommand, 'diaryStart')];
  return controls.some((control) => control !== nothing) ? html`${controls}` : nothing;
}
