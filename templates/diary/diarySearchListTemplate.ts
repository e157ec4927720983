import { html, nothing } from 'lit';
import { clientName, isCancelled, jobSize } from '#core/summary/jobValues';
import { button } from '#core/view/controls/commands';
import { plainNote } from '#core/view/controls/richText';
import { addressLine, type DiaryListRow, isOutOfDate, type ObjectCounts } from '#forms/diary/daily/listRow';
import { canStart, isStatusFixed, upNext, work } from '#forms/diary/daily/work';
import { parameter } from '#session/codes';
import { dates } from '#session/formats/dates';
import { measures } from '#session/formats/measures';
import { strings } from '#session/formats/strings';
import { translate } from '#session/language/translation';
import { dashed } from '#values/text/strings';
import { kindIcon, line, stateMark, statusOf } from './entryParts';

function jobFacts({ diary, removal }: DiaryListRow): string {
  if (!removal.rnumber) return '';
  const showsId = parameter('ShowDDIDInDiary') === 'Y';
  const size = jobSize(removal);
  return dashed(showsId ? diary.ddid : '', removal.rtype, size && strings.num(size));
}

const objects = ({ packCount, packed, unpacked }: ObjectCounts) => html`
  <b class="diaryLine">${translate('Total No. of items')}: ${unpacked + packCount}</b>
  ${line(`${translate('Packages')}: ${packCount} (${translate('Packed')}: ${packed})`)}
  ${line(`${translate('Unpacked')}: ${unpacked}`)}`;

const warning = (text: string) => stateMark({ text, icon: 'problem' }, 'diaryWarning');

export const look = (entry: DiaryListRow): string =>
  `diaryEntry ${statusOf(entry.diary)?.look ?? ''} ${isOutOfDate(entry) ? 'diaryStale' : ''}`;

export function row(entry: DiaryListRow) {
  const { diary, removal, counts, confirmed } = entry;
  return html`
    <span class="diaryWhen">
      ${diary.ddtime ? html`<time title=${translate('Start Time')}>${measures.clock(diary.ddtime)}</time>` : nothing}
      ${kindIcon(diary)}
    </span>
    <div>
      <span class="diaryTitle"><b>${translate(diary.dddesc)}</b>${line(dates.display(diary.dddateiso))}</span>
      ${line(dashed(diary.rpidnumber, clientName(removal)))}
      ${line(diary.ddonsite && `${translate('OnSite Time')}: ${measures.clock(diary.ddonsite)}`)}
      ${line(addressLine(entry))}
      ${line(jobFacts(entry))}
      ${counts ? objects(counts) : nothing}
      ${line(plainNote(diary.ddcomment))}
      ${confirmed?.toLowerCase() === 'unconfirmed' ? warning('Labour Unconfirmed') : nothing}
      ${isOutOfDate(entry) ? warning('Out of date') : nothing}
    </div>`;
}

function status(entry: DiaryListRow, enabled: boolean) {
  if (isCancelled(entry.removal)) return stateMark({ text: 'CANCELLED', icon: 'void' }, 'diaryStatus diaryWarning');
  const mark = statusOf(entry.diary);
  if (!mark) return nothing;
  if (isStatusFixed()) return stateMark(mark, 'diaryStatus');
  return button({ ...mark, enabled, run: () => work.changeStatus(entry) }, 'diaryStatus state');
}

export function actions(entry: DiaryListRow) {
  const enabled = !isOutOfDate(entry);
  const primary = entry === upNext.value;
  const all = [
    status(entry, enabled),
    button(
      { text: 'Start', icon: 'next', shown: canStart, enabled, primary, run: () => work.start(entry) },
      'diaryStart',
    ),
  ];
  return all.some((part) => part !== nothing) ? html`${all}` : nothing;
}
