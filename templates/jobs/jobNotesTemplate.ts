import { html, nothing, type TemplateResult } from 'lit';
import { internalNotes } from '#core/notes/jobNotes';
import { card } from '#core/summary/contactViews';
import { onLines } from '#core/summary/jobValues';
import type { Removal } from '#database/rows';
import { translate } from '#session/language/translation';
import { noteText } from '#values/text/notes';

const block = (heading: string, text: string) =>
  card(
    heading,
    text
      ? html`<div class="jobNote"><p>${noteText(text)}</p></div>`
      : html`<p class="empty">${translate('No notes yet.')}</p>`,
  );

export const jobNotesTemplate = (job: Removal): TemplateResult => html`
  ${block('Crew', onLines(job.rsmspecial, job.rsmspecialappend))}
  ${internalNotes.isShown() ? block('Internal', onLines(job.rsmcomments, job.rsmcommentsappend)) : nothing}`;
