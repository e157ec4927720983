import { message } from '#core/view/dialogs/message';
import { addQuery } from '#core/view/pages/address';
import { pages } from '#core/view/pages/pages';
import { browser } from '#device/apps/browser';
import { events } from '#session/events';
import { addCurrentLock } from '../history/clientLock';
import { type EnterHandler, toPageWith } from '../history/openPage';

/** What the office's menus can call by name: with the tap, or with the text between the brackets. */
export type MenuOperation = (argument?: string | Event) => unknown;

export type MenuTarget =
  | { kind: 'web'; address: string }
  | { kind: 'operation'; name: string; text?: string }
  | { kind: 'submenu' }
  | { kind: 'page'; address: string };

let operations: Readonly<Record<string, MenuOperation>> = {};

/** Takes the one table of operations that targets may name. */
export function setMenuOperations(table: Readonly<Record<string, MenuOperation>>): void {
  operations = table;
}

/**
 * Reads a target as the office writes it:
 *
 *     https://…                        a web page
 *     logout()                         an operation
 *     statusUpdate(On site)            an operation with its text
 *     tavu.menuForm.logout             an operation too
 *     menu.html                        the sub-menu that the entry names
 *     menu.html?menu=Daily&type=List   a page
 */
export function parseTarget(target: string): MenuTarget {
  const text = target.trim();
  if (/^https?:/i.test(text)) return { kind: 'web', address: text };
  if (text === 'menu.html') return { kind: 'submenu' };
  const name = text.replace(/^tavu\.(\w+\.)*/i, '');
  const call = /^(\w+)\((.*?)\)?$/s.exec(name);
  if (call?.[1]) return { kind: 'operation', name: call[1], text: call[2] || undefined };
  return name !== text || name === 'logout' ? { kind: 'operation', name } : { kind: 'page', address: text };
}

export interface OpenTargetOptions {
  /** The entry as the user knows it, for the message when it leads nowhere. */
  title?: string;
  /** The menu that the target "menu.html" stands for. */
  submenu?: string;
  /** Goes into the page address, encoded. */
  query?: Record<string, string | undefined>;
  /** Runs when a page really opens, before it shows. */
  onEnter?: EnterHandler;
  event?: Event;
}

/** Whether a target leads to a page, so that the user leaves the one he is on. */
export function isPageTarget(target: string, submenu?: string): boolean {
  const found = parseTarget(target);
  return found.kind === 'page' ? pages.has(found.address) : found.kind === 'submenu' && !!submenu;
}

function refuse(target: string, title = target): false {
  events.emit('failure', { label: 'menu', error: new Error(`The target "${target}" leads nowhere`) });
  void message.alert('"%1" cannot be opened. Please tell the office.', { title: 'Nothing to open', params: title });
  return false;
}

/** A sub-menu is a page of its own, so that the back button leads to the menu above. */
const submenuAddress = (menu: string): string => addCurrentLock(addQuery('menu.html', { menu, menumode: '' }));

function openAddress(address: string, { query = {}, onEnter }: OpenTargetOptions): Promise<boolean> {
  const asked = Object.entries(query).filter(([, value]) => value);
  return toPageWith(addQuery(address, Object.fromEntries(asked)), onEnter);
}

/**
 * Opens whatever an office-written target names, whoever asks: tile, row, drawer, tab or "Next >".
 * One that leads nowhere says so and leaves the user where he is. Answers whether something opened.
 */
export async function openTarget(target: string, opening: OpenTargetOptions = {}): Promise<boolean> {
  const { title, submenu, event } = opening;
  const found = parseTarget(target);
  if (found.kind === 'web') {
    browser.open(found.address);
    return true;
  }
  if (found.kind === 'operation') {
    if (!Object.hasOwn(operations, found.name)) return refuse(target, title);
    await operations[found.name]?.(found.text ?? event);
    return true;
  }
  if (!isPageTarget(target, submenu)) return refuse(target, title);
  return openAddress(found.kind === 'page' ? found.address : submenuAddress(submenu ?? ''), opening);
}
