import { html, nothing, type TemplateResult } from 'lit';
import { dates } from '#session/formats/dates';
import { translate } from '#session/language/translation';
import type { PageTemplate } from './pageParts';

/** A language can have its own pattern, because month names would be in English. */
const formatPrintTime = (): string => dates.format(new Date(), `${translate('MMMM DD YYYY')}, HH:mm`);

export function reportExporttoPDFTemplate(signatures?: TemplateResult | readonly TemplateResult[]): PageTemplate {
  const printedOn = `${translate('Printed by Tavu on')} ${formatPrintTime()}`;
  return {
    header: (content) => html`<div class="reportHeaderPDF">${content}</div>`,
    footer: ({ text, number, count, withSignatures }) => html`
      <div class="reportFooterPDF">
        ${withSignatures ? html`<div class="signatureAreaFooter">${signatures}</div>` : nothing}
        <span>${text}</span>
        <div class="pdfPageLine">
          <span>${translate('Page')} ${number} ${translate('of')} ${count}</span>
          <span>${printedOn}</span>
        </div>
      </div>`,
  };
}
