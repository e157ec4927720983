import { processInBatches } from '#device/timing';
import { yieldIfNeeded } from '../yieldIfNeeded';

/*
 * Scripts can't find out where the browser shows the text of an input field, or of `::before` and `::after`. So these
 * are replaced by ordinary elements with the same text and look, whose positions can be read.
 */

const pseudoElements = ['before', 'after'] as const;
type PseudoElement = (typeof pseudoElements)[number];

/** Without this CSS, the text of a replaced `::before` or `::after` would appear twice. */
export const replacedPseudoElementStyle = pseudoElements
  .map((name) => `[data-pdf-${name}]::${name} { content: none !important; }`)
  .join('');

const copiedProperties = `display position top right bottom left float clear box-sizing width height margin padding
  border-top border-right border-bottom border-left border-radius background color opacity visibility
  font-size font-weight font-style line-height letter-spacing text-align text-transform text-decoration-line
  white-space vertical-align flex order align-self grid-area`.split(/\s+/);

function createReplacement(original: Element, style: CSSStyleDeclaration, text: string, moreStyles = ''): HTMLElement {
  const element = original.ownerDocument.createElement('pdf-stand-in');
  element.style.cssText =
    copiedProperties.map((name) => `${name}: ${style.getPropertyValue(name)};`).join('') + moreStyles;
  element.textContent = text;
  return element;
}

type Field = HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement;

/** First the empty box, then the selected one. */
const boxCharacters: Record<string, string> = { checkbox: '☐☑', radio: '○◉' };

function displayedText(field: Field): string {
  if ('selectedOptions' in field) return [...field.selectedOptions].map(({ label }) => label).join(', ');
  return field.type === 'password' ? '•'.repeat(field.value.length) : field.value;
}

/** The new element is as high as its text, because nobody can scroll on paper. */
function prepareFieldReplacement(field: Field): () => void {
  const style = getComputedStyle(field);
  const boxCharacter = boxCharacters[field.type]?.[Number((field as HTMLInputElement).checked)];
  const display = /^inline/.test(style.display) ? 'inline-block' : style.display;
  const moreStyles = boxCharacter
    ? `border: 0; padding: 0; background: none; text-align: center; line-height: ${style.height};
       font-size: calc(min(${style.height}, ${style.width}) * 1.2)`
    : `height: auto; min-height: ${style.height}; white-space: pre-wrap; background-image: none;
       align-content: ${field.type === 'textarea' ? 'start' : 'center'}`;
  const text = boxCharacter ?? displayedText(field);
  const element = createReplacement(field, style, text, `display: ${display}; ${moreStyles}`);
  return () => field.replaceWith(element);
}

/** Leaves out pictures, and replaces codes by their characters: `url("tick.png") "\201C" "Note"` becomes `“Note`. */
function parseCssContent(content: string): string {
  const withoutPictures = content.replace(/url\(".*?"\)| \/ ".*"$/g, '');
  const quotedTexts = [...withoutPictures.matchAll(/"((?:[^"\\]|\\.)*)"/g)];
  const unescapeText = (text: string) =>
    text.replace(
      /\\([\da-f]+) ?|\\(.)/gi,
      (_, code, character) => character ?? String.fromCodePoint(Number.parseInt(code, 16)),
    );
  return quotedTexts.map(([, text = '']) => unescapeText(text)).join('');
}

function preparePseudoReplacement(owner: Element, name: PseudoElement): (() => void) | undefined {
  const style = getComputedStyle(owner, `::${name}`);
  if (style.content === 'none' || style.content === 'normal') return undefined;
  const element = createReplacement(owner, style, parseCssContent(style.content));
  return () => {
    owner.setAttribute(`data-pdf-${name}`, '');
    owner[name === 'before' ? 'prepend' : 'append'](element);
  };
}

/** In nested rules, "&" stands for the selector of the outer rule. */
function* findSelectorsWithContent(rules: CSSRuleList, outerSelector = '*'): Generator<string> {
  for (const rule of rules as Iterable<Partial<CSSStyleRule>>) {
    const selector = rule.selectorText?.replace(/&|:scope/g, `:is(${outerSelector})`);
    if (selector && rule.style?.content) yield selector;
    if (rule.cssRules) yield* findSelectorsWithContent(rule.cssRules, selector ?? outerSelector);
  }
}

/** Looks for selectors in the style sheets, because computing the styles of every element would take too long. */
function findPseudoElementOwners(name: PseudoElement, copy: Element): Element[] {
  const pseudoElement = new RegExp(`(^|[\\s>+~,])?::${name}`, 'g');
  /** ".note::before" becomes ".note", and "li > ::before" becomes "li > *". */
  const selectOwner = (selector: string) =>
    selector.replace(pseudoElement, (_, start) => (start === undefined ? '' : `${start}*`));
  const ownerSelectors = [...copy.ownerDocument.styleSheets]
    .flatMap((sheet) => [...findSelectorsWithContent(sheet.cssRules)])
    .filter((selector) => selector.includes(`::${name}`))
    .map(selectOwner);
  return [...copy.querySelectorAll(`:is(${ownerSelectors.join()}):not(input, select, textarea, img)`)];
}

/**
 * First measures all elements of a batch and then changes them, because the browser has to lay out the page again after
 * each change.
 */
const replaceInBatches = <T>(elements: T[], prepare: (element: T) => (() => void) | undefined): Promise<void> =>
  processInBatches(elements, 150, (batch) => {
    for (const replace of batch.map(prepare)) replace?.();
  });

export async function makeTextsMeasurable(copy: Element): Promise<void> {
  for (const name of pseudoElements) {
    await yieldIfNeeded();
    await replaceInBatches(findPseudoElementOwners(name, copy), (owner) => preparePseudoReplacement(owner, name));
  }
  await replaceInBatches([...copy.querySelectorAll<Field>('input, textarea, select')], prepareFieldReplacement);
}
