/*
 * Draws the materials list: a header for each group with its total and captions, and rows with
 * quantities and prices. The views decide which quantity and price columns exist, and
 * `materialsState` tells how the lines are grouped, so that a row can leave out what its heading
 * already says. A tap on a quantity goes through `attempt` to `editValues`. Prices, totals and the
 * sign for missing prices all depend on the same `isAnyMaterialUsed` flag.
 */
import { html, nothing } from 'lit';
import { icon } from '#core/view/controls/icons';
import { attempt } from '#core/view/dialogs/attempt';
import { groupTotal, isInTotal, type MaterialRow, priceText } from '#forms/materials/materialRows';
import { editValues, isAnyMaterialUsed, materialsState } from '#forms/materials/materialsList';
import { canIncrementQuantity, isClient, isPriceVisible, visibleQuantityColumns } from '#forms/materials/materialViews';
import { PRICE_PENDING } from '#records/items/adding/itemValues';
import { displayedQuantitiesOf, formatQuantities, type QuantityColumn } from '#records/items/materials/quantities';
import { dates } from '#session/formats/dates';
import { strings } from '#session/formats/strings';
import { translate } from '#session/language/translation';
import { toTwoDecimals } from '#values/money';
import { varcheck } from '#values/varcheck';

// `row`, `actions` and `header` are the `RowTemplate` of the list in `views/materials`.

const captions = { rcest: 'Est', rcextra: 'Extra', rcout: 'Out', rcact: 'Used', rcunits: 'Return' };

export function row({ rcdesc: name, rpidnumber: jobNumber, rcdate, rcdateiso, diary: diaryEntry }: MaterialRow) {
  const { group, job: jobOfPage } = materialsState;
  const isGroupedByJob = group === 'jobSort';
  const isGroupedByDate = group === 'rcdateiso';
  const isGroupedByName = group === 'rcdesc';
  // The stored `rcdate` is the fallback for when the ISO date gives nothing to display.
  const day = dates.display(rcdateiso) || rcdate;
  // The job number is also redundant if the page belongs to a single job. Grouping by date hides
  // the diary action along with the day. Values that are false or empty are filtered out, so no
  // stray separators remain.
  const details = [
    !jobOfPage && !isGroupedByJob && jobNumber,
    !isGroupedByDate && day,
    !isGroupedByDate && diaryEntry && translate(diaryEntry.dddesc),
  ].filter(Boolean);
  return html`
    <div>
      ${isGroupedByName ? nothing : html`<b>${translate(name)}</b>`}
      ${details.length ? html`<span class="sub">${details.join(' · ')}</span>` : nothing}
    </div>`;
}

/** Because of `data-repeats`, each of several quick taps counts. */
function quantity(line: MaterialRow, column: QuantityColumn, text: string) {
  const isFromInventory = line.rcautocreate === 'Y';
  // A column that can't be incremented shows the bare number. The shared `materialsCount` class
  // lets both forms take the same styling as the captions.
  if (!canIncrementQuantity(column, isFromInventory)) return html`<span class="materialsCount">${text}</span>`;
  return html`
    <button type="button" class="quiet materialsCount" data-repeats aria-label="${translate(captions[column])} ${text} +"
      @click=${() => attempt('quantity', () => editValues(line, column))}>${text}${icon('plus')}</button>`;
}

/**
 * The pending sign isn't a number, so it must bypass `strings.num`. It also needs a label, because
 * the sign alone says little to a screen reader.
 */
const price = (text: string) =>
  text === PRICE_PENDING
    ? html`<span class="materialsPrice materialsPending" role="img" aria-label=${translate('No price yet')}>${text}</span>`
    : html`<span class="materialsPrice">${strings.num(text)}</span>`;

export function actions(line: MaterialRow) {
  const texts = formatQuantities(displayedQuantitiesOf(line));
  const { rcactrate: unitPrice } = line;
  // A rate that isn't numeric is replaced by the pending sign, which `price` then recognises by
  // comparing the text.
  const unitPriceText = varcheck.isNum(unitPrice) ? toTwoDecimals(unitPrice) : PRICE_PENDING;
  return html`
    ${visibleQuantityColumns().map((column) => quantity(line, column, strings.num(texts[column])))}
    ${isClient() ? price(unitPriceText) : nothing}
    ${isPriceVisible() ? price(priceText(line, isAnyMaterialUsed.value)) : nothing}`;
}

/**
 * The blank name is tested first, so it gives "Blank" under any grouping. Grouping by job uses the
 * heading of the first line, which assumes that all lines of the group belong to the same job.
 */
function getHeading(groupName: string, [firstLine]: readonly MaterialRow[]): string {
  if (!groupName) return 'Blank';
  if (materialsState.group === 'groupId') return 'Material'; // the materials aren't grouped
  return materialsState.group === 'jobSort' ? firstLine?.jobHeading || 'Job' : groupName;
}

/**
 * Only a sign is shown. A longer text would change the height of the heading, and the rows would move while the user
 * taps on them.
 */
const missingPrices = (lines: readonly MaterialRow[]) =>
  lines.some((line) => isInTotal(line, isAnyMaterialUsed.value) && !varcheck.isNum(line.rcprice))
    ? html` <span role="img" aria-label=${translate('Some prices are missing')}>+ ${PRICE_PENDING}</span>`
    : nothing;

/**
 * Lines without a numeric price are flagged beside the sum, and only if they count towards the
 * total.
 */
const total = (lines: readonly MaterialRow[]) =>
  html`<span>${translate('Total')} <b>${strings.num(groupTotal(lines, isAnyMaterialUsed.value))}</b>${missingPrices(lines)}</span>`;

/**
 * The captions use the same conditions, in the same order, as `actions`: quantities, rate, price.
 * Change both together, or the captions no longer stand above their numbers.
 */
export const header = (groupName: string, lines: readonly MaterialRow[]) => html`
  <div class="materialsGroup"><b>${translate(getHeading(groupName, lines))}</b>${isPriceVisible() ? total(lines) : nothing}</div>
  <div class="materialsCaptions captions">
    ${visibleQuantityColumns().map((column) => html`<span class="materialsCount">${translate(captions[column])}</span>`)}
    ${isClient() ? html`<span class="materialsPrice">${translate('Rate')}</span>` : nothing}
    ${isPriceVisible() ? html`<span class="materialsPrice">${translate('Price')}<br>${translate('(ex Tax)')}</span>` : nothing}
  </div>`;
