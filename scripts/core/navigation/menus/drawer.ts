import { effect } from '@preact/signals-core';
import { html, nothing } from 'lit';
import { icon } from '#core/view/controls/icons';
import { isDimmed } from '#core/view/shell/chrome';
import { shell } from '#core/view/shell/shellState';
import { translate } from '#session/language/translation';
import { type ContextMenuEntry, contextEntries } from './contextEntries';

const row = ({ text, icon: name, iconcolor, classes, click }: ContextMenuEntry) => html`
  <button class=${classes} aria-disabled=${isDimmed(classes)} @click=${click}>
    <span style=${iconcolor ? `color: ${iconcolor}` : nothing}>${icon(name)}</span>${translate(text)}
  </button>`;

/** Draws the main menu into the drawer, and again whenever its codes, their colours or the language change. */
export function startDrawerMenu(): void {
  effect(() => {
    shell.drawer = html`${contextEntries('Menu').map(row)}`;
  });
}

/** The panel that slides in from the right. */
export function showDrawer(): void {
  shell.drawerOpen = true;
}
