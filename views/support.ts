/*
 * Draws the support page with a form for a remote session in one column and two cards of advice in
 * the other. The session code lives in `form.state`: the field shows it from there and reports a
 * change through `form.setSessionCode`. The start button is described completely by
 * `form.startCommand`, so its text and action are changed in the form and not here.
 */
import { html } from 'lit';
import { button } from '#core/view/controls/commands';
import { icon } from '#core/view/controls/icons';
import { textInput } from '#core/view/controls/inputs';
import { page } from '#core/view/pages/page';
import { supplier } from '#forms/about/supplier';
import { supportForm as form } from '#forms/about/supportForm';
import { translate } from '#session/language/translation';
import '#styles/shared/reading.css';

/**
 * The website's address serves as both the link and the visible text. It needs its "https:" part,
 * because the browser would otherwise take it as a path inside the app.
 */
export default page(
  form,
  { title: 'Support' },
  () => html`
    <div class="columns">
      <section class="card">
        <h2>${icon('globe')}${translate('Remote Support')}</h2>
        <div class="aboutText">
          <p>${translate('Our support staff may ask to reach this device through TeamViewer. Enter the session code that they give you and press the start button.')}</p>
          ${textInput({ id: 'tsSessionCode', label: 'Session Code:', value: form.state.sessionCode, onChange: form.setSessionCode })}
          ${button(form.startCommand, 'wide')}
          <p class="sub">${translate('You will be asked to allow access, and you can disconnect at any time.')}</p>
        </div>
      </section>
      <div>
        <section class="card">
          <h2>${translate('Getting Support')}</h2>
          <p class="aboutText">${translate('Please ask your local system administrator first, who can raise a request with the Brantlow help desk.')}</p>
        </section>
        <section class="card">
          <h2>${translate('Brantlow Support Services Guide')}</h2>
          <p class="aboutText">${translate('The guide to our support services is on our website.')}</p>
          <a class="aboutLink" href=${supplier.website} target="_blank" rel="noopener">${supplier.website}</a>
        </section>
      </div>
    </div>`,
);
