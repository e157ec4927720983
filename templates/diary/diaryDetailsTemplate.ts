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

function entryDetails({ diary: entry }: DiaryPair) {
  const { dddesc: description, dddateiso: date, ddtime: startTime, ddhours: hours } = entry;
  const { ddassigned: employees, ddbranch: branch, ddcompleted: status } = entry;
  const isCompleted = status === 'Y';
  return labelledValues([
    ['Description', translate(description) || BLANK],
    ['Date', dates.display(date) || BLANK],
    ['Time', measures.displayTime(startTime) || BLANK],
    ['Hours', hours ? formatHours(hours) : BLANK],
    ['Assigned', employees || BLANK],
    ['Diary Branch', branch || BLANK],
    ['Completed', status ? translate(isCompleted ? 'Yes' : 'No') : BLANK],
  ]);
}

function jobDetails({ diary: entry, removal: job }: DiaryPair) {
  const { rnumber: jobNumber, rfile: fileNumber, rbrch: branch, rbillname: biller } = job;
  const { rsmintsales: enteredBy, rsalesrep: surveyor, rmanager: coordinator } = job;
  const formatAddress = (end: MoveEnd) =>
    firstNonEmptyAddress(diaryEntryAddress(entry, end), jobAddress(job, end)).join(', ');
  return labelledValues([
    ['Client', clientName(job)],
    ['Job Number', jobNumber],
    ['File Number', fileNumber],
    ['Job Branch', branch],
    ['Entered By', enteredBy],
    ['Surveyor', surveyor],
    ['Coordinator', coordinator],
    ['Biller', biller],
    ['From', formatAddress('f')],
    ['To', formatAddress('t')],
  ]);
}

/** The office may have written these notes with HTML formatting. */
const detailedNotes = (text: string) =>
  text.includes('<')
    ? html`<div id="dddebrief" class="diaryText diaryFormatted">${richText(toHtml(text))}</div>`
    : html`<div id="dddebrief" class="diaryText">${text}</div>`;

const comments = ({ diary: { ddcomment: comment, dddebrief: notes } }: DiaryPair) => html`
  ${comment || !notes ? html`<p class="diaryText">${toPlainNote(comment) || BLANK}</p>` : nothing}
  ${notes ? detailedNotes(notes) : nothing}`;

export const diaryDetailsTemplate = (entryWithJob: DiaryPair) => html`
  <div id="diaryDetails">
    <div class="columns">${card('Details', entryDetails(entryWithJob))}${card('Job', jobDetails(entryWithJob))}</div>
    ${card('Comments', comments(entryWithJob))}
  </div>`;
