import { html } from 'lit';
import { sToolsContext } from '#core/navigation/menus/toolsList';
import { toolbar } from '#core/view/controls/commands';
import { labelledValues } from '#core/view/controls/labelledValues';
import { page } from '#core/view/pages/page';
import { copyright } from '#core/view/shell/chrome';
import { aboutForm as form } from '#forms/about/aboutForm';
import { supplier } from '#forms/about/supplier';
import { current } from '#session/current';
import { translate } from '#session/language/translation';
import '#styles/shared/reading.css';

/**
 * Goes through `translate` when the page is drawn, not here, where the module is still loading.
 */
const COPYRIGHT_WARNING =
  'This program is protected by copyright. It may not be copied or passed on, whole or in part, without permission.';

/**
 * Takes its type from the supplier's list, so that a renamed field fails to compile here.
 */
const officeCard = ({ region, address, phone }: (typeof supplier.offices)[number]) => html`
  <section class="card">
    <h2>${translate(region)}</h2>
    ${labelledValues([
      ['Address', address],
      ['Phone', phone],
    ])}
  </section>`;

/**
 * The content is a function, so that user and state are read when it is called, not on import.
 */
export default page(
  form,
  { title: 'About' },
  () => html`
    ${toolbar(sToolsContext)}
    <section class="card">
      <h2><img class="aboutLogo" src="include/tavu.svg" alt="">Tavu</h2>
      ${labelledValues([
        ['Current User:', current.user.cdesc],
        ['App Version:', form.state.version],
        ['Company:', form.state.company],
      ])}
      <p class="aboutText sub"><span class="copyright">${copyright()}</span>${translate(COPYRIGHT_WARNING)}</p>
    </section>
    <div class="columns">
      ${supplier.offices.map(officeCard)}
      <section class="card">
        <h2>${translate('Support')}</h2>
        <a class="aboutLink" href=${supplier.website} target="_blank" rel="noopener">${supplier.website}</a>
      </section>
    </div>`,
);
