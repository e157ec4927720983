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

const captions = { rcest: 'Est', rcextra: 'Extra', rcout: 'Out', rcact: 'Used', rcunits: 'Return' };

/** A material, with its job, day and diary entry as far as the list isn't grouped by these. */
export function row({ rcdesc, rpidnumber, rcdate, rcdateiso, diary }: MaterialRow) {
  const { group, job } = materialsState;
  const details = [
    !job && group !== 'jobSort' && rpidnumber,
    ...(group === 'rcdateiso' ? [] : [dates.display(rcdateiso) || rcdate, diary && translate(diary.dddesc)]),
  ].filter(Boolean);
  return html`
    <div>
      ${group === 'rcdesc' ? nothing : html`<b>${translate(rcdesc)}</b>`}
      ${details.length ? html`<span class="sub">${details.join(' · ')}</span>` : nothing}
    </div>`;
}

/** A quantity of a material. If the user can change it here, it is a button that adds one. */
function quantity(line: MaterialRow, column: QuantityColumn, text: string) {
  const isFromInventory = line.rcautocreate === 'Y';
  if (!canIncrementQuantity(column, isFromInventory)) return html`<span class="materialsCount">${text}</span>`;
  return html`
    <button type="button" class="quiet materialsCount" data-repeats aria-label="${translate(captions[column])} ${text} +"
      @click=${() => attempt('quantity', () => editValues(line, column))}>${text}${icon('plus')}</button>`;
}

const price = (text: string) =>
  text === PRICE_PENDING
    ? html`<span class="materialsPrice materialsPending" role="img" aria-label=${translate('No price yet')}>${text}</span>`
    : html`<span class="materialsPrice">${strings.num(text)}</span>`;

/** The quantities and prices at the end of a row. The customer also sees the rate for one piece. */
export function actions(line: MaterialRow) {
  const texts = formatQuantities(displayedQuantitiesOf(line));
  return html`
    ${visibleQuantityColumns().map((column) => quantity(line, column, strings.num(texts[column])))}
    ${isClient() ? price(varcheck.isNum(line.rcactrate) ? toTwoDecimals(line.rcactrate) : PRICE_PENDING) : nothing}
    ${isPriceVisible() ? price(priceText(line, isAnyMaterialUsed.value)) : nothing}`;
}

/** Returns the heading of a group. For a job, it is the number and the name of the customer. */
function getHeading(value: string, [firstLine]: readonly MaterialRow[]): string {
  if (!value) return 'Blank';
  if (materialsState.group === 'groupId') return 'Material';
  return materialsState.group === 'jobSort' ? firstLine?.jobHeading || 'Job' : value;
}

/**
 * The sign "+ ---" after a total that lacks some prices. It is so short that the heading keeps its height, and the rows
 * don't move while the user taps on them.
 */
const missingPrices = (lines: readonly MaterialRow[]) =>
  lines.some((line) => isInTotal(line, isAnyMaterialUsed.value) && !varcheck.isNum(line.rcprice))
    ? html` <span role="img" aria-label=${translate('Some prices are missing')}>+ ${PRICE_PENDING}</span>`
    : nothing;

const total = (lines: readonly MaterialRow[]) =>
  html`<span>${translate('Total')} <b>${strings.num(groupTotal(lines, isAnyMaterialUsed.value))}</b>${missingPrices(lines)}</span>`;

/** The header of a group: its heading, its total, and the captions above the quantities. */
export const header = (value: string, lines: readonly MaterialRow[]) => html`
  <div class="materialsGroup"><b>${translate(getHeading(value, lines))}</b>${isPriceVisible() ? total(lines) : nothing}</div>
  <div class="materialsCaptions captions">
    ${visibleQuantityColumns().map((column) => html`<span class="materialsCount">${translate(captions[column])}</span>`)}
    ${isClient() ? html`<span class="materialsPrice">${translate('Rate')}</span>` : nothing}
    ${isPriceVisible() ? html`<span class="materialsPrice">${translate('Price')}<br>${translate('(ex Tax)')}</span>` : nothing}
  </div>`;
