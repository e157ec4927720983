import { html, nothing } from 'lit';
import { toolbar } from '#core/view/controls/commands';
import { icon } from '#core/view/controls/icons';
import { accountForm } from '#forms/account/accountForm';
import { account, getIncTax, setCurrentInvoice } from '#forms/account/accountList';
import { type AccountRow, calcVal } from '#forms/account/accountRows';
import { PRICE_PENDING } from '#records/items/adding/itemFigures';
import { personName } from '#records/jobs/jobValues';
import { current } from '#session/current';
import { dates } from '#session/formats/dates';
import { strings } from '#session/formats/strings';
import { translate, translateOfficeText } from '#session/language/translation';
import { toTwoDecimals } from '#values/money';

const shown = (figure = ''): string => figure && strings.num(figure);

function description({ kind, desc }: AccountRow): string {
  if (kind === 'noCharges' && account.onlyDay)
    return `${translate('No Charges For Date')} ${dates.display(account.onlyDay)}`;
  return translateOfficeText(desc);
}

const waiting = ({ kind }: AccountRow) =>
  html`<span class="state">${icon('time')}${translate(kind === 'line' ? 'No price yet' : 'Some prices are missing')}</span>`;

export function row(line: AccountRow) {
  const value = calcVal(line, getIncTax());
  const tax = line.tax === undefined || value === PRICE_PENDING ? '' : toTwoDecimals(line.tax);
  return html`
    <div class="accountCells">
      <div class="accountDesc"><b>${description(line)}</b>${line.isPending ? waiting(line) : nothing}</div>
      <div class="accountDetails">
        ${accountForm.hasDateColumn() ? html`<span class="accountDate">${dates.display(line.dateiso)}</span>` : nothing}
        <span class="accountQty">${shown(line.qty)}</span>
        <span class="accountRate">${shown(calcVal(line, getIncTax(), 'Rate'))}</span>
      </div>
      <span class="accountValue">${shown(value)}</span>
      <span class="accountTax">${shown(tax)}</span>
    </div>`;
}

export const rowClass = ({ kind, isPending }: AccountRow): string =>
  `account-${kind} ${isPending && kind === 'line' ? 'accountPending' : ''}`;

export function expansion(line: AccountRow) {
  const commands = accountForm.rowCommands(line);
  return commands.length ? toolbar(commands) : nothing;
}

/** A tap on it makes its group the one that new lines go to. */
function caption(group: string, name: string) {
  const isCurrent = account.currentGroup === group;
  const title = account.isClient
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

export function header(_place: string, [first]: readonly AccountRow[]) {
  const { isCosting, options, invoices } = account;
  if (isCosting) {
    const option = options.find(({ chid }) => chid === first?.group);
    return option ? caption(option.chid, `${translate('Option')} ${option.choption}: ${option.chdesc}`) : '';
  }
  const invoice = invoices.find(({ ciinv }) => ciinv === first?.group);
  return caption(first?.group ?? '', personName(current.removal, invoice?.cihname) || translate('Invoice'));
}
