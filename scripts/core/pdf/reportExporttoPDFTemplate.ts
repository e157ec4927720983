import { html, nothing, type TemplateResult } from 'lit';
import { dates } from '#session/formats/dates';
import { translate } from '#session/language/translation';
import type { PageTemplate } from './pageParts';

/** Months have English names only, so a language can give its own pattern. */
const stamp = (): string => dates.format(new Date(), `${translate('MMMM DD YYYY')}, HH:mm`);

/** The frame of a report's pages. The signature boxes show only where they are asked for on every page. */
export function reportExporttoPDFTemplate(signatures?: TemplateResult | readonly TemplateResult[]): PageTemplate {
  const printed = `${translate('Printed by Tavu on')} ${stamp()}`;
  return {
    header: (content) => html`<div class="reportHeaderPDF">${content}</div>`,
    footer: ({ text, number, count, withSignatures }) => html`
      <div class="reportFooterPDF">
        ${withSignatures ? html`<div class="signatureAreaFooter">${signatures}</div>` : nothing}
        <span>${text}</span>
        <div class="pdfPageLine">
          <span>${translate('Page')} ${number} ${translate('of')} ${count}</span>
          <span>${printed}</span>
        </div>
      </div>`,
  };
}
