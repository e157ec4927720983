import type { TemplateResult } from 'lit';
import type { PdfRequest } from './engine/makePdf';

/** The header and the footer of every page. */
export interface PageTemplate {
  header(content: readonly Node[]): TemplateResult;
  footer(page: { text: string; number: number; count: number; withSignatures: boolean }): TemplateResult;
}

/** What every page of a PDF has besides its part of the document. */
export interface PageParts {
  /** Without a template, the pages have neither header nor footer. */
  template?: PageTemplate;
  /** The ids of the elements in the document that move into the header and the footer. */
  headerID?: string;
  footerID?: string;
  /** What the pages have: "Header", "Footer" or "Both". The default is both. */
  headerfooter?: string;
  printSignaturesOnEveryPage?: boolean;
}

/** Hides an element. Doesn't remove it, because the office's styles may count the sections, as `:nth-child` does. */
const hide = (element: Element | null): void =>
  (element as HTMLElement | null)?.style.setProperty('display', 'none', 'important');

/** Hides the element with this id, and returns its content. */
function takeContent(body: Element, id: string | undefined): Node[] {
  const element = id ? body.querySelector(`#${CSS.escape(id)}`) : null;
  hide(element);
  return [...(element?.childNodes ?? [])];
}

/** Returns the text of a node, with spaces between its lines, paragraphs and table cells. */
function plainText(node: Node): string {
  if (node.nodeType === Node.TEXT_NODE) return node.nodeValue ?? '';
  const text = [...node.childNodes].map(plainText).join('');
  const isSeparate = /^(BR|DIV|P|LI|TD|TH|H\d)$/.test(node.nodeName);
  return isSeparate ? ` ${text} ` : text;
}

/**
 * Creates the header and the footer for the pages of a PDF. Their content comes from elements of the report, which are
 * then hidden in the report itself. Without the setting `headerfooter`, the pages have both, but take no content from
 * the report. If every page should show the signatures, these move into the footer.
 */
export function extractPageParts(body: Element, settings: PageParts): Pick<PdfRequest, 'header' | 'footer'> {
  const { template, headerfooter } = settings;
  if (!template) return {};
  const hasPart = (part: 'Header' | 'Footer') => !headerfooter || headerfooter === part || headerfooter === 'Both';
  const takeFromReport = (id?: string) => (headerfooter ? takeContent(body, id) : []);

  const header = hasPart('Header') ? template.header(takeFromReport(settings.headerID)) : undefined;
  // Without a footer, the signatures stay in the report, because a signed report has to show them somewhere.
  if (!hasPart('Footer')) return { header };

  const text = takeFromReport(settings.footerID).map(plainText).join('').trim();
  const withSignatures = !!settings.printSignaturesOnEveryPage;
  if (withSignatures) for (const area of ['.signatureAreaLabel', '.signatureArea']) hide(body.querySelector(area));
  return { header, footer: (number, count) => template.footer({ text, number, count, withSignatures }) };
}
