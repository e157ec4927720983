import { html, nothing, type TemplateResult } from 'lit';
import { internalNotes } from '#core/notes/jobNotes';
import { summaryCard } from '#core/summary/contactViews';
import type { Removal } from '#database/rows';
import { joinLines } from '#session/formats/textLines';
import { translate } from '#session/language/translation';
import { decodeNote } from '#values/text/notes';

const block = (heading: string, text: string) =>
  summaryCard(
    heading,
    text
      ? html`<div class="jobNote"><p>${decodeNote(text)}</p></div>`
      : html`<p class="empty">${translate('No notes yet.')}</p>`,
  );

export const jobNotesTemplate = (job: Removal): TemplateResult => html`
  ${block('Crew', joinLines(job.rsmspecial, job.rsmspecialappend))}
  ${internalNotes.isShown() ? block('Internal', joinLines(job.rsmcomments, job.rsmcommentsappend)) : nothing}`;
