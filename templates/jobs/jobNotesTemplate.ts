import { html, nothing, type TemplateResult } from 'lit';
import { internalNotes } from '#core/notes/jobNotes';
import { summaryCard } from '#core/summary/contactViews';
import type { Job } from '#database/rows';
import { joinLines } from '#session/formats/textLines';
import { translate } from '#session/language/translation';
import { decodeNote } from '#values/text/notes';

/** Shows a note on a job under its heading, or says that there are no notes yet. */
const noteBlock = (heading: string, text: string) =>
  summaryCard(
    heading,
    text
      ? html`<div class="jobNote"><p>${decodeNote(text)}</p></div>`
      : html`<p class="empty">${translate('No notes yet.')}</p>`,
  );

/**
 * Shows the notes on a job for the crew, and the internal notes if the user has opened these. The crew may have added
 * something to the notes of the office, which is stored separately.
 */
export function jobNotesTemplate(job: Job): TemplateResult {
  const { rsmspecial: crewNotes, rsmspecialappend: crewAddition } = job;
  const { rsmcomments: internalNote, rsmcommentsappend: internalAddition } = job;
  return html`
    ${noteBlock('Crew', joinLines(crewNotes, crewAddition))}
    ${internalNotes.isShown() ? noteBlock('Internal', joinLines(internalNote, internalAddition)) : nothing}`;
}
