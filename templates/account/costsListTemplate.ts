import { account } from '#forms/account/accountList';
import type { AccountRow } from '#forms/account/accountRows';
import { translate } from '#session/language/translation';
import { caption } from './accountCells';

export { expansion, look, row } from './accountCells';

export function header(_place: string, [first]: readonly AccountRow[]) {
  const option = account.options.find(({ chid }) => chid === first?.group);
  return option ? caption(option.chid, `${translate('Option')} ${option.choption}: ${option.chdesc}`) : '';
}
