import { html } from 'lit';
import { button } from '#core/view/controls/commands';
import { message } from '#core/view/dialogs/message';
import { reportsForm } from '#forms/reports/print/reportsForm';
import type { FileSummary } from '#records/files/file';

export const row = ({ fifilename: fileName }: FileSummary) => html`<div><b>${fileName}</b></div>`;

export const actions = (report: FileSummary) => html`
  ${button({ text: 'View', icon: 'imageView', iconOnly: true, run: () => reportsForm.runSavedReport(report) })}
  ${button({ text: 'Email', icon: 'email', iconOnly: true, visible: message.hasEmail, run: () => reportsForm.emailSavedReport(report) })}`;
