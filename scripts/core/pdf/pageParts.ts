import type { TemplateResult } from 'lit';
import type { PdfRequest } from './engine/makePdf';

export interface PageTemplate {
  header(content: readonly Node[]): TemplateResult;
  footer(page: { text: string; number: number; count: number; withSignatures: boolean }): TemplateResult;
}

export interface PageParts {
  /** Without a template, the pages have neither header nor footer. */
  template?: PageTemplate;
  /** The IDs of the elements in the document that move into the header and the footer. */
  headerID?: string;
  footerID?: string;
  /** "Header", "Footer" or "Both". By default, the pages have both, but without content from the document. */
  headerfooter?: string;
  printSignaturesOnEveryPage?: boolean;
}

/** Hides an element. Doesn't remove it, because the office's styles may count the sections, as `:nth-child` does. */
const hide = (element: Element | null): void =>
  (element as HTMLElement | null)?.style.setProperty('display', 'none', 'important');

function takeContent(body: Element, id: string | undefined): Node[] {
  const element = id ? body.querySelector(`#${CSS.escape(id)}`) : null;
  hide(element);
  return [...(element?.childNodes ?? [])];
}

function plainText(node: Node): string {
  if (node.nodeType === Node.TEXT_NODE) return node.nodeValue ?? '';
  const text = [...node.childNodes].map(plainText).join('');
  const isSeparate = /^(BR|DIV|P|LI|TD|TH|H\d)$/.test(node.nodeName);
  return isSeparate ? ` ${text} ` : text;
}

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
