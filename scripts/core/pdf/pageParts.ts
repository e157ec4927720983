import type { TemplateResult } from 'lit';
import type { PdfRequest } from './engine/makePdf';

/** What stands on every page. */
export interface PageTemplate {
  header(content: readonly Node[]): TemplateResult;
  footer(page: { text: string; number: number; count: number; withSignatures: boolean }): TemplateResult;
}

export interface PageParts {
  /** Without one, the pages carry the content only. */
  template?: PageTemplate;
  /** Ids of the elements in the content that move into the template. */
  headerID?: string;
  footerID?: string;
  /** "Header", "Footer" or "Both": which of the template's two parts the pages have. */
  headerfooter?: string;
  printSignaturesOnEveryPage?: boolean;
}

/** Hidden, not removed: the office's style may count the sections. */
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
  return /^(BR|DIV|P|LI|TD|TH|H\d)$/.test(node.nodeName) ? ` ${text} ` : text;
}

/** Moves header, footer and signatures out of the print copy, as far as every page is to have them. */
export function extractPageParts(body: Element, parts: PageParts): Pick<PdfRequest, 'header' | 'footer'> {
  const { template, headerfooter } = parts;
  if (!template) return {};
  const has = (part: string) => !headerfooter || headerfooter === part || headerfooter === 'Both';
  const take = (id?: string) => (headerfooter ? takeContent(body, id) : []);

  const header = has('Header') ? template.header(take(parts.headerID)) : undefined;
  // Without a footer the signatures stay in the body: a signed report must show them somewhere.
  if (!has('Footer')) return { header };

  const text = take(parts.footerID).map(plainText).join('').trim();
  const withSignatures = !!parts.printSignaturesOnEveryPage;
  if (withSignatures) for (const area of ['.signatureAreaLabel', '.signatureArea']) hide(body.querySelector(area));
  return { header, footer: (number, count) => template.footer({ text, number, count, withSignatures }) };
}
