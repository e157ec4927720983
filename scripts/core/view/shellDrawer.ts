import { effect } from '@preact/signals-core';
import { html, render } from 'lit';
import { translate } from '../session/translation';
import { icon } from './icons';
import { message } from './message';
import { modals } from './modals';
import { shell } from './shellState';

const close = () => {
  shell.drawerOpen = false;
};

const content = () => html`
  <div class="drawerTitle">
    <h2>${shell.drawerTitle}</h2>
    <button class="navBarButton" aria-label=${translate('Close')} @click=${close}>${icon('close')}</button>
  </div>
  <nav class="drawerList" @click=${close}>${shell.drawer}</nav>`;

/** The panel that slides in from the right, over everything. Any tap in its list, or beside it, closes it. */
export function startDrawer(): void {
  const drawer = document.createElement('dialog');
  drawer.id = 'drawerContextMenu';
  drawer.addEventListener('close', close);
  drawer.addEventListener('click', ({ target }) => {
    if (target === drawer) close();
  });
  document.body.append(drawer);

  effect(() => void render(content(), drawer));
  effect(() => {
    if (!shell.drawerOpen) drawer.close();
    else if (!drawer.open) drawer.showModal();
  });
  // A question or a form would lie beneath it, out of reach.
  effect(() => {
    if (message.isOpen() || modals.isOpen()) close();
  });
}
