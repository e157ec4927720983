import { html, nothing } from 'lit';
import { guard } from 'lit/directives/guard.js';
import { signatureBox } from '#core/media/signature';
import { reactivePart } from '#core/review/view/reactivePart';
import { toolbar } from '#core/view/controls/commands';
import { page } from '#core/view/pages/page';
import type { LoadedReport } from '#forms/reports/build/loadReport';
import { sliceLongLists } from '#forms/reports/preview/longLists';
import { reportForm } from '#forms/reports/preview/reportForm';
import { translate } from '#session/language/translation';
import type { SignatureContent } from '#templates/reports/reportJobFooterTemplate';
import { reportTemplate } from '#templates/reports/reportTemplate';

const { state, commands } = reportForm;

function reportPreview(loadedReport: LoadedReport) {
  const { report, visibleSections, style } = loadedReport;
  // Draw each signature box separately. Otherwise a new signature would redraw the whole report, which may be long.
  const drawSignature: SignatureContent = (box) =>
    reactivePart(() =>
      signatureBox(state.reportDocument?.requests[box.id], { open: () => reportForm.sign(loadedReport, box) }),
    );
  const blocks = visibleSections.map(({ section, data }) => section.draw(data, report));
  return html`
    <section class="reportSheet" aria-label=${translate('Report Preview')}>
      <div class="reportPreview">${sliceLongLists(reportTemplate(loadedReport, blocks, drawSignature))}</div>
    </section>
    <style id="userAddedCss" .textContent=${`@scope (.reportPreview) {${style.css}}`}></style>`;
}

export default page(reportForm, { title: 'Print', forceTitle: true }, () => {
  const { loadedReport, problem } = state;
  return html`
    ${toolbar(commands)}
    ${problem ? html`<p class="reportProblem" role="alert">${translate(problem)}</p>` : nothing}
    ${guard([loadedReport], () => (loadedReport ? reactivePart(() => reportPreview(loadedReport)) : nothing))}`;
});
