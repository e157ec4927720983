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

const formatNumber = (number = ''): string => number && strings.num(number);

function description({ kind, desc }: AccountRow): string {
  if (kind === 'noCharges' && accountState.onlyDay)
    return `${translate('No Charges For Date')} ${dates.display(accountState.onlyDay)}`;
  return translateOfficeText(desc);
}

/** A note below a charge whose price the office has not sent yet, or below a total that lacks such prices. */
const missingPriceNote = ({ kind }: AccountRow) =>
  html`<span class="state">${icon('time')}${translate(kind === 'line' ? 'No price yet' : 'Some prices are missing')}</span>`;

/** A charge or a total on the account page, with its quantity, rate, value and tax in columns. */
export function row(line: AccountRow) {
  const value = calcVal(line, getIncTax());
  const tax = line.tax === undefined || value === PRICE_PENDING ? '' : toTwoDecimals(line.tax);
  return html`
    <div class="accountCells">
      <div class="accountDesc"><b>${description(line)}</b>${line.isPending ? missingPriceNote(line) : nothing}</div>
      <div class="accountDetails">
        ${accountForm.hasDateColumn() ? html`<span class="accountDate">${dates.display(line.dateiso)}</span>` : nothing}
        <span class="accountQty">${formatNumber(line.qty)}</span>
        <span class="accountRate">${formatNumber(calcVal(line, getIncTax(), 'Rate'))}</span>
      </div>
      <span class="accountValue">${formatNumber(value)}</span>
      <span class="accountTax">${formatNumber(tax)}</span>
    </div>`;
}

export const rowClass = ({ kind, isPending }: AccountRow): string =>
  `account-${kind} ${isPending && kind === 'line' ? 'accountPending' : ''}`;

/** The buttons below the selected row. */
export function expansion(line: AccountRow) {
  const commands = accountForm.rowCommands(line);
  return commands.length ? toolbar(commands) : nothing;
}

/**
 * The header of an invoice or cost option: its name and the captions of the columns. A tap on the name selects the
 * invoice, so that new lines are added there. Customers only see the name.
 */
function groupHeader(group: string, name: string) {
  const isCurrent = accountState.currentGroup === group;
  const title = accountState.isClient
    ? html`<h2 class="accountName">${name}</h2>`
    : html`<button type="button" class="accountName" aria-pressed=${isCurrent} @click=${() => setCurrentInvoice(group)}>
        ${icon(isCurrent ? 'finished' : 'open')}${name}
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

/**
 * Returns the header above the rows of an invoice or cost option. The first argument is only its position in the list.
 */
export function header(_position: string, [firstRow]: readonly AccountRow[]) {
  const { isCosting, options, invoices } = accountState;
  if (isCosting) {
    const option = options.find(({ chid }) => chid === firstRow?.group);
    return option ? groupHeader(option.chid, `${translate('Option')} ${option.choption}: ${option.chdesc}`) : '';
  }
  const invoice = invoices.find(({ ciinv }) => ciinv === firstRow?.group);
  return groupHeader(firstRow?.group ?? '', personName(current.removal, invoice?.cihname) || translate('Invoice'));
}
