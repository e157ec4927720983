import { html, nothing } from 'lit';
import { addressButtons, phoneValue, summaryCard } from '#core/summary/contactViews';
import type { MoveEnd } from '#core/summary/places';
import { isHiddenInSummary, mapOrFloorLabel, shouldShowContact } from '#core/summary/summarySettings';
import { type LabelledValue, labelledValues } from '#core/view/controls/labelledValues';
import { richText } from '#core/view/controls/richText';
import type { DiaryEntry, Job } from '#database/rows';
import { addressAndAccess } from '#forms/diary/summary/addressAndAccess';
import { clientName } from '#records/jobs/jobValues';
import { dates } from '#session/formats/dates';
import { measures } from '#session/formats/measures';
import { formatHours } from '#session/formats/numbers';
import { getText, translate } from '#session/language/translation';
import { toHtml } from '#values/text/notes';
import { jobOverview } from './jobOverview';

const formattedText = (text: string) => text && html`<div class="diaryFormatted">${richText(toHtml(text))}</div>`;

/** The office can hide a card by its `hideKey`. */
function valuesCard(hideKey: string, heading: string, values: LabelledValue[], buttons: unknown = nothing) {
  const isEmpty = buttons === nothing && !values.some(([, value]) => value);
  return isHiddenInSummary(hideKey) || isEmpty
    ? nothing
    : summaryCard(heading, html`${labelledValues(values)}${buttons}`);
}

function taskCard(entry: DiaryEntry, job: Job) {
  const { dddesc: description, dddateiso: date, ddonsite: onSiteTime, ddtime: startTime, ddhours: hours } = entry;
  const { rnumber: jobNumber, rpartner: partner, rbillname: biller } = job;
  return valuesCard('Task', 'Task', [
    ['Task', html`<b class="diaryTask">${translate(description)}</b>`],
    ['When', dates.display(date)],
    ['OnSite Time', measures.displayTime(onSiteTime)],
    ['Start Time', measures.displayTime(startTime)],
    ['Est Hours', hours && formatHours(hours)],
    ['Number', jobNumber],
    ['Client', clientName(job)],
    ['Partner', partner],
    ['Biller', biller],
  ]);
}

function notesCard({ ddcomment: comment, dddebrief: details }: DiaryEntry, job: Job) {
  const { rconfidential: confidential, rsmspecial: crewNotes } = job;
  return valuesCard('Notes', 'Notes', [
    ['Confidential', !isHiddenInSummary('Confidential') && confidential],
    ['Crew', formattedText(crewNotes)],
    ['Comments', formattedText(comment)],
    ['Additional', formattedText(details)],
  ]);
}

/**
 * `map`, `distance` and `email` are columns with irregular names. Others only differ in one letter, as in `rfphone`.
 */
const ends = {
  f: { place: 'Origin', heading: 'Uplift', map: 'rmapref', distance: 'rdistancef', email: 'remail' },
  t: { place: 'Destination', heading: 'Delivery', map: 'rmapreft', distance: 'rdistance', email: 'rtemail' },
} as const;

function placeCard(entry: DiaryEntry, job: Job, end: MoveEnd) {
  const { place, heading, map: mapColumn, distance: distanceColumn, email: emailColumn } = ends[end];
  const { address, access } = addressAndAccess(entry, job, end);
  const { rnumber: jobNumber, tableID: jobId } = job;
  const comments = end === 'f' ? formattedText(job.rfcomment) : job.rtcomment;
  const values: LabelledValue[] = [
    ['Address', address],
    ['Access', access],
    [mapOrFloorLabel(), job[mapColumn]],
    ['Distance', job[distanceColumn]],
    ['Phone', phoneValue(job[`r${end}phone`])],
    ['Mobile', phoneValue(job[`r${end}mobile`])],
    ['Contact', shouldShowContact() && job[`r${end}contact`]],
    ['Comments', !isHiddenInSummary(`${place} Comments`) && comments],
  ];
  const buttons = addressButtons({
    rp: jobNumber,
    table: 'removal',
    id: jobId,
    ref: place,
    desc: `${jobNumber}: ${place}`,
    address,
    email: job[emailColumn],
  });
  return valuesCard(place, getText(heading), values, buttons);
}

const sideBySide = (...cards: unknown[]) => html`<div class="columns">${cards}</div>`;

const summaryWithJob = (entry: DiaryEntry, job: Job) => html`
  ${taskCard(entry, job)}${summaryCard('Job', jobOverview(job))}${notesCard(entry, job)}
  ${sideBySide(placeCard(entry, job, 'f'), placeCard(entry, job, 't'))}`;

function summaryWithoutJob(entry: DiaryEntry) {
  const { dddesc: description, dddateiso: date, ddtime: startTime, ddhours: hours } = entry;
  const { ddfrom: origin, ddto: destination, ddcomment: comment, dddebrief: details } = entry;
  const timeValues: LabelledValue[] = [
    ['When', dates.display(date)],
    ['Start Time', measures.displayTime(startTime)],
    ['Est Hours', hours && formatHours(hours)],
  ];
  const notes: LabelledValue[] = [
    ['Comments', formattedText(comment)],
    ['Details', formattedText(details)],
  ];
  return html`
    ${summaryCard(description, labelledValues(timeValues))}
    ${sideBySide(valuesCard('Origin', 'Origin', [['Address', origin]]), valuesCard('Destination', 'Destination', [['Address', destination]]))}
    ${valuesCard('Notes', 'Crew Instructions', notes)}`;
}

export const diarySummaryTemplate = (entry: DiaryEntry, job?: Job) =>
  html`<div id="diarySummary">${job ? summaryWithJob(entry, job) : summaryWithoutJob(entry)}</div>`;
