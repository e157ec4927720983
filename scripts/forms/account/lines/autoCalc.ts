import { message } from '#core/view/layers/message';
import { currentVisit } from '#core/view/pages/visit';
import { custinvd } from '#records/account/custinvd';
import { code } from '#records/codes/code';
import { rating } from '#records/reviews/rating';
import { getSetting } from '#session/codes';
import { translate } from '#session/language/translation';
import { account, load } from '../accountList';
import { addCharge } from './addLines';

/** "PIANO;Q12;STAIRS;Q7" names two products, each with the question whose answer is its price. */
function pairsOf(setting: string): [product: string, question: string][] {
  const parts = setting.split(';');
  return parts.flatMap((product, place) => {
    const question = parts[place + 1];
    return place % 2 === 0 && product && question ? [[product, question] as [string, string]] : [];
  });
}

const [OVERWRITE, ADD_NEW] = [1, 2];

const askAboutExisting = (): Promise<number> =>
  message.confirm('A charge for this item is already present. Do you wish to:', {
    title: 'Existing Charge',
    buttons: ['Overwrite', 'Add New Charge', 'Cancel'],
  });

async function chargeFor(productCode: string, question: string): Promise<void> {
  const [[answer], [product]] = await Promise.all([
    rating.get({ rpidnumber: account.job, code: question }),
    code.getByCode('Remprod', productCode),
  ]);
  if (!product) return;
  const ciinv = account.currentGroup || account.invoices[0]?.ciinv || '';
  const [existing] = ciinv ? await custinvd.get({ ciinv, rpdid: product.ccode }) : [];
  if (!answer?.raanswer) {
    // It may have been agreed without any question: the user decides about it.
    if (existing)
      message.popup(translate('No answer in the reviews goes with this charge. It stays: %1', product.cdesc), 'long');
    return;
  }
  account.currentGroup = ciinv;
  const way = existing ? await askAboutExisting() : ADD_NEW;
  if (way !== OVERWRITE && way !== ADD_NEW) return;
  const price = rating.parseAnswer(answer).trim();
  if (!price) {
    await message.alert('A manual calculation is required. Rate is set to Zero for the user to complete.', {
      title: 'Manual Calculation Required',
    });
  }
  if (!existing || way === ADD_NEW) return addCharge([{ ...product, forceRate: price, forceValue: price }]);
  const { tableID } = existing;
  // The answer is the whole price: with a tax rate beside it, the next change of the line would add tax to it.
  const noTax = { cidratetax: '', cidtax: '', cidtaxrate: '' };
  await custinvd.save({ tableID, cidrate: price, cidvalue: price, ...noTax, cidqty: '1' });
  await load();
}

/** Turns the job's answers into charges; one after the other, or two would take the same number. */
export async function autoCalc(): Promise<void> {
  const visit = currentVisit();
  for (const pair of pairsOf(getSetting('ChargeCalc').value)) await visit.keep(chargeFor(...pair));
}
