import { html, nothing } from 'lit';
import { hasReportName, type ReportSettings } from '#forms/reports/build/settings';
import { type SignatureBox, signatureBoxes } from '#forms/reports/build/signatures';
import { translate } from '#session/language/translation';

/** On the screen, this is a button with which the user signs, in the PDF a picture of the signature. */
export type SignatureContent = (box: SignatureBox) => unknown;

export const signatureLines = (settings: ReportSettings, drawSignature: SignatureContent) =>
  signatureBoxes(settings).map(
    (box) => html`
      <div class="reportSignature" role="group" aria-label=${translate(box.caption)} data-id=${box.id} data-desc=${box.desc}>
        <div class="reportCanvas" data-id=${box.id}>${drawSignature(box)}</div>
        <span>${translate(box.caption)}</span>
      </div>`,
  );

function signatureHeading(settings: ReportSettings) {
  if (settings.signatures?.toLowerCase() === 'none') return nothing;
  if (hasReportName(settings, 'quotation'))
    return html`<h2 class="reportSection">${translate('Quote Acceptance')}</h2>`;
  return settings.signatures
    ? html`<h2 class="reportSection signatureAreaLabel">${translate('Signatures')}</h2>`
    : nothing;
}

export const reportJobFooterTemplate = (
  settings: ReportSettings,
  closingText: unknown,
  drawSignature: SignatureContent,
) => html`
  <div id="TavuReportClosing">${closingText}</div>
  <div class="prevent-split">
    ${signatureHeading(settings)}
    <div class="signatureArea">${signatureLines(settings, drawSignature)}</div>
  </div>`;
