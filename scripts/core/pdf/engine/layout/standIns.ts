import { processInBatches } from '#device/timing';
import { yieldIfNeeded } from '../yieldIfNeeded';

/*
 * Scripts can't find out where the browser shows the text of an input field, or of `::before` and `::after`. So these
 * are replaced by ordinary elements with the same text and look, whose positions can be read.
 */

const pseudoElements = ['before', 'after'] as const;
type PseudoElement = (typeof pseudoElements)[number];

/**
 * The CSS that hides the original `::before` and `::after`. The PDF engine can't measure their texts, so an ordinary
 * element with the same text replaces each of them. Without this CSS, the text would appear twice.
 */
export const replacedPseudoElementStyle = pseudoElements
  .map((name) => `[data-pdf-${name}]::${name} { content: none !important; }`)
  .join('');

/** The CSS properties that an ordinary element copies from the field or pseudo-element that it replaces. */
const copiedProperties = `display position top right bottom left float clear box-sizing width height margin padding
  border-top border-right border-bottom border-left border-radius background color opacity visibility
  font-size font-weight font-style line-height letter-spacing text-align text-transform text-decoration-line
  white-space vertical-align flex order align-self grid-area`.split(/\s+/);

/** Creates an element with this text and the look of `style`. `moreStyles` overrides some of the copied properties. */
function createReplacement(original: Element, style: CSSStyleDeclaration, text: string, moreStyles = ''): HTMLElement {
  const element = original.ownerDocument.createElement('pdf-stand-in');
  element.style.cssText =
    copiedProperties.map((name) => `${name}: ${style.getPropertyValue(name)};`).join('') + moreStyles;
  element.textContent = text;
  return element;
}

type Field = HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement;

/** The characters that replace check boxes and radio buttons: first the empty one, then the selected one. */
const boxCharacters: Record<string, string> = { checkbox: '☐☑', radio: '○◉' };

/** Returns the text that a field shows. A password shows as dots. */
function displayedText(field: Field): string {
  if ('selectedOptions' in field) return [...field.selectedOptions].map(({ label }) => label).join(', ');
  return field.type === 'password' ? '•'.repeat(field.value.length) : field.value;
}

/**
 * Prepares to replace an input field by an ordinary element with the same text, because the PDF engine can't measure
 * texts in fields. The new element is as high as its text, because nobody can scroll on paper. Returns the function
 * that replaces the field.
 */
function prepareFieldReplacement(field: Field): () => void {
  const style = getComputedStyle(field);
  // A check box or radio button becomes a character such as "☑".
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

/**
 * Returns the text in a value of the CSS property `content`. Leaves out pictures, and replaces codes such as `\201C` by
 * their characters: `url("tick.png") "\201C" "Note"` becomes `“Note`.
 */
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

/**
 * Prepares to replace the `::before` or `::after` of an element by an ordinary element, because the PDF engine can't
 * measure pseudo-elements. Returns the function that replaces it, or undefined if `owner` has no such pseudo-element.
 */
function preparePseudoReplacement(owner: Element, name: PseudoElement): (() => void) | undefined {
  const style = getComputedStyle(owner, `::${name}`);
  if (style.content === 'none' || style.content === 'normal') return undefined;
  const element = createReplacement(owner, style, parseCssContent(style.content));
  return () => {
    owner.setAttribute(`data-pdf-${name}`, '');
    owner[name === 'before' ? 'prepend' : 'append'](element);
  };
}

/**
 * Finds the selectors of all rules that set `content`. In nested rules, "&" stands for the selector of the outer rule.
 */
function* findSelectorsWithContent(rules: CSSRuleList, outerSelector = '*'): Generator<string> {
  for (const rule of rules as Iterable<Partial<CSSStyleRule>>) {
    const selector = rule.selectorText?.replace(/&|:scope/g, `:is(${outerSelector})`);
    if (selector && rule.style?.content) yield selector;
    if (rule.cssRules) yield* findSelectorsWithContent(rule.cssRules, selector ?? outerSelector);
  }
}

/**
 * Returns the elements that may have a `::before` or `::after`. Looks for matching selectors in the style sheets,
 * because computing the styles of every element would take too long.
 */
function findPseudoElementOwners(name: PseudoElement, copy: Element): Element[] {
  const pseudoElement = new RegExp(`(^|[\\s>+~,])?::${name}`, 'g');
  /** Returns the selector of the owner: ".note::before" becomes ".note", and "li > ::before" becomes "li > *". */
  const selectOwner = (selector: string) =>
    selector.replace(pseudoElement, (_, start) => (start === undefined ? '' : `${start}*`));
  const ownerSelectors = [...copy.ownerDocument.styleSheets]
    .flatMap((sheet) => [...findSelectorsWithContent(sheet.cssRules)])
    .filter((selector) => selector.includes(`::${name}`))
    .map(selectOwner);
  return [...copy.querySelectorAll(`:is(${ownerSelectors.join()}):not(input, select, textarea, img)`)];
}

/**
 * Replaces elements whose texts the PDF engine can't measure, such as input fields. First measures all elements of a
 * batch and then changes them, because the browser has to lay out the page again after each change.
 */
const replaceInBatches = <T>(elements: T[], prepare: (element: T) => (() => void) | undefined): Promise<void> =>
  processInBatches(elements, 150, (batch) => {
    for (const replace of batch.map(prepare)) replace?.();
  });

/** Replaces all input fields, `::before` and `::after` by ordinary elements. */
export async function makeTextsMeasurable(copy: Element): Promise<void> {
  for (const name of pseudoElements) {
    await yieldIfNeeded();
    await replaceInBatches(findPseudoElementOwners(name, copy), (owner) => preparePseudoReplacement(owner, name));
  }
  await replaceInBatches([...copy.querySelectorAll<Field>('input, textarea, select')], prepareFieldReplacement);
}
