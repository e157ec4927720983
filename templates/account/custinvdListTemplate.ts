import { personName } from '#core/summary/jobValues';
import { account } from '#forms/account/accountList';
import type { AccountRow } from '#forms/account/accountRows';
import { current } from '#session/current';
import { translate } from '#session/language/translation';
import { caption } from './accountCells';

export { expansion, look, row } from './accountCells';

export function header(_place: string, [first]: readonly AccountRow[]) {
  const invoice = account.invoices.find(({ ciinv }) => ciinv === first?.group);
  return caption(first?.group ?? '', personName(current.removal, invoice?.cihname) || translate('Invoice'));
}
