import { html, nothing } from 'lit';
import { phoneValue, placeButtons, summaryCard } from '#core/summary/contactViews';
import type { MoveEnd } from '#core/summary/places';
import { isHiddenInSummary, mapLabel, shouldShowContact } from '#core/summary/summarySettings';
import { type LabelledValue, labelledValues } from '#core/view/controls/labelledValues';
import { richText } from '#core/view/controls/richText';
import type { Diary, Removal } from '#database/rows';
import { addressAndAccess } from '#forms/diary/summary/addressAndAccess';
import { clientName } from '#records/jobs/jobValues';
import { dates } from '#session/formats/dates';
import { formatHours } from '#session/formats/figures';
import { measures } from '#session/formats/measures';
import { getText, translate } from '#session/language/translation';
import { toHtml } from '#values/text/notes';
import { jobOverview } from './jobOverview';

const formatted = (text: string) => text && html`<div class="diaryFormatted">${richText(toHtml(text))}</div>`;

/** A block that the office hides, or that has nothing to say, is left out. */
const block = (hideKey: string, heading: string, all: LabelledValue[], after: unknown = nothing) =>
  isHiddenInSummary(hideKey) || (after === nothing && !all.some(([, value]) => value))
    ? nothing
    : summaryCard(heading, html`${labelledValues(all)}${after}`);

const task = (entry: Diary, job: Removal) =>
  block('Task', 'Task', [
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

const notes = (entry: Diary, job: Removal) =>
  block('Notes', 'Notes', [
    ['Confidential', !isHiddenInSummary('Confidential') && job.rconfidential],
    ['Crew', formatted(job.rsmspecial)],
    ['Comments', formatted(entry.ddcomment)],
    ['Additional', formatted(entry.dddebrief)],
  ]);

const ends = {
  f: { ref: 'Origin', heading: 'Uplift', map: 'rmapref', distance: 'rdistancef', email: 'remail' },
  t: { ref: 'Destination', heading: 'Delivery', map: 'rmapreft', distance: 'rdistance', email: 'rtemail' },
} as const;

function place(entry: Diary, job: Removal, end: MoveEnd) {
  const { ref, heading, map, distance, email } = ends[end];
  const { address, access } = addressAndAccess(entry, job, end);
  const { rnumber: rp, tableID: id } = job;
  const all: LabelledValue[] = [
    ['Address', address],
    ['Access', access],
    [mapLabel(), job[map]],
    ['Distance', job[distance]],
    ['Phone', phoneValue(job[`r${end}phone`])],
    ['Mobile', phoneValue(job[`r${end}mobile`])],
    ['Contact', shouldShowContact() && job[`r${end}contact`]],
    ['Comments', !isHiddenInSummary(`${ref} Comments`) && (end === 'f' ? formatted(job.rfcomment) : job.rtcomment)],
  ];
  const buttons = placeButtons({ rp, table: 'removal', id, ref, desc: `${rp}: ${ref}`, address, email: job[email] });
  return block(ref, getText(heading), all, buttons);
}

const sideBySide = (...cards: unknown[]) => html`<div class="columns">${cards}</div>`;

const withJob = (entry: Diary, job: Removal) => html`
  ${task(entry, job)}${summaryCard('Job', jobOverview(job))}${notes(entry, job)}
  ${sideBySide(place(entry, job, 'f'), place(entry, job, 't'))}`;

const withoutJob = (entry: Diary) => html`
  ${summaryCard(
    entry.dddesc,
    labelledValues([
      ['When', dates.display(entry.dddateiso)],
      ['Start Time', measures.displayTime(entry.ddtime)],
      ['Est Hours', entry.ddhours && formatHours(entry.ddhours)],
    ]),
  )}
  ${sideBySide(block('Origin', 'Origin', [['Address', entry.ddfrom]]), block('Destination', 'Destination', [['Address', entry.ddto]]))}
  ${block('Notes', 'Crew Instructions', [
    ['Comments', formatted(entry.ddcomment)],
    ['Details', formatted(entry.dddebrief)],
  ])}`;

export const diarySummaryTemplate = (entry: Diary, job?: Removal) =>
  html`<div id="diarySummary">${job ? withJob(entry, job) : withoutJob(entry)}</div>`;
