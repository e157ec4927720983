/*
 * Lists the resources of the current job, filtered by the type of the pressed tab, and lets the
 * user add and edit them. Adding hands the choice from the picker to `remcost`; editing works on a
 * freshly read line and may calculate its price again. Both end in `load`, which replaces the rows
 * of the shared list according to the job and the type at that moment.
 */
import { dynamicModal } from '#core/toolkit/editor/dynamicModal';
import type { Command } from '#core/view/controls/commands';
import { message } from '#core/view/dialogs/message';
import { DataSource } from '#core/view/lists/dataSource';
import type { PageEvent } from '#core/view/pages/page';
import type { JobLine } from '#database/rows';
import { omitBlank } from '#records/base/filter';
import { code } from '#records/codes/code';
import { readCrewLines } from '#records/items/crewLines';
import { completeDates } from '#records/items/itemDates';
import { isMaterialNeeded } from '#records/items/materials/materialLines';
import { isPriceCalculated, recalculatePrice } from '#records/items/materials/quantities';
import { remcost } from '#records/items/remcost';
import { createState, current } from '#session/current';
import { pickResources } from './resourcePicker';

const state = createState({ type: '' });
const lines = new DataSource<JobLine>();

function load(): Promise<void> {
  // The tab "All" has an empty type. `omitBlank` takes it out of the filter, as otherwise only
  // lines with an empty type would be sought.
  const resources = readCrewLines({
    rp: current.removal.rnumber,
    ...omitBlank({ type: state.type }),
    conditions: [{ name: 'rctype', op: 'nin', val: ['Furniture', 'Menu'] }], // "Menu" are tasks
  });
  return lines.load(resources.then((rows) => rows.filter(isMaterialNeeded)));
}

/**
 * Decides two things when a line is edited: its quantities are converted as hours, and its price
 * isn't calculated again.
 */
export const isMeasuredInHours = ({ rctype }: Pick<JobLine, 'rctype'>): boolean =>
  rctype === 'Labour' || rctype === 'Vehicle';

async function addResource(): Promise<void> {
  const { rnumber: jobNumber } = current.removal;
  const readResources = async (type: string) => {
    const isForCurrentJob = true;
    const resources = await code.getResources(type, isForCurrentJob);
    // `toSorted` returns a copy, so the array that `code` handed out keeps its order.
    return resources.toSorted((a, b) => a.cdesc.localeCompare(b.cdesc));
  };
  await pickResources({
    types: { All: '', Labour: 'Labour', Vehicles: 'Vehicle', Packing: 'Packing' },
    read: readResources,
    hasQuantities: true,
    // Loading is part of the promise that the picker waits for. The dialog therefore closes once
    // the list shows the new lines, and stays open if either step fails.
    add: (items) => remcost.add({ rp: jobNumber, items }).then(load),
  });
}

async function editResource(): Promise<unknown> {
  if (!lines.selected) return message.alert('Please select a Line first', { title: 'Select Line' });
  // The row in the list may be out of date, so the form starts from the stored line. If that no
  // longer exists, the list is loaded again instead of opening the form.
  const [item] = await remcost.getByTid(lines.selected.tableID);
  if (!item) return load();
  const { rctype: type, rcno: name, rcdesc: description } = item;
  const quantityUnit = isMeasuredInHours(item) ? 'hours' : undefined;
  const result = await dynamicModal.open<JobLine>({
    title: 'Edit Item',
    table: 'Remcost',
    item,
    buttons: { del: type === 'Labour' ? name : description },
    preSave(row, _item, changedColumns) {
      const isPriceEntered = changedColumns.includes('rcprice');
      // A price that the user typed stays as it is. If they only change the quantity of a packing
      // line from 2 to 3, the price is calculated again, provided that the stored line had a
      // calculated one. The new values are laid over the stored line, because the calculation
      // needs columns that the form doesn't show.
      const hasCalculatedPrice = !isPriceEntered && !isMeasuredInHours(item) && isPriceCalculated(item);
      return {
        ...row,
        // The form writes dates with the day first, but the lines of some companies have the month first.
        ...(changedColumns.includes('rcdate') && completeDates(row)),
        ...(hasCalculatedPrice && recalculatePrice(item, { ...item, ...row })),
      };
    },
    values: [
      { text: 'Date', value: 'rcdate', type: 'date', group: 'Details' },
      { text: 'Est', value: 'rcest', type: 'decimal', convert: quantityUnit },
      { text: 'Act', value: 'rcact', type: 'decimal', convert: quantityUnit },
      { text: 'Price', value: 'rcprice', type: 'currency' },
    ],
  });
  return result && load();
}

const types: Command[] = Object.entries({ All: '', 'Lab.': 'Labour', 'Veh.': 'Vehicle', Packing: 'Packing' }).map(
  ([text, type]) => ({
    text,
    // A function, because the commands are created once but the type changes with each tap.
    pressed: () => state.type === type,
    run() {
      state.type = type;
      return load();
    },
  }),
);

const commands: Command[] = [
  { text: 'Add', icon: 'plus', primary: true, run: addResource },
  { text: 'Edit', icon: 'edit', run: editResource },
];

export const resourcesForm = {
  lines,
  types,
  commands,
  show: ({ visit }: PageEvent): Promise<void> => visit.loadNowAndAfterSync(load),
  // Clears the rows but not `state.type`, so leaving the page doesn't itself reset the tab.
  hide: (): void => lines.clear(),
};
