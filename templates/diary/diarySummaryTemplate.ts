import { html, nothing } from 'lit';
import { addressButtons, phoneValue, summaryCard } from '#core/summary/contactViews';
import type { MoveEnd } from '#core/summary/places';
import { isHiddenInSummary, mapOrFloorLabel, shouldShowContact } from '#core/summary/summarySettings';
import { type LabelledValue, labelledValues } from '#core/view/controls/labelledValues';
import { richText } from '#core/view/controls/richText';
import type { Diary, Removal } from '#database/rows';
import { addressAndAccess } from '#forms/diary/summary/addressAndAccess';
import { clientName } from '#records/jobs/jobValues';
import { dates } from '#session/formats/dates';
import { measures } from '#session/formats/measures';
import { formatHours } from '#session/formats/numbers';
import { getText, translate } from '#session/language/translation';
import { toHtml } from '#values/text/notes';
import { jobOverview } from './jobOverview';

const formattedText = (text: string) => text && html`<div class="diaryFormatted">${richText(toHtml(text))}</div>`;

/**
 * A card with values, and with buttons below them if there are any. It is left out if the office has hidden it
 * (`hideKey`), or if it would be empty.
 */
const valuesCard = (hideKey: string, heading: string, values: LabelledValue[], buttons: unknown = nothing) =>
  isHiddenInSummary(hideKey) || (buttons === nothing && !values.some(([, value]) => value))
    ? nothing
    : summaryCard(heading, html`${labelledValues(values)}${buttons}`);

/** The card that says what the crew does, when and for whom. */
const taskCard = (entry: Diary, job: Removal) =>
  valuesCard('Task', 'Task', [
    ['Task', html`<b class="diaryTask">${translate(entry.dddesc)}</b>`],
    ['When', dates.display(entry.dddateiso)],
    ['OnSite Time', measures.displayTime(entry.ddonsite)],
    ['Start Time', measures.displayTime(entry.ddtime)],
    ['Est Hours', entry.ddhours && formatHours(entry.ddhours)],
    ['Number', job.rnumber],
    ['Client', clientName(job)],
    ['Partner', job.rpartner],
    ['Biller', job.rbillname],
  ]);

const notesCard = (entry: Diary, job: Removal) =>
  valuesCard('Notes', 'Notes', [
    ['Confidential', !isHiddenInSummary('Confidential') && job.rconfidential],
    ['Crew', formattedText(job.rsmspecial)],
    ['Comments', formattedText(entry.ddcomment)],
    ['Additional', formattedText(entry.dddebrief)],
  ]);

/** The names and columns that differ between the origin ("f") and the destination ("t") of a job. */
const ends = {
  f: { ref: 'Origin', heading: 'Uplift', map: 'rmapref', distance: 'rdistancef', email: 'remail' },
  t: { ref: 'Destination', heading: 'Delivery', map: 'rmapreft', distance: 'rdistance', email: 'rtemail' },
} as const;

/**
 * The card for the origin or the destination: address, access and contact, with buttons for the map, calls and
 * messages.
 */
function placeCard(entry: Diary, job: Removal, end: MoveEnd) {
  const { ref, heading, map, distance, email } = ends[end];
  const { address, access } = addressAndAccess(entry, job, end);
  const { rnumber: rp, tableID: id } = job;
  const values: LabelledValue[] = [
    ['Address', address],
    ['Access', access],
    [mapOrFloorLabel(), job[map]],
    ['Distance', job[distance]],
    ['Phone', phoneValue(job[`r${end}phone`])],
    ['Mobile', phoneValue(job[`r${end}mobile`])],
    ['Contact', shouldShowContact() && job[`r${end}contact`]],
    ['Comments', !isHiddenInSummary(`${ref} Comments`) && (end === 'f' ? formattedText(job.rfcomment) : job.rtcomment)],
  ];
  const buttons = addressButtons({ rp, table: 'removal', id, ref, desc: `${rp}: ${ref}`, address, email: job[email] });
  return valuesCard(ref, getText(heading), values, buttons);
}

const sideBySide = (...cards: unknown[]) => html`<div class="columns">${cards}</div>`;

const summaryWithJob = (entry: Diary, job: Removal) => html`
  ${taskCard(entry, job)}${summaryCard('Job', jobOverview(job))}${notesCard(entry, job)}
  ${sideBySide(placeCard(entry, job, 'f'), placeCard(entry, job, 't'))}`;

/** The summary of an entry that belongs to no job: its times, its places as somebody has typed them, and the notes. */
const summaryWithoutJob = (entry: Diary) => html`
  ${summaryCard(
    entry.dddesc,
    labelledValues([
      ['When', dates.display(entry.dddateiso)],
      ['Start Time', measures.displayTime(entry.ddtime)],
      ['Est Hours', entry.ddhours && formatHours(entry.ddhours)],
    ]),
  )}
  ${sideBySide(valuesCard('Origin', 'Origin', [['Address', entry.ddfrom]]), valuesCard('Destination', 'Destination', [['Address', entry.ddto]]))}
  ${valuesCard('Notes', 'Crew Instructions', [
    ['Comments', formattedText(entry.ddcomment)],
    ['Details', formattedText(entry.dddebrief)],
  ])}`;

/** What a crew reads about a diary entry before they go there. */
export const diarySummaryTemplate = (entry: Diary, job?: Removal) =>
  html`<div id="diarySummary">${job ? summaryWithJob(entry, job) : summaryWithoutJob(entry)}</div>`;
