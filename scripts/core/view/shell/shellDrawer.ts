/*
 * Draws the drawer from the shared shell state and closes it by setting isDrawerOpen to false; it
 * doesn't read that flag itself, so whoever renders it decides when it appears.
 */
import { html, type TemplateResult } from 'lit';
import { translate } from '#session/language/translation';
import { icon } from '../controls/icons';
import { shell } from './shellState';

const closeDrawer = () => {
  shell.isDrawerOpen = false;
};

function closeOnTapBeside(event: Event): void {
  // Taps inside the sheet bubble up to the layer too, but their target is then an inner element,
  // so the drawer stays open.
  const isBesidePanel = event.target === event.currentTarget;
  if (isBesidePanel) closeDrawer();
}

export const drawer = (): TemplateResult => html`
  <div class="layer drawer" id="drawerContextMenu" @click=${closeOnTapBeside}>
    <section class="sheet" role="dialog" aria-modal="true" aria-labelledby="drawerTitle" tabindex="-1">
      <div class="drawerTitle">
        <h2 id="drawerTitle">${translate(shell.drawerTitle)}</h2>
        <button class="navBarButton" aria-label=${translate('Close')} @click=${closeDrawer}>${icon('close')}</button>
      </div>
      <nav class="drawerList" @click=${closeDrawer}>${shell.drawerContent}</nav>
    </section>
  </div>`;
