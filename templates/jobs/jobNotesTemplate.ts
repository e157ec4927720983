import { html, nothing, type TemplateResult } from 'lit';
import { internalNotes } from '#core/notes/jobNotes';
import { summaryCard } from '#core/summary/contactViews';
import type { Removal } from '#database/rows';
import { joinLines } from '#session/formats/textLines';
import { translate } from '#session/language/translation';
import { decodeNote } from '#values/text/notes';

/** A note under its heading, or a hint that there is none yet. */
const noteBlock = (heading: string, text: string) =>
  summaryCard(
    heading,
    text
      ? html`<div class="jobNote"><p>${decodeNote(text)}</p></div>`
      : html`<p class="empty">${translate('No notes yet.')}</p>`,
  );

/** The notes for the crew, and the internal notes if the user has opened them. */
export const jobNotesTemplate = (job: Removal): TemplateResult => html`
  ${noteBlock('Crew', joinLines(job.rsmspecial, job.rsmspecialappend))}
  ${internalNotes.isShown() ? noteBlock('Internal', joinLines(job.rsmcomments, job.rsmcommentsappend)) : nothing}`;
