/*
 * Draws a row of tabs and, below it, the panel that `testPageState.selectedPart` names.
 * `tabContents` feeds both: its keys become the texts of the tabs, and its functions draw the
 * panels. A tap on a tab only writes its key into the shared state, and the next drawing looks up
 * the panel. The panels call the same functions as the real pages, or write out the markup where
 * only a style is shown.
 */
import { html } from 'lit';
import { button, buttonGroup, toolbar } from '#core/view/controls/commands';
import { icon, iconNames } from '#core/view/controls/icons';
import * as inputs from '#core/view/controls/inputs';
import { labelledValues } from '#core/view/controls/labelledValues';
import { showActionSheet } from '#core/view/dialogs/actionSheet';
import { message } from '#core/view/dialogs/message';
import { list } from '#core/view/lists/list';
import { page } from '#core/view/pages/page';
import { testDialogs } from '#forms/testPage/testDialogs';
import { sampleRooms } from '#forms/testPage/testItemDialog';
import { testPageForm as form, testPageState } from '#forms/testPage/testPageForm';
import { translate } from '#session/language/translation';
import * as testListTemplate from '#templates/testPage/testListTemplate';
import { mediaPart } from '#templates/testPage/testMediaTemplate';

/*
 * The page "Catalogue" is for developers. It shows each part of the UI kit, with its name in the code.
 */

const heading = (name: string) => html`<h2 class="heading">${name}</h2>`;

/**
 * Uses more options of `list` than most pages need, among them a long press, which shows the
 * item's name in a popup.
 */
const listSamples = () => html`
  ${toolbar(form.commands)}
  ${list('testList', {
    rows: form.items,
    template: testListTemplate,
    onTap: form.open,
    onLongPress: ({ name }) => message.popup(name),
    searchable: true,
    className: 'fixedHeaders',
    emptyText: 'No items yet. Tap "40 rows" to get some.',
  })}`;

/**
 * Three of the text fields show the same `text`. What is typed into the first one therefore also
 * appears in the one with three lines and in the disabled one, once the state is updated and drawn
 * again.
 */
const fieldSamples = () => {
  // These are the values at the time of the drawing. The parameters of the `onChange` functions
  // have the same names and hide them, so `updateFields` receives the new value. The pick field
  // needs the old `room` as well: if the action sheet yields null or undefined, `??` writes the
  // old room back, and the choice stays as it was.
  const { text, email, date, room, isFragile, isInsured } = testPageState.fields;
  return html`
    <div class="columns">
      <div>
        ${inputs.textInput({ label: 'textInput', value: text, placeholder: 'Type something', onChange: (text) => form.updateFields({ text }) })}
        ${inputs.textInput({ label: 'textInput, type: email', type: 'email', value: email, error: form.emailError(), onChange: (email) => form.updateFields({ email }) })}
        ${inputs.textInput({ label: 'textInput, lines: 3', lines: 3, value: text, onChange: (text) => form.updateFields({ text }) })}
        ${inputs.textInput({ label: 'textInput, disabled', disabled: true, value: text, onChange: (text) => form.updateFields({ text }) })}
      </div>
      <div>
        ${inputs.dateInput({ label: 'dateInput', value: date, onChange: (date) => form.updateFields({ date }) })}
        ${inputs.pickInput({ label: 'pickInput', value: room, placeholder: 'Tap to choose', onClick: async () => form.updateFields({ room: (await showActionSheet(sampleRooms)) ?? room }) })}
        ${inputs.switchInput({ label: 'switchInput', value: isFragile, onChange: (isFragile) => form.updateFields({ isFragile }) })}
        ${inputs.checkboxInput({ label: 'checkboxInput', value: isInsured, onChange: (isInsured) => form.updateFields({ isInsured }) })}
      </div>
    </div>`;
};

/**
 * A command that is added to `testDialogs` gets its tile here without further work.
 */
const dialogSamples = () => html`<div class="tiles">${testDialogs.map((command) => button(command, 'tile'))}</div>`;

/**
 * The first buttons are plain elements, because their look comes from the element and its classes
 * alone. The four entries of the group show different cases: pressed with a caption, an icon with
 * a badge, an icon alone, and disabled. Their `run` functions are empty, so a tap starts nothing.
 */
const buttonSamples = () => html`
  ${heading('button, .quiet, .danger, :disabled, .wide')}
  <div class="toolbar">
    <button>${translate('Save')}</button>
    <button class="quiet">${translate('Cancel')}</button>
    <button class="danger">${translate('Delete')}</button>
    <button disabled>${translate('Send')}</button>
  </div>
  <button class="wide">${icon('sync')}${translate('Sync')}</button>
  ${heading('buttonGroup')}
  ${buttonGroup([
    { text: 'Today', caption: '26/12', pressed: true, run() {} },
    { text: 'Photos', icon: 'camera', badge: 3, run() {} },
    { text: 'Search', icon: 'search', run() {} },
    { text: 'Send', icon: 'sent', enabled: false, run() {} },
  ])}`;

/** A state always has a text and an icon beside its colour, because not everybody can distinguish colours. */
const taskRow = (name: string, className: string, stateText: string, iconName: string) => html`
  <button class="row task ${className}">
    <div><b>${name}</b></div>
    <span class="state">${icon(iconName)}${translate(stateText)}</span>
    ${icon('next')}
  </button>`;

/**
 * Each heading names the classes that the markup below it uses. Both are written by hand, so a
 * class that is renamed in the styles must be changed in both. The second value of the facts
 * contains a line break, to show how `labelledValues` treats longer notes.
 */
const styleSamples = () => html`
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
      ${taskRow('1. Vehicle check', 'done', 'Finished', 'finished')}
      ${taskRow('2. Jobs', 'started', 'Started', 'started')}
      ${taskRow('3. End of day', 'locked', 'Locked', 'locked')}
    </div>
  </div>
  ${heading('facts')}
  <section class="card">${labelledValues([
    ['Customer', 'Mrs Ines Hartmann'],
    ['Notes', 'Piano on the second floor.\nPark in the yard.'],
  ])}</section>`;

/**
 * The names come from the icon module itself, so this panel needs no list of its own.
 */
const iconSamples = () => html`
  <div class="tiles">${iconNames.map((name) => html`<figure class="button tile">${name}${icon(name)}</figure>`)}</div>`;

/**
 * The tabs appear in the order of these keys. `selectedPart` must match a key exactly, including
 * its capital letter, so a key can't be renamed without the places that set `selectedPart`.
 */
const tabContents: Record<string, () => unknown> = {
  List: listSamples,
  Fields: fieldSamples,
  Windows: dialogSamples,
  Buttons: buttonSamples,
  Looks: styleSamples,
  Media: mediaPart,
  Icons: iconSamples,
};

/**
 * Built once, when the module loads, and then used for every drawing.
 */
const tabs = Object.keys(tabContents).map((text) => ({
  text,
  // This must be a function, because the array is never rebuilt. A plain value would be fixed at
  // loading, and the first tab to be marked would stay marked.
  pressed: () => testPageState.selectedPart === text,
  run: () => Object.assign(testPageState, { selectedPart: text }),
}));

/**
 * The type promises a function for every text, but an unknown key gives undefined. `?.` then skips
 * the call, and only the tabs are drawn.
 */
export default page(
  form,
  { title: 'Catalogue', forceTitle: true },
  () => html`${buttonGroup(tabs)}${tabContents[testPageState.selectedPart]?.()}`,
);
