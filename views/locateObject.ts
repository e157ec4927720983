import { html, nothing } from 'lit';
import { button } from '#core/view/controls/commands';
import { scanInput } from '#core/view/controls/scanInput';
import { list } from '#core/view/lists/list';
import { page } from '#core/view/pages/page';
import { locateObjectForm as form, type ScannedObject } from '#forms/warehouse/locate/locateObjectForm';
import { translate } from '#session/language/translation';
import * as objectTemplate from '#templates/warehouse/objectTemplate';
import { bottomBar, rowButtons } from '#templates/warehouse/tickedRows';

const row = ({ objectnumber: number, objectstatus: status }: ScannedObject) =>
  html`<div><b>${number}${translate(status)}</b></div>`;

const actions = (object: ScannedObject) =>
  button({ text: 'Remove', icon: 'minus', iconOnly: true, run: () => form.remove(object) });

const rowClass = ({ objectstatus: status }: ScannedObject): string => (status ? 'done' : '');

const objectsLocateTemplate = { row, actions, rowClass };

const { state, scannedObjects } = form;

const targetCard = () =>
  state.target
    ? html`<div id="locateTarget" class="card">${state.target.shownObjects.map(objectTemplate.row)}</div>`
    : nothing;

const listHeader = () =>
  state.header
    ? html`<div class="objectHeading"><h2 role="status">${state.header}</h2></div>`
    : html`<p class="empty">${translate('Scan or type the objects to move, and set where they go.')}</p>`;

export default page(
  form,
  { title: 'Search', forceTitle: true },
  () => html`
    ${scanInput({
      id: 'txtObject',
      label: 'Object:',
      value: state.text,
      keepsFocus: true,
      onInput: (text) => Object.assign(state, { text }),
      onEnter: () => form.add(),
      extraControl: button({ text: 'Add', icon: 'plus', run: () => form.add() }),
    })}
    <div id="locateObjectGroup">${rowButtons(form.commands)}</div>
    <div class="objectColumns">
      ${targetCard()}
      <div>
        ${listHeader()}
        ${list('locateList', { rows: scannedObjects, template: objectsLocateTemplate, onTap: (row) => scannedObjects.select(row), emptyText: '' })}
      </div>
    </div>
    ${bottomBar('locateBar', [{ text: 'Locate', icon: 'check', badge: scannedObjects.rows.length, primary: true, run: form.locate }])}`,
);
