import { translateLoginPage } from '#session/language/loginLanguage';
import { translate, translateLabel } from '#session/language/translation';

type Place = Element | string | null | undefined;
type Translate = (text: string) => string;

const marked = (view: Element, selector: string) => view.querySelectorAll<HTMLElement>(selector);

/** Only the words change: what lies between them is lit's, which would not find its place again. */
function translateTexts(element: Element, inWords: Translate): void {
  const texts = document.createTreeWalker(element, NodeFilter.SHOW_TEXT);
  while (texts.nextNode()) {
    const node = texts.currentNode as Text;
    const words = node.data.trim();
    if (words) node.data = node.data.replace(words, () => inWords(words));
  }
}

function translateView(view: Element, inWords: Translate): void {
  for (const element of marked(view, '.translate')) {
    translateTexts(element, (text) => translateLabel(text, inWords));
  }
  for (const button of marked(view, '.translateButton')) translateTexts(button, inWords);
  for (const input of marked(view, '.translateInput')) {
    input.setAttribute('placeholder', inWords(input.getAttribute('placeholder') ?? ''));
  }
}

/**
 * Translates the marked texts inside the elements, in place; "LOGIN" takes the login page's own table.
 * A page that draws its texts with `translate` needs none of this, and follows when the language changes.
 */
export function translatePage(places: Place | readonly Place[], mode?: unknown): void {
  const inWords = mode === 'LOGIN' ? translateLoginPage : (text: string) => translate(text);
  for (const place of [places].flat()) {
    const views = typeof place === 'string' ? document.querySelectorAll(place) : place ? [place] : [];
    for (const view of views) translateView(view, inWords);
  }
}

export function translateSearch(): void {
  for (const input of document.querySelectorAll<HTMLInputElement>('input[type=search]')) {
    input.placeholder = `${translate('Search')}...`;
  }
}
