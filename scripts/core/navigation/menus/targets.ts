import { message } from '#core/view/dialogs/message';
import { addQuery } from '#core/view/pages/address';
import { pages } from '#core/view/pages/pages';
import { browser } from '#device/apps/browser';
import { events } from '#session/events';
import { keepCustomerLock } from '../history/clientLock';
import { type EnterHandler, toPageWith } from '../history/openPage';

/**
 * A function that a menu entry can call by name. Receives the text between the brackets, or else the event of the tap.
 */
export type MenuOperation = (argument?: string | Event) => unknown;

export type MenuTarget =
  | { kind: 'web'; address: string }
  | { kind: 'operation'; name: string; text?: string }
  | { kind: 'submenu' }
  | { kind: 'page'; address: string };

let operations: Readonly<Record<string, MenuOperation>> = {};

/** Sets the functions that menu entries can call by name. */
export function setMenuOperations(newOperations: Readonly<Record<string, MenuOperation>>): void {
  operations = newOperations;
}

/**
 * Finds out what a menu entry opens. The office writes the target as a text:
 *
 *     https://…                        a web page
 *     logout()                         an operation
 *     statusUpdate(On site)            an operation with a text
 *     tavu.menuForm.logout             an operation, too
 *     menu.html                        the menu that the entry names
 *     menu.html?menu=Daily&type=List   a page
 */
export function parseMenuTarget(target: string): MenuTarget {
  const text = target.trim();
  if (/^https?:/i.test(text)) return { kind: 'web', address: text };
  if (text === 'menu.html') return { kind: 'submenu' };
  const withoutPrefix = text.replace(/^tavu\.(\w+\.)*/i, '');
  const [, operation, operationText] = /^(\w+)\((.*?)\)?$/s.exec(withoutPrefix) ?? [];
  if (operation) return { kind: 'operation', name: operation, text: operationText || undefined };
  const isOperation = withoutPrefix !== text || withoutPrefix === 'logout';
  return isOperation ? { kind: 'operation', name: withoutPrefix } : { kind: 'page', address: text };
}

export interface OpenTargetOptions {
  /** The title of the menu entry, for the message if the target can't be opened. */
  title?: string;
  /** The menu that the target "menu.html" opens. */
  submenu?: string;
  /** Is added to the address of the page. */
  query?: Record<string, string | undefined>;
  /** Is called when a page really opens, before it shows. */
  onEnter?: EnterHandler;
  event?: Event;
}

/** Whether a target opens a page of the app, so that the user leaves the current one. */
export function isPageTarget(target: string, submenu?: string): boolean {
  const parsedTarget = parseMenuTarget(target);
  if (parsedTarget.kind === 'page') return pages.has(parsedTarget.address);
  return parsedTarget.kind === 'submenu' && !!submenu;
}

/** Tells the user that a menu entry can't be opened, because the office has made a mistake in its target. */
function refuseTarget(target: string, title = target): false {
  events.emit('failure', { label: 'menu', error: new Error(`The target "${target}" leads nowhere`) });
  void message.alert('"%1" cannot be opened. Please tell the office.', { title: 'Nothing to open', params: title });
  return false;
}

/**
 * Returns the address of a menu inside a menu. It is a page of its own, so that the back button leads to the menu
 * above.
 */
const submenuAddress = (menu: string): string => keepCustomerLock(addQuery('menu.html', { menu, menumode: '' }));

function openPageTarget(address: string, { query = {}, onEnter }: OpenTargetOptions): Promise<boolean> {
  const nonEmptyParams = Object.entries(query).filter(([, value]) => value);
  return toPageWith(addQuery(address, Object.fromEntries(nonEmptyParams)), onEnter);
}

/**
 * Opens what the office has entered for a menu entry: a web page, a page of the app, a menu, or an operation such as
 * "logout()". If there is no such thing, tells the user and returns false. Also returns false if the page didn't open.
 */
export async function openMenuTarget(target: string, options: OpenTargetOptions = {}): Promise<boolean> {
  const { title, submenu, event } = options;
  const parsedTarget = parseMenuTarget(target);
  if (parsedTarget.kind === 'web') {
    browser.open(parsedTarget.address);
    return true;
  }
  if (parsedTarget.kind === 'operation') {
    const { name, text } = parsedTarget;
    if (!Object.hasOwn(operations, name)) return refuseTarget(target, title);
    await operations[name]?.(text ?? event);
    return true;
  }
  if (!isPageTarget(target, submenu)) return refuseTarget(target, title);
  const address = parsedTarget.kind === 'page' ? parsedTarget.address : submenuAddress(submenu ?? '');
  return openPageTarget(address, options);
}
