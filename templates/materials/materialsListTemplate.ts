import { html, nothing } from 'lit';
import { icon } from '#core/view/controls/icons';
import { attempt } from '#core/view/dialogs/attempt';
import { groupTotal, isInTotal, type MaterialRow, priceText } from '#forms/materials/materialRows';
import { editValues, isAnythingUsed, materials } from '#forms/materials/materialsList';
import { canIncrementQuantity, isClient, isPriceVisible, visibleQuantities } from '#forms/materials/materialViews';
import { PRICE_PENDING } from '#records/items/adding/itemFigures';
import { formatQuantities, type QuantityColumn, quantitiesOf } from '#records/items/materials/quantities';
import { dates } from '#session/formats/dates';
import { strings } from '#session/formats/strings';
import { translate } from '#session/language/translation';
import { toTwoDecimals } from '#values/money';
import { varcheck } from '#values/varcheck';

const captions = { rcest: 'Est', rcextra: 'Extra', rcout: 'Out', rcact: 'Used', rcunits: 'Return' };

export function row({ rcdesc, rpidnumber, rcdate, rcdateiso, diary }: MaterialRow) {
  const { group, job } = materials;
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

function quantity(line: MaterialRow, column: QuantityColumn, text: string) {
  if (!canIncrementQuantity(column, line.rcautocreate === 'Y'))
    return html`<span class="materialsCount">${text}</span>`;
  return html`
    <button type="button" class="quiet materialsCount" data-repeats aria-label="${translate(captions[column])} ${text} +"
      @click=${() => attempt('quantity', () => editValues(line, column))}>${text}${icon('plus')}</button>`;
}

const price = (figure: string) =>
  figure === PRICE_PENDING
    ? html`<span class="materialsPrice materialsPending" role="img" aria-label=${translate('No price yet')}>${figure}</span>`
    : html`<span class="materialsPrice">${strings.num(figure)}</span>`;

export function actions(line: MaterialRow) {
  const texts = formatQuantities(quantitiesOf(line));
  return html`
    ${visibleQuantities().map((column) => quantity(line, column, strings.num(texts[column])))}
    ${isClient() ? price(varcheck.isNum(line.rcactrate) ? toTwoDecimals(line.rcactrate) : PRICE_PENDING) : nothing}
    ${isPriceVisible() ? price(priceText(line, isAnythingUsed.value)) : nothing}`;
}

function heading(value: string, [first]: readonly MaterialRow[]): string {
  if (!value) return 'Blank';
  if (materials.group === 'groupId') return 'Material';
  return materials.group === 'jobSort' ? first?.removal || 'Job' : value;
}

/** Short enough for the total's own line: a heading that grew would move the rows away under a tapping finger. */
const missing = (lines: readonly MaterialRow[]) =>
  lines.some((line) => isInTotal(line, isAnythingUsed.value) && !varcheck.isNum(line.rcprice))
    ? html` <span role="img" aria-label=${translate('Some prices are missing')}>+ ${PRICE_PENDING}</span>`
    : nothing;

const total = (lines: readonly MaterialRow[]) =>
  html`<span>${translate('Total')} <b>${strings.num(groupTotal(lines, isAnythingUsed.value))}</b>${missing(lines)}</span>`;

export const header = (value: string, lines: readonly MaterialRow[]) => html`
  <div class="materialsGroup"><b>${translate(heading(value, lines))}</b>${isPriceVisible() ? total(lines) : nothing}</div>
  <div class="materialsCaptions captions">
    ${visibleQuantities().map((column) => html`<span class="materialsCount">${translate(captions[column])}</span>`)}
    ${isClient() ? html`<span class="materialsPrice">${translate('Rate')}</span>` : nothing}
    ${isPriceVisible() ? html`<span class="materialsPrice">${translate('Price')}<br>${translate('(ex Tax)')}</span>` : nothing}
  </div>`;
