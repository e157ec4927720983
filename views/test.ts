import { html } from 'lit';
import { translate } from '../scripts/core/session/translation';
import { buttonGroup } from '../scripts/core/view/groups';
import { icon } from '../scripts/core/view/icons';
import * as inputs from '../scripts/core/view/inputs';
import { list } from '../scripts/core/view/list';
import { modals } from '../scripts/core/view/modals';
import { page } from '../scripts/core/view/page';
import { testPageForm as form, state } from '../scripts/forms/testPageForm';
import { testWindows } from '../scripts/forms/testWindows';

const listPart = () => html`
  ${buttonGroup('testCount', ['40 rows', '5,000 rows', 'None'], form.chooseCount)}
  ${list('testList', 'No items yet. Tap "40 rows" to get some.')}`;

const fieldPart = () => html`
  ${inputs.dateInput({ label: 'Date', value: state.date, change: (date) => (state.date = date) })}
  ${inputs.timeInput({ label: 'Time', value: state.time, change: (time) => (state.time = time) })}
  ${inputs.switchInput({ label: 'Fragile', value: state.isFragile, change: (on) => (state.isFragile = on) })}
  ${inputs.checkboxInput({ label: 'Insured', value: state.isInsured, change: (on) => (state.isInsured = on) })}
  ${inputs.textInput({ label: 'Comments', placeholder: 'Scratches, stains, loose legs …', lines: 3, change: (text) => (state.comments = text) })}`;

const tile = (text: string, name: string, click: () => unknown) => html`
  <button class="tile" @click=${click}>${translate(text)}${icon(name)}</button>`;

const windowPart = () => html`
  <div class="tiles">
    ${tile('Prompt', 'locked', testWindows.askPassword)}
    ${tile('Action sheet', 'condition', testWindows.askCondition)}
    ${tile('Busy', 'time', testWindows.work)}
    ${tile('Progress', 'sync', testWindows.showProgress)}
    ${tile('Help', 'help', testWindows.showHelp)}
  </div>`;

/** A state is never colour alone: colour, icon and word together. */
const task = (name: string, look: string, word: string, drawing: string) => html`
  <button class="row task ${look}">
    <div><b>${translate(name)}</b></div>
    <span class="state">${icon(drawing)}${translate(word)}</span>
    ${icon('next')}
  </button>`;

const card = (heading: string, name: string, text: string) => html`
  <section class="card">
    <h2>${icon(name)}<span>${translate(heading)}</span></h2>
    <div class="row">${translate(text)}</div>
  </section>`;

const lookPart = () => html`
  ${task('1. Vehicle check', 'done', 'Finished', 'finished')}
  ${task('2. Jobs', 'started', 'Started', 'started')}
  ${task('3. End of day', 'locked', 'Locked', 'locked')}
  <div class="columns">
    ${card('My Inbox', 'chat', 'Lift booked for 9:15')}
    ${card('Current News', 'bookmarks', 'New crates in the depot')}
  </div>`;

const parts = [listPart, fieldPart, windowPart, lookPart];

/** The catalogue: every part of the view kit in use. */
export default page(
  form,
  () => html`
    ${buttonGroup('testParts', ['List', 'Fields', 'Windows', 'Looks'], form.choosePart)}
    ${parts[state.part]?.()}`,
);

modals.define('testItem', () => {
  const { name, quantity, volume, room } = state.item;
  return {
    title: 'Edit Item',
    content: html`
      ${inputs.textInput({ label: 'Description', value: name, error: state.nameError, change: (name) => form.change({ name }) })}
      ${inputs.stepper({ label: 'Quantity', value: quantity, change: (quantity) => form.change({ quantity }) })}
      ${inputs.numberInput({ label: 'Volume (m³)', value: volume, change: (volume) => form.change({ volume }) })}
      ${inputs.pickInput({ label: 'Room', value: room, click: form.openRooms })}`,
    buttons: [
      { text: 'Cancel', click: () => modals.close() },
      { text: 'Save', click: form.save },
    ],
  };
});

modals.define('testRooms', () => ({ title: 'Room', content: list('testRoomList', 'This job has no rooms yet.') }));
