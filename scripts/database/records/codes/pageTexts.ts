import { translateLoginPage } from '#session/language/loginLanguage';
import { translate, translateLabel } from '#session/language/translation';

type ElementOrSelector = Element | string | null | undefined;
type Translate = (text: string) => string;

const findAll = (container: Element, selector: string) => container.querySelectorAll<HTMLElement>(selector);

/** Changes the text nodes instead of replacing them, because lit updates these nodes when it renders the page again. */
function translateTexts(element: Element, translateText: Translate): void {
  const textNodes = document.createTreeWalker(element, NodeFilter.SHOW_TEXT);
  while (textNodes.nextNode()) {
    const node = textNodes.currentNode as Text;
    const text = node.data.trim();
    if (text) node.data = node.data.replace(text, () => translateText(text));
  }
}

function translateMarkedTexts(container: Element, translateText: Translate): void {
  for (const element of findAll(container, '.translate')) {
    translateTexts(element, (text) => translateLabel(text, translateText));
  }
  for (const button of findAll(container, '.translateButton')) translateTexts(button, translateText);
  for (const input of findAll(container, '.translateInput')) {
    input.setAttribute('placeholder', translateText(input.getAttribute('placeholder') ?? ''));
  }
}

/**
 * A page that calls `translate` in its template doesn't need this function. The mode "LOGIN" uses the translations that
 * are part of the app, because the others are received from the server.
 */
export function translatePage(elements: ElementOrSelector | readonly ElementOrSelector[], mode?: unknown): void {
  const translateText = mode === 'LOGIN' ? translateLoginPage : (text: string) => translate(text);
  for (const element of [elements].flat()) {
    const matchingElements =
      typeof element === 'string' ? document.querySelectorAll(element) : element ? [element] : [];
    for (const matchingElement of matchingElements) translateMarkedTexts(matchingElement, translateText);
  }
}

export function translateSearch(): void {
  for (const input of document.querySelectorAll<HTMLInputElement>('input[type=search]')) {
    input.placeholder = `${translate('Search')}...`;
  }
}
