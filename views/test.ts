import { html } from 'lit';
import { buttonGroup } from '#core/view/controls/groups';
import { icon, iconNames } from '#core/view/controls/icons';
import * as inputs from '#core/view/controls/inputs';
import { modals } from '#core/view/layers/modals';
import { list } from '#core/view/lists/list';
import { page } from '#core/view/pages/page';
import { testPageForm as form, state } from '#forms/parts/testPageForm';
import { testWindows } from '#forms/parts/testWindows';
import { translate } from '#session/language/translation';

/*
 * The catalogue: every part of the view kit in use, under the name by which the code knows it.
 */

const heading = (name: string) => html`<h2 class="heading">${name}</h2>`;

const listPart = () => html`
  ${buttonGroup('testCount', ['40 rows', '5,000 rows', 'None'], form.chooseCount)}
  ${list('testList', 'No items yet. Tap "40 rows" to get some.')}`;

const fieldPart = () => {
  const { text, email, number, quantity, date, time, room, isFragile, isInsured } = state.fields;
  return html`
    <div class="columns">
      <div>
        ${inputs.textInput({ label: 'textInput', value: text, placeholder: 'Type something', change: (text) => form.fill({ text }) })}
        ${inputs.textInput({ label: 'textInput, type: email', type: 'email', value: email, error: form.emailError(), change: (email) => form.fill({ email }) })}
        ${inputs.textInput({ label: 'textInput, lines: 3', lines: 3, value: text, change: (text) => form.fill({ text }) })}
        ${inputs.textInput({ label: 'textInput, disabled', disabled: true, value: text, change: (text) => form.fill({ text }) })}
      </div>
      <div>
        ${inputs.numberInput({ label: 'numberInput', value: number, change: (number) => form.fill({ number }) })}
        ${inputs.stepper({ label: 'stepper', value: quantity, change: (quantity) => form.fill({ quantity }) })}
        ${inputs.dateInput({ label: 'dateInput', value: date, change: (date) => form.fill({ date }) })}
        ${inputs.timeInput({ label: 'timeInput', value: time, change: (time) => form.fill({ time }) })}
        ${inputs.pickInput({ label: 'pickInput', value: room, placeholder: 'Tap to choose', click: () => form.openRooms((room) => form.fill({ room })) })}
        ${inputs.switchInput({ label: 'switchInput', value: isFragile, change: (isFragile) => form.fill({ isFragile }) })}
        ${inputs.checkboxInput({ label: 'checkboxInput', value: isInsured, change: (isInsured) => form.fill({ isInsured }) })}
      </div>
    </div>`;
};

const tile = (name: string, drawing: string, click: () => unknown) => html`
  <button class="tile" @click=${click}>${name}${icon(drawing)}</button>`;

const windowPart = () => html`
  <div class="tiles">
    ${tile('Alert', 'info', testWindows.tell)}
    ${tile('Confirm', 'trash', testWindows.askDeletion)}
    ${tile('Prompt', 'locked', testWindows.askPassword)}
    ${tile('Popup', 'chat', testWindows.notice)}
    ${tile('Action sheet', 'condition', testWindows.askCondition)}
    ${tile('Modal', 'edit', form.editFirst)}
    ${tile('Busy', 'time', testWindows.work)}
    ${tile('Progress', 'sync', testWindows.showProgress)}
    ${tile('Help', 'help', testWindows.showHelp)}
  </div>`;

const buttonPart = () => html`
  ${heading('button, .quiet, .danger, :disabled, .wide')}
  <div class="contextScroller">
    <button>${translate('Save')}</button>
    <button class="quiet">${translate('Cancel')}</button>
    <button class="danger">${translate('Delete')}</button>
    <button disabled>${translate('Send')}</button>
  </div>
  <button class="wide">${icon('sync')}${translate('Sync')}</button>
  ${heading('buttonGroup')}
  ${buttonGroup(
    'testGroup',
    [
      { text: 'Today', caption: '26/12' },
      { text: 'Photos', icon: 'camera', badge: 3 },
      { text: 'Search', icon: 'search' },
      { text: 'Send', icon: 'sent', disabled: true },
    ],
    () => {},
  )}`;

/** A state is never colour alone: colour, icon and word together. */
const task = (name: string, look: string, word: string, drawing: string) => html`
  <button class="row task ${look}">
    <div><b>${name}</b></div>
    <span class="state">${icon(drawing)}${translate(word)}</span>
    ${icon('next')}
  </button>`;

const lookPart = () => html`
  <div class="columns">
    <div>
      ${heading('.card > h2, .row')}
      <section class="card">
        <h2>${icon('diary')}<span>${translate("Today's Schedule")}</span>${icon('next')}</h2>
        <div class="row"><time>08:00</time><div><b>Pack and uplift</b><span class="sub">R10234 - Mrs Ines Hartmann</span></div>${icon('next')}</div>
        <div class="row"><div><b>R10251 Okafor</b><span class="sub">3 Station Road, Westerby</span></div><span class="pill">${translate('Won')}</span>${icon('next')}</div>
      </section>
    </div>
    <div>
      ${heading('.row.task, .done, .started, .locked')}
      ${task('1. Vehicle check', 'done', 'Finished', 'finished')}
      ${task('2. Jobs', 'started', 'Started', 'started')}
      ${task('3. End of day', 'locked', 'Locked', 'locked')}
    </div>
  </div>
  ${heading('loadScrollTemplates')}
  ${list('testPhotos', 'No photos yet.')}`;

const iconPart = () => html`
  <div class="tiles">${iconNames.map((name) => html`<figure class="button tile">${name}${icon(name)}</figure>`)}</div>`;

const parts = {
  List: listPart,
  Fields: fieldPart,
  Windows: windowPart,
  Buttons: buttonPart,
  Looks: lookPart,
  Icons: iconPart,
};

export default page(
  form,
  () => html`
    ${buttonGroup('testParts', Object.keys(parts), form.choosePart)}
    ${Object.values(parts)[state.part]?.()}`,
);

modals.define('testItem', () => {
  const { name, quantity, volume, room } = state.item;
  return {
    title: 'Edit Item',
    content: html`
      ${inputs.textInput({ label: 'Description', value: name, error: state.nameError, change: (name) => form.change({ name }) })}
      ${inputs.stepper({ label: 'Quantity', value: quantity, change: (quantity) => form.change({ quantity }) })}
      ${inputs.numberInput({ label: 'Volume (m³)', value: volume, change: (volume) => form.change({ volume }) })}
      ${inputs.pickInput({ label: 'Room', value: room, click: () => form.openRooms((room) => form.change({ room })) })}`,
    buttons: [
      { text: 'Cancel', click: () => modals.close() },
      { text: 'Save', click: form.save },
    ],
  };
});

modals.define('testRooms', () => ({ title: 'Room', content: list('testRoomList', 'This job has no rooms yet.') }));
