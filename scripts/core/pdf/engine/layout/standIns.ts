import { processInBatches } from '#device/timing';
import { yieldIfNeeded } from '../yieldIfNeeded';

/** The browser tells nobody where the text of a field or of `::before` stands: real elements take their places. */

const sides = ['before', 'after'] as const;
type Side = (typeof sides)[number];

export const standInStyle = sides.map((side) => `[data-pdf-${side}]::${side} { content: none !important; }`).join('');

const looks = `display position top right bottom left float clear box-sizing width height margin padding
  border-top border-right border-bottom border-left border-radius background color opacity visibility
  font-size font-weight font-style line-height letter-spacing text-align text-transform text-decoration-line
  white-space vertical-align flex order align-self grid-area`.split(/\s+/);

function standIn(beside: Element, style: CSSStyleDeclaration, text: string, more = ''): HTMLElement {
  const element = beside.ownerDocument.createElement('pdf-stand-in');
  element.style.cssText = looks.map((name) => `${name}: ${style.getPropertyValue(name)};`).join('') + more;
  element.textContent = text;
  return element;
}

type Field = HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement;

const ticks: Record<string, string> = { checkbox: '☐☑', radio: '○◉' };

function shownIn(field: Field): string {
  if ('selectedOptions' in field) return [...field.selectedOptions].map(({ label }) => label).join(', ');
  return field.type === 'password' ? '•'.repeat(field.value.length) : field.value;
}

/** Nobody can scroll a field on paper: it grows with its text. */
function forField(field: Field): () => void {
  const style = getComputedStyle(field);
  const tick = ticks[field.type]?.[Number((field as HTMLInputElement).checked)];
  const display = /^inline/.test(style.display) ? 'inline-block' : style.display;
  const shape = tick
    ? `border: 0; padding: 0; background: none; text-align: center; line-height: ${style.height};
       font-size: calc(min(${style.height}, ${style.width}) * 1.2)`
    : `height: auto; min-height: ${style.height}; white-space: pre-wrap; background-image: none;
       align-content: ${field.type === 'textarea' ? 'start' : 'center'}`;
  const element = standIn(field, style, tick ?? shownIn(field), `display: ${display}; ${shape}`);
  return () => field.replaceWith(element);
}

const quoted = (content: string): string =>
  [...content.replace(/url\(".*?"\)| \/ ".*"$/g, '').matchAll(/"((?:[^"\\]|\\.)*)"/g)]
    .map(([, text = '']) =>
      text.replace(
        /\\([\da-f]+) ?|\\(.)/gi,
        (_, code, sign) => sign ?? String.fromCodePoint(Number.parseInt(code, 16)),
      ),
    )
    .join('');

function forGenerated(owner: Element, side: Side): (() => void) | undefined {
  const style = getComputedStyle(owner, `::${side}`);
  if (style.content === 'none' || style.content === 'normal') return undefined;
  const element = standIn(owner, style, quoted(style.content));
  return () => {
    owner.setAttribute(`data-pdf-${side}`, '');
    owner[side === 'before' ? 'prepend' : 'append'](element);
  };
}

function* selectorsWithContent(rules: CSSRuleList, outer = '*'): Generator<string> {
  for (const rule of rules as Iterable<Partial<CSSStyleRule>>) {
    const selector = rule.selectorText?.replace(/&|:scope/g, `:is(${outer})`);
    if (selector && rule.style?.content) yield selector;
    if (rule.cssRules) yield* selectorsWithContent(rule.cssRules, selector ?? outer);
  }
}

/** Asking every element would take longer than all the rest, so the style sheets say which to ask. */
function ownersOf(side: Side, copy: Element): Element[] {
  const ending = new RegExp(`(^|[\\s>+~,])?::${side}`, 'g');
  const selectors = [...copy.ownerDocument.styleSheets]
    .flatMap((sheet) => [...selectorsWithContent(sheet.cssRules)])
    .filter((selector) => selector.includes(`::${side}`))
    .map((selector) => selector.replace(ending, (_, start) => (start === undefined ? '' : `${start}*`)));
  return [...copy.querySelectorAll(`:is(${selectors.join()}):not(input, select, textarea, img)`)];
}

/** All of a piece are measured before one is changed: each change makes the browser lay out again. */
const replace = <T>(elements: T[], plan: (element: T) => (() => void) | undefined): Promise<void> =>
  processInBatches(elements, 150, (piece) => {
    for (const change of piece.map(plan)) change?.();
  });

export async function addStandIns(copy: Element): Promise<void> {
  for (const side of sides) {
    await yieldIfNeeded();
    await replace(ownersOf(side, copy), (owner) => forGenerated(owner, side));
  }
  await replace([...copy.querySelectorAll<Field>('input, textarea, select')], forField);
}
