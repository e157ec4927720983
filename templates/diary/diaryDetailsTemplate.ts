import { html, nothing } from 'lit';
import { diaryEntryAddress, firstNonEmptyAddress, jobAddress, type MoveEnd } from '#core/summary/places';
import { labelledValues } from '#core/view/controls/labelledValues';
import { richText, toPlainNote } from '#core/view/controls/richText';
import type { DiaryPair } from '#records/diary/diary';
import { clientName } from '#records/jobs/jobValues';
import { dates } from '#session/formats/dates';
import { measures } from '#session/formats/measures';
import { formatHours } from '#session/formats/numbers';
import { translate } from '#session/language/translation';
import { toHtml } from '#values/text/notes';

const BLANK = '–';

const card = (heading: string, content: unknown) =>
  html`<section class="card"><h2>${translate(heading)}</h2>${content}</section>`;

/** The values of a diary entry. Empty ones are shown as a dash. */
const entryDetails = ({ diary }: DiaryPair) =>
  labelledValues([
    ['Description', translate(diary.dddesc) || BLANK],
    ['Date', dates.display(diary.dddateiso) || BLANK],
    ['Time', measures.displayTime(diary.ddtime) || BLANK],
    ['Hours', diary.ddhours ? formatHours(diary.ddhours) : BLANK],
    ['Assigned', diary.ddassigned || BLANK],
    ['Diary Branch', diary.ddbranch || BLANK],
    ['Completed', diary.ddcompleted ? translate(diary.ddcompleted === 'Y' ? 'Yes' : 'No') : BLANK],
  ]);

/**
 * The client, the numbers and the people of the job, and the addresses: those of the entry if it has some, else the
 * job's.
 */
function jobDetails({ diary, removal }: DiaryPair) {
  const formatAddress = (end: MoveEnd) =>
    firstNonEmptyAddress(diaryEntryAddress(diary, end), jobAddress(removal, end)).join(', ');
  return labelledValues([
    ['Client', clientName(removal)],
    ['Job Number', removal.rnumber],
    ['File Number', removal.rfile],
    ['Job Branch', removal.rbrch],
    ['Entered By', removal.rsmintsales],
    ['Surveyor', removal.rsalesrep],
    ['Coordinator', removal.rmanager],
    ['Biller', removal.rbillname],
    ['From', formatAddress('f')],
    ['To', formatAddress('t')],
  ]);
}

/** The debrief of an entry. The office may have written it with HTML formatting. */
const debrief = (text: string) =>
  text.includes('<')
    ? html`<div id="dddebrief" class="diaryText diaryFormatted">${richText(toHtml(text))}</div>`
    : html`<div id="dddebrief" class="diaryText">${text}</div>`;

const comments = ({ diary: { ddcomment, dddebrief } }: DiaryPair) => html`
  ${ddcomment || !dddebrief ? html`<p class="diaryText">${toPlainNote(ddcomment) || BLANK}</p>` : nothing}
  ${dddebrief ? debrief(dddebrief) : nothing}`;

/** The page with the details of a diary entry and its job. */
export const diaryDetailsTemplate = (pair: DiaryPair) => html`
  <div id="diaryDetails">
    <div class="columns">${card('Details', entryDetails(pair))}${card('Job', jobDetails(pair))}</div>
    ${card('Comments', comments(pair))}
  </div>`;
