import '#styles/work/jobs.css';
import { html, nothing, type TemplateResult } from 'lit';
import { internalNotes } from '#core/notes/jobNotes';
import { summaryCard } from '#core/summary/contactViews';
import { isHiddenInSummary } from '#core/summary/summarySettings';
import { toPlainNote } from '#core/view/controls/richText';
import type { Diary, Removal } from '#database/rows';
import type { SectionCommands } from '#forms/jobs/details/jobDetailsForm';
import type { Pieces } from '#records/jobs/fineArt';
import { joinLines } from '#session/formats/textLines';
import { getText, translate } from '#session/language/translation';
import { decodeNote } from '#values/text/notes';
import { jobInformation } from './jobInformation';
import { billing, placeDetails } from './jobPlaces';

interface JobDetails {
  removal: Removal;
  /** The visit at hand, with its own comments and addresses. */
  diary?: Diary;
  pieces?: Pieces;
  /** Without them it can only be read. */
  commands?: SectionCommands;
}

const note = (heading: string, text?: string, appended?: string) =>
  text || appended
    ? html`<div class="jobNote"><h3>${translate(heading)}</h3><p>${decodeNote(joinLines(text, appended))}</p></div>`
    : nothing;

const notes = ({ removal: job, diary }: JobDetails) => [
  note('Crew', job.rsmspecial, job.rsmspecialappend),
  internalNotes.isAllowed() ? note('Internal', job.rsmcomments, job.rsmcommentsappend) : nothing,
  note('Comments', diary && toPlainNote(diary.ddcomment)),
  note('Additional', diary && toPlainNote(diary.dddebrief)),
];

export function jobDetailsTemplate(details: JobDetails): TemplateResult {
  const { removal: job, diary, pieces, commands = {} } = details;
  const unless = (key: string, section: TemplateResult) => (isHiddenInSummary(key) ? nothing : section);
  return html`
    ${unless('Information', summaryCard('Information', jobInformation(job, pieces), commands.information))}
    <div class="jobPair">
      ${unless('Notes', summaryCard('Notes', notes(details), commands.notes))}
      ${unless('Billing Details', summaryCard('Billing Details', billing(job)))}
    </div>
    <div class="jobPair">
      ${unless('Origin', summaryCard(getText('Uplift'), placeDetails('Origin', job, diary), commands.uplift))}
      ${unless('Destination', summaryCard('Delivery', placeDetails('Destination', job, diary), commands.delivery))}
    </div>`;
}
