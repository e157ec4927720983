/*
 * Lays out the details of a job as cards: information, then notes beside billing, then origin
 * beside destination. The job supplies most of the content, and an optional diary entry adds its
 * own notes and is passed on to the two places. Settings can hide each card separately.
 */
import '#styles/work/jobs.css';
import { html, nothing, type TemplateResult } from 'lit';
import { internalNotes } from '#core/notes/jobNotes';
import { summaryCard } from '#core/summary/contactViews';
import { isHiddenInSummary } from '#core/summary/summarySettings';
import { toPlainNote } from '#core/view/controls/richText';
import type { DiaryEntry, Job } from '#database/rows';
import type { SectionCommands } from '#forms/jobs/details/jobDetailsForm';
import type { Pieces } from '#records/jobs/fineArt';
import { joinLines } from '#session/formats/textLines';
import { getText, translate } from '#session/language/translation';
import { decodeNote } from '#values/text/notes';
import { jobInformation } from './jobInformation';
import { billingDetails, placeDetails } from './jobPlaces';

interface JobDetails {
  removal: Job;
  /** The current diary entry may have its own comments and addresses. */
  diary?: DiaryEntry;
  pieces?: Pieces;
  /** Without these buttons, the details can't be edited. */
  commands?: SectionCommands;
}

/** `addition` is what the crew has added to a note that they can't change. */
const noteBlock = (heading: string, note?: string, addition?: string) =>
  note || addition
    ? html`<div class="jobNote"><h3>${translate(heading)}</h3><p>${decodeNote(joinLines(note, addition))}</p></div>`
    : nothing;

/**
 * Without a diary entry, the last two notes are undefined and noteBlock renders nothing for them.
 * Internal notes need permission, and that check covers the crew's addition to them as well.
 */
function allNotes({ removal: job, diary: entry }: JobDetails) {
  const { rsmspecial: crewNotes, rsmspecialappend: crewAddition } = job;
  const { rsmcomments: internalNote, rsmcommentsappend: internalAddition } = job;
  return [
    noteBlock('Crew', crewNotes, crewAddition),
    internalNotes.isAllowed() ? noteBlock('Internal', internalNote, internalAddition) : nothing,
    noteBlock('Comments', entry && toPlainNote(entry.ddcomment)),
    noteBlock('Additional', entry && toPlainNote(entry.dddebrief)),
  ];
}

export function jobDetailsTemplate(details: JobDetails): TemplateResult {
  // The empty default lets the cards read their commands without a check; each is then undefined.
  const { removal: job, diary, pieces, commands = {} } = details;
  // The key names the setting, not the heading: "Origin" hides the card headed "Uplift", and
  // "Destination" the one headed "Delivery". The section is an argument, so it is built even when
  // it is hidden.
  const unlessHidden = (key: string, section: TemplateResult) => (isHiddenInSummary(key) ? nothing : section);
  return html`
    ${unlessHidden('Information', summaryCard('Information', jobInformation(job, pieces), commands.information))}
    <div class="jobPair">
      ${unlessHidden('Notes', summaryCard('Notes', allNotes(details), commands.notes))}
      ${unlessHidden('Billing Details', summaryCard('Billing Details', billingDetails(job)))}
    </div>
    <div class="jobPair">
      ${unlessHidden('Origin', summaryCard(getText('Uplift'), placeDetails('Origin', job, diary), commands.uplift))}
      ${unlessHidden('Destination', summaryCard('Delivery', placeDetails('Destination', job, diary), commands.delivery))}
    </div>`;
}
