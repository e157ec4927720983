import { html } from 'lit';
import { button } from '#core/view/controls/commands';
import { message } from '#core/view/layers/message';
import { reportsForm } from '#forms/reports/print/reportsForm';
import type { FileLabel } from '#records/files/file';

export const row = ({ fifilename }: FileLabel) => html`<div><b>${fifilename}</b></div>`;

export const actions = (report: FileLabel) => html`
  ${button({ text: 'View', icon: 'imageView', iconOnly: true, run: () => reportsForm.runSavedReport(report) })}
  ${button({ text: 'Email', icon: 'email', iconOnly: true, shown: message.hasEmail, run: () => reportsForm.emailSavedReport(report) })}`;
