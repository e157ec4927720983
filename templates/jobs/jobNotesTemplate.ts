/*
 * Shows a job's notes as summary cards, one for the crew and, if the settings of the internal
 * notes allow it, an internal one. Each note is stored in two columns, a text and its addition,
 * which are joined before they reach `noteBlock`.
 */
import { html, nothing, type TemplateResult } from 'lit';
import { internalNotes } from '#core/notes/jobNotes';
import { summaryCard } from '#core/summary/contactViews';
import type { Job } from '#database/rows';
import { joinLines } from '#session/formats/textLines';
import { translate } from '#session/language/translation';
import { decodeNote } from '#values/text/notes';

/**
 * The test is on the joined text, so an addition without a first note still counts as a note.
 * `decodeNote` only gets text that isn't empty.
 */
const noteBlock = (heading: string, text: string) =>
  summaryCard(
    heading,
    text
      ? html`<div class="jobNote"><p>${decodeNote(text)}</p></div>`
      : html`<p class="empty">${translate('No notes yet.')}</p>`,
  );

export function jobNotesTemplate(job: Job): TemplateResult {
  const { rsmspecial: crewNotes, rsmspecialappend: crewAddition } = job;
  const { rsmcomments: internalNote, rsmcommentsappend: internalAddition } = job;
  return html`
    ${noteBlock('Crew', joinLines(crewNotes, crewAddition))}
    ${internalNotes.isShown() ? noteBlock('Internal', joinLines(internalNote, internalAddition)) : nothing}`;
}
