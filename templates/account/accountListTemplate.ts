import { html, nothing } from 'lit';
import { toolbar } from '#core/view/controls/commands';
import { icon } from '#core/view/controls/icons';
import { accountForm } from '#forms/account/accountForm';
import { accountState, getIncTax, setCurrentInvoice } from '#forms/account/accountList';
import { type AccountRow, calcVal } from '#forms/account/accountRows';
import { PRICE_PENDING } from '#records/items/adding/itemValues';
import { personName } from '#records/jobs/jobValues';
import { current } from '#session/current';
import { dates } from '#session/formats/dates';
import { strings } from '#session/formats/strings';
import { translate, translateOfficeText } from '#session/language/translation';
import { toTwoDecimals } from '#values/money';

// `row`, `rowClass`, `expansion` and `header` are the `RowTemplate` of the list in `views/account`.

const formatNumber = (number = ''): string => number && strings.num(number);

function description({ kind, desc }: AccountRow): string {
  if (kind === 'noCharges' && accountState.onlyDay)
    return `${translate('No Charges For Date')} ${dates.display(accountState.onlyDay)}`;
  return translateOfficeText(desc);
}

const missingPriceNote = ({ kind }: AccountRow) =>
  html`<span class="state">${icon('time')}${translate(kind === 'line' ? 'No price yet' : 'Some prices are missing')}</span>`;

export function row(charge: AccountRow) {
  const { dateiso: date, qty: quantity, tax: taxAmount, isPending } = charge;
  const includesTax = getIncTax();
  const rate = calcVal(charge, includesTax, 'Rate');
  const value = calcVal(charge, includesTax);
  const tax = taxAmount === undefined || value === PRICE_PENDING ? '' : toTwoDecimals(taxAmount);
  return html`
    <div class="accountCells">
      <div class="accountDesc"><b>${description(charge)}</b>${isPending ? missingPriceNote(charge) : nothing}</div>
      <div class="accountDetails">
        ${accountForm.hasDateColumn() ? html`<span class="accountDate">${dates.display(date)}</span>` : nothing}
        <span class="accountQty">${formatNumber(quantity)}</span>
        <span class="accountRate">${formatNumber(rate)}</span>
      </div>
      <span class="accountValue">${formatNumber(value)}</span>
      <span class="accountTax">${formatNumber(tax)}</span>
    </div>`;
}

export const rowClass = ({ kind, isPending }: AccountRow): string =>
  `account-${kind} ${isPending && kind === 'line' ? 'accountPending' : ''}`;

export function expansion(charge: AccountRow) {
  const commands = accountForm.rowCommands(charge);
  return commands.length ? toolbar(commands) : nothing;
}

function groupHeader(groupKey: string, name: string) {
  const isSelected = accountState.currentGroup === groupKey;
  const title = accountState.isClient
    ? html`<h2 class="accountName">${name}</h2>`
    : html`<button type="button" class="accountName" aria-pressed=${isSelected} @click=${() => setCurrentInvoice(groupKey)}>
        ${icon(isSelected ? 'finished' : 'open')}${name}
      </button>`;
  return html`
    ${title}
    <div class="accountCells captions">
      <div class="accountDesc">${translate('Charges')}</div>
      <div class="accountDetails">
        ${accountForm.hasDateColumn() ? html`<span class="accountDate">${translate('Date')}</span>` : nothing}
        <span class="accountQty">${translate('Qty')}</span>
        <span class="accountRate">${translate('Rate')}</span>
      </div>
      <span class="accountValue">${translate('Value')} <small>${translate(getIncTax() ? 'Inc Tax' : 'Ex Tax')}</small></span>
      <span class="accountTax">${translate('Tax')}</span>
    </div>`;
}

export function header(_position: string, [firstCharge]: readonly AccountRow[]) {
  const { isCosting: showsCostOptions, options, invoices } = accountState;
  const groupKey = firstCharge?.group;
  if (showsCostOptions) {
    const costOption = options.find(({ chid: optionKey }) => optionKey === groupKey);
    if (!costOption) return '';
    const { chid: optionKey, choption: optionNumber, chdesc: optionName } = costOption;
    return groupHeader(optionKey, `${translate('Option')} ${optionNumber}: ${optionName}`);
  }
  const invoice = invoices.find(({ ciinv: invoiceKey }) => invoiceKey === groupKey);
  const recipient = personName(current.removal, invoice?.cihname);
  return groupHeader(groupKey ?? '', recipient || translate('Invoice'));
}
