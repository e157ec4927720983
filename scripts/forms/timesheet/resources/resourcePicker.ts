/*
 * Shows a dialog in which the user collects resources of several types and adds them together. A
 * tab loads the rows of its type, while the selection is kept apart from the rows and so survives
 * a switch of tabs. Taps, the stepper and the clear button all change the selection through
 * `setCount`. The caller supplies the reading and the adding, and the dialog closes after the
 * adding has succeeded.
 */
import { signal } from '@preact/signals-core';
import { html, nothing } from 'lit';
import { button, buttonGroup } from '#core/view/controls/commands';
import { icon } from '#core/view/controls/icons';
import { stepper } from '#core/view/controls/stepper';
import { confirmDiscard } from '#core/view/dialogs/confirmDiscard';
import { modals } from '#core/view/dialogs/modals';
import { DataSource } from '#core/view/lists/dataSource';
import { list, searchBox } from '#core/view/lists/list';
import type { RowTemplate } from '#core/view/lists/listRow';
import type { ReferenceData } from '#database/rows';
import { translate } from '#session/language/translation';

const icons: Record<string, string> = { Labour: 'client', Vehicle: 'truck' };

/**
 * People go by `cnumber`, and so does whatever has no description. A vehicle "V1" with the
 * description "Van" becomes "V1 (Van)", and other types show their translated description alone.
 */
function nameOf({ ctype, cnumber: name, cdesc: description }: ReferenceData): string {
  if (ctype === 'Labour' || !description) return name;
  return ctype === 'Vehicle' ? `${name} (${description})` : translate(description);
}

const selectedNote = () => html`<span class="state">${icon('finished')}${translate('Selected')}</span>`;

export interface ResourcePickerOptions {
  /** The types of resources between which the user can switch, by their captions. */
  types: Record<string, string>;
  /**
   * Should be one of the values of `types`, or no tab looks pressed at first. If it is left out,
   * `read` gets an empty string.
   */
  initialType?: string;
  /**
   * Called for the first type and again at each tap on a tab, with the value from `types` and not
   * the caption.
   */
  read(type: string): Promise<ReferenceData[]>;
  /** Whether a resource can be selected several times. */
  hasQuantities?: boolean;
  /** Gets the selected resources in the order of the taps. If it rejects, the dialog stays open. */
  add(resources: ReferenceData[]): Promise<unknown>;
}

export async function pickResources({
  types,
  initialType = '',
  read,
  hasQuantities = false,
  add,
}: ResourcePickerOptions): Promise<void> {
  const resources = new DataSource<ReferenceData>({ search: ['cnumber', 'cdesc', 'cshowbrch'] });
  /** A resource that was selected three times is in the list three times. */
  const selected = signal<readonly ReferenceData[]>([]);
  const shownType = signal('');
  const showType = (type: string) => {
    // Set before the rows are loaded, so that the tapped tab counts as pressed while they are
    // still being read.
    shownType.value = type;
    return resources.load(read(type));
  };
  // Compares IDs and not objects, because a tab that is opened again reads its rows anew, and
  // these may be other objects than the selected ones.
  const countOf = ({ tableID }: ReferenceData) => selected.value.filter((code) => code.tableID === tableID).length;
  // The count must not be negative, as `Array(-1)` throws. The stepper appears only from one copy
  // on, so a single step down ends at 0, which removes the resource.
  const setCount = (resource: ReferenceData, count: number) => {
    const others = selected.value.filter(({ tableID }) => tableID !== resource.tableID);
    // A signal notices a new array but not a change inside the old one, so the array is replaced.
    selected.value = [...others, ...Array(count).fill(resource)];
  };
  // Without quantities, a second tap on a selected resource changes nothing. With them, each tap
  // adds one more.
  const select = (resource: ReferenceData) =>
    (hasQuantities || !countOf(resource)) && setCount(resource, countOf(resource) + 1);
  const counter = (resource: ReferenceData) => {
    const label = nameOf(resource);
    const count = countOf(resource);
    const clear = () => setCount(resource, 0);
    return html`
      ${button({ text: `${translate('Clear')}: ${label}`, icon: 'close', iconOnly: true, run: clear })}
      ${stepper({ label, onStep: (change) => setCount(resource, count + change) }, html`<output>${count}</output>`)}`;
  };
  const addResourceListTemplate: RowTemplate<ReferenceData> = {
    rowClass: (resource) => (countOf(resource) ? 'done' : ''),
    row: (resource) => html`
      ${icon(icons[resource.ctype] ?? 'packing')}
      <div><b>${nameOf(resource)}</b></div>
      ${countOf(resource) && !hasQuantities ? selectedNote() : nothing}`,
    actions: (resource) => (countOf(resource) && hasQuantities ? counter(resource) : nothing),
  };
  const tabs = Object.entries(types).map(([text, type]) => ({
    text,
    pressed: () => shownType.value === type,
    run: () => showType(type),
  }));

  await showType(initialType);
  await modals.show((close) => ({
    id: 'addResources',
    // Going back passes through `confirmDiscard`, which learns whether anything is selected. The
    // Cancel button closes without this step.
    onBack: async () => (await confirmDiscard(() => !!selected.value.length)) && close(),
    layout: 'tall',
    title: 'Resources',
    content: html`
      ${buttonGroup(tabs)}${searchBox(resources)}
      <div class="pane">${list('addResourceList', { rows: resources, template: addResourceListTemplate, onTap: select, allowsDoubleTap: hasQuantities, emptyText: 'There is nothing more to add.' })}</div>`,
    buttons: [
      { text: 'Cancel', run: () => close() },
      { text: 'Add', badge: selected.value.length, run: () => add([...selected.value]).then(() => close()) },
    ],
  }));
}
