import { message } from '#core/view/dialogs/message';
import { addQuery } from '#core/view/pages/address';
import { pages } from '#core/view/pages/pages';
import { browser } from '#device/apps/browser';
import { events } from '#session/events';
import { keepCustomerLock } from '../history/clientLock';
import { type EnterHandler, toPageWith } from '../history/openPage';

/** Receives the text between the brackets, or else the event of the tap. */
export type MenuOperation = (argument?: string | Event) => unknown;

export type MenuTarget =
  | { kind: 'web'; address: string }
  | { kind: 'operation'; name: string; text?: string }
  | { kind: 'submenu' }
  | { kind: 'page'; address: string };

let operations: Readonly<Record<string, MenuOperation>> = {};

export function setMenuOperations(newOperations: Readonly<Record<string, MenuOperation>>): void {
  operations = newOperations;
}

/**
 * The office has entered what a menu entry opens:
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
  query?: Record<string, string | undefined>;
  onEnter?: EnterHandler;
  event?: Event;
}

export function isPageTarget(target: string, submenu?: string): boolean {
  const parsedTarget = parseMenuTarget(target);
  if (parsedTarget.kind === 'page') return pages.has(parsedTarget.address);
  return parsedTarget.kind === 'submenu' && !!submenu;
}

function refuseTarget(target: string, title = target): false {
  events.emit('failure', { label: 'menu', error: new Error(`The target "${target}" leads nowhere`) });
  void message.alert('"%1" cannot be opened. Please tell the office.', { title: 'Nothing to open', params: title });
  return false;
}

/** A submenu opens as another page, so that the back button leads to the menu that contains it. */
const submenuAddress = (menu: string): string => keepCustomerLock(addQuery('menu.html', { menu, menumode: '' }));

function openPageTarget(address: string, { query = {}, onEnter }: OpenTargetOptions): Promise<boolean> {
  const nonEmptyParams = Object.entries(query).filter(([, value]) => value);
  return toPageWith(addQuery(address, Object.fromEntries(nonEmptyParams)), onEnter);
}

/** If the target doesn't exist, tells the user and returns false. Also returns false if the page hasn't opened. */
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
