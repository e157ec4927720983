/*
 * Shows the inventory totals in two forms: a bar with brief sums for everything and for each
 * destination, and a dialog with full sections that also cover the rooms. Both read the same
 * shared totals, and the bar's first button opens the dialog.
 */
import { html, nothing } from 'lit';
import { button, scrollToolbar, showScrollArrows } from '#core/view/controls/commands';
import { modals } from '#core/view/dialogs/modals';
import { destColour } from '#forms/inventory/places/destColour';
import { materialsCommand } from '#forms/inventory/toolbars';
import { formatSum, getWeightOrVolumeUnit, inventoryTotals, shouldShowVolumes } from '#forms/inventory/totals/summary';
import type { GroupSum, Sum } from '#forms/inventory/totals/sums';
import { translate } from '#session/language/translation';
import { swatch } from './placeTiles';

/**
 * Only an undefined destination means that the group has no colour. An empty one still gets a
 * swatch, and an empty name is shown as "None".
 */
const groupName = ({ name, rcto: destination }: GroupSum) =>
  html`${destination === undefined ? nothing : swatch(destColour(destination))} ${translate(name || 'None')}:`;

const totalsSection = (heading: string, sums: GroupSum[]) => html`
  <h3 class="heading">${translate(heading)}</h3>
  <dl class="card inventSums">${sums.map(
    (sum) =>
      html`<div><dt>${groupName(sum)}</dt> <dd>${sum.qty} ${translate('Items')} - ${formatSum(sum)} ${translate(getWeightOrVolumeUnit())}</dd></div>`,
  )}</dl>`;

function allTotals() {
  const { all, dests: destinations, rooms } = inventoryTotals.value;
  // The overall sum is wrapped in a list of one and given a name, so that totalsSection can render
  // it like any group.
  return html`${totalsSection('Total', [{ ...all, name: 'All Items' }])}${totalsSection('By Destination', destinations)}${totalsSection('By Room', rooms)}`;
}

/**
 * The dialog receives a function rather than finished content, so the totals are read when that
 * function runs.
 */
const showSummary = () => modals.show(() => ({ id: 'invSummaryModal', title: 'Summary', content: allTotals() }));

/**
 * With volumes shown, 12 items read as "12" followed by the sum in brackets; otherwise only "12"
 * appears.
 */
const formatBriefly = (sum: Sum): string => (shouldShowVolumes() ? `${sum.qty} (${formatSum(sum)})` : String(sum.qty));

export function summaryBar() {
  const { all, dests: destinations } = inventoryTotals.value;
  return html`
    <div id="inventSummaryDiv">
      ${button({ text: 'Summary', icon: 'summary', iconOnly: true, run: showSummary })}
      <div id="InvSummary" class="toolbar" tabindex="0" role="group" aria-label=${translate('Summary')} @click=${scrollToolbar}
        ${showScrollArrows()}>
        <b>${translate('All')}: ${formatBriefly(all)}</b>
        ${destinations.map((sum) => html`<span>${groupName(sum)} ${formatBriefly(sum)}</span>`)}
      </div>
      ${button(materialsCommand)}
    </div>`;
}
