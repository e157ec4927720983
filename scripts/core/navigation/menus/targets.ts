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
 * Parses the target of a menu entry: the text with which the office has defined what the entry opens. Examples:
 *
 *     https://…                        a web page
 *     logout()                         an operation
 *     statusUpdate(On site)            an operation with a text
 *     tavu.menuForm.logout             also an operation, with the name of its module
 *     menu.html                        the submenu of the entry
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
  /** Values that are added to the address of the page. */
  query?: Record<string, string | undefined>;
  /** Is called when a page really opens, before it is shown. */
  onEnter?: EnterHandler;
  event?: Event;
}

/** Whether a target opens a page of the app, so that the user leaves the current one. */
export function isPageTarget(target: string, submenu?: string): boolean {
  const parsedTarget = parseMenuTarget(target);
  if (parsedTarget.kind === 'page') return pages.has(parsedTarget.address);
  return parsedTarget.kind === 'submenu' && !!submenu;
}

/** Tells the user that a menu entry can't be opened, because the target that the office has entered is invalid. */
function refuseTarget(target: string, title = target): false {
  events.emit('failure', { label: 'menu', error: new Error(`The target "${target}" leads nowhere`) });
  void message.alert('"%1" cannot be opened. Please tell the office.', { title: 'Nothing to open', params: title });
  return false;
}

/**
 * Returns the address of a submenu. A submenu opens as another page, so that the back button leads to the menu that
 * contains it.
 */
const submenuAddress = (menu: string): string => keepCustomerLock(addQuery('menu.html', { menu, menumode: '' }));

function openPageTarget(address: string, { query = {}, onEnter }: OpenTargetOptions): Promise<boolean> {
  const nonEmptyParams = Object.entries(query).filter(([, value]) => value);
  return toPageWith(addQuery(address, Object.fromEntries(nonEmptyParams)), onEnter);
}

/**
 * Opens the target of a menu entry: a web page, a page of the app, a submenu, or an operation such as "logout()". If
 * the target doesn't exist, tells the user and returns false. Also returns false if the page hasn't opened.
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
    const isKnownOperation = Object.hasOwn(operations, name);
    if (!isKnownOperation) return refuseTarget(target, title);
    await operations[name]?.(text ?? event);
    return true;
  }
  if (!isPageTarget(target, submenu)) return refuseTarget(target, title);
  const address = parsedTarget.kind === 'page' ? parsedTarget.address : submenuAddress(submenu ?? '');
  return openPageTarget(address, options);
}
