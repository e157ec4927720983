import '#styles/work/reports.css';
import { html } from 'lit';
import { keyed } from 'lit/directives/keyed.js';
import { buttonGroup } from '#core/view/controls/commands';
import { list } from '#core/view/lists/list';
import { page } from '#core/view/pages/page';
import { reportsForm as form } from '#forms/reports/print/reportsForm';
import * as reportsListTemplate from '#templates/reports/reportsListTemplate';
import * as savedReportListTemplate from '#templates/reports/savedReportListTemplate';

const printableReports = {
  template: reportsListTemplate,
  onTap: form.reportRun,
  emptyText: 'The office has set up no such reports.',
};

const lists = {
  Local: () => list('localList', { ...printableReports, rows: form.local }),
  Server: () => list('reportsList', { ...printableReports, rows: form.reports }),
  Saved: () =>
    list('savedList', {
      rows: form.saved,
      template: savedReportListTemplate,
      emptyText: 'No report has been saved yet.',
    }),
};

export default page(
  form,
  { title: 'Print', forceTitle: ({ forcetitle }) => !!forcetitle },
  () => html`<div id="reportsGroup">${buttonGroup(form.tabs)}</div>${keyed(form.state.tab, lists[form.state.tab]())}`,
);
