import { html, type TemplateResult } from 'lit';
import { translate } from '#session/language/translation';
import { icon } from '../controls/icons';
import { shell } from './shellState';

const close = () => {
  shell.drawerOpen = false;
};

function leave(event: Event): void {
  if (event.target === event.currentTarget) close();
}

/** The panel that slides in from the right, over the page. Any tap in its list, or beside it, closes it. */
export const drawer = (): TemplateResult => html`
  <div class="layer drawer" id="drawerContextMenu" @click=${leave}>
    <section class="sheet" role="dialog" aria-modal="true" aria-labelledby="drawerTitle" tabindex="-1">
      <div class="drawerTitle">
        <h2 id="drawerTitle">${translate(shell.drawerTitle)}</h2>
        <button class="navBarButton" aria-label=${translate('Close')} @click=${close}>${icon('close')}</button>
      </div>
      <nav class="drawerList" @click=${close}>${shell.drawer}</nav>
    </section>
  </div>`;
