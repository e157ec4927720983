/*
 * Draws a page of small tools for trying out device functions: a file import, native input types,
 * geofences, a PDF export and the back button. The work is done by `testForm`. The page itself
 * only supplies the element that is exported, through `buttonList`.
 */
import '#styles/core/tools.css';
import { html } from 'lit';
import { createRef, ref } from 'lit/directives/ref.js';
import { button } from '#core/view/controls/commands';
import { icon } from '#core/view/controls/icons';
import { page } from '#core/view/pages/page';
import { testForm as form } from '#forms/tools/small/testForm';
import { translate } from '#session/language/translation';

/**
 * Each key becomes the id of a field, and each value both its type and its label. `kdt` gives an
 * input with the id "kdt" and the type "datetime-local".
 */
const fieldTypes = {
  kweek: 'week',
  ktime: 'time',
  kdt: 'datetime-local',
  knumber: 'number',
  kmonth: 'month',
  color: 'color',
};

/**
 * Split at single spaces, so a double space would add a tile without a name.
 */
const iconNames =
  'extraChecked extraUnchecked extraLocation extraAirplane extraTruck extraCoins extraDollar extraWord extraPdf extraExcel';

/**
 * Lit stores the element here when it draws the page. It is read only at the tap on the export
 * button, and `?? null` covers the case that there is no element.
 */
const buttonList = createRef();

export default page(
  {},
  { title: 'Test', forceTitle: true },
  () => html`
    <section class="card toolsForm">
      <label class="field"><span>${translate('Import Backup')}</span><input id="file-input" type="file" @change=${form.loadFile}></label>
      ${Object.entries(fieldTypes).map(([id, type]) => html`<label class="field"><span>${type}</span><input id=${id} type=${type}></label>`)}
      ${button({ text: 'Add Geofence', run: form.addGeofence }, 'wide')}
      ${button({ text: 'Remove Geofences', run: form.removeGeofences }, 'wide')}
      <div id="buttonList" class="tiles" ${ref(buttonList)}>
        ${iconNames.split(' ').map((name) => html`<span class="button tile">${icon(name)}${name}</span>`)}
      </div>
      ${button({ text: 'Export to PDF', run: () => form.exportToPdf(buttonList.value ?? null) }, 'wide')}
      ${button({ text: 'Test Back Button', run: form.testBack }, 'wide')}
    </section>`,
);
