import { type Signal, signal } from '@preact/signals-core';
import { html, type TemplateResult } from 'lit';
import { icon } from '#core/view/controls/icons';
import { modals } from '#core/view/layers/modals';
import { translate } from '#session/language/translation';
import type { ContextMenuEntry } from './contextEntries';

const rows = new Map<string, Signal<readonly ContextMenuEntry[]>>();
let filledLast = '';

function rowOf(name: string): Signal<readonly ContextMenuEntry[]> {
  const row = rows.get(name) ?? signal<readonly ContextMenuEntry[]>([]);
  rows.set(name, row);
  return row;
}

function fill(entries: readonly ContextMenuEntry[], name: string): void {
  filledLast = name;
  rowOf(name).value = entries;
}

const button = ({ text, icon: name, classes = '', click }: ContextMenuEntry) =>
  html`<button class="quiet ${classes}" @click=${click}>${icon(name)}${translate(text)}</button>`;

/**
 * The place of a row of buttons that scrolls sideways; `contextMenu.initContextMenu` fills it.
 *
 *     ${contextRow('contextMenuAbout')}
 */
export const contextRow = (name: string): TemplateResult =>
  html`<div class="contextScroller" id=${name}>${rowOf(name).value.map(button)}</div>`;

/** Rows of buttons inside a screen. */
export const contextRows = {
  initContextMenu: fill,
  loadMenu: fill,
  emptyMenu: (): void => fill([], filledLast),
  closeMenu: (): void => modals.closeModal(undefined, 'contextMenu'),
};

modals.define('contextMenu', () => ({
  title: '',
  content: html``,
  buttons: [{ text: 'Cancel', click: contextRows.closeMenu }],
}));
