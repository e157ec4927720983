import { html, nothing } from 'lit';
import { hasReportName, type ReportSettings } from '#forms/reports/build/settings';
import { type SignatureBox, signatureBoxes } from '#forms/reports/build/signatures';
import { translate } from '#session/language/translation';

/** What stands above a caption: a button on the screen, a picture on paper. */
export type SignatureContent = (box: SignatureBox) => unknown;

export const signatureLines = (settings: ReportSettings, signing: SignatureContent) =>
  signatureBoxes(settings).map(
    (box) => html`
      <div class="reportSignature" role="group" aria-label=${translate(box.caption)} data-id=${box.id} data-desc=${box.desc}>
        <div class="reportCanvas" data-id=${box.id}>${signing(box)}</div>
        <span>${translate(box.caption)}</span>
      </div>`,
  );

function heading(settings: ReportSettings) {
  if (settings.signatures?.toLowerCase() === 'none') return nothing;
  if (hasReportName(settings, 'quotation'))
    return html`<h2 class="reportSection">${translate('Quote Acceptance')}</h2>`;
  return settings.signatures
    ? html`<h2 class="reportSection signatureAreaLabel">${translate('Signatures')}</h2>`
    : nothing;
}

export const reportJobFooterTemplate = (settings: ReportSettings, closing: unknown, signing: SignatureContent) => html`
  <div id="TavuReportClosing">${closing}</div>
  <div class="prevent-split">
    ${heading(settings)}
    <div class="signatureArea">${signatureLines(settings, signing)}</div>
  </div>`;
