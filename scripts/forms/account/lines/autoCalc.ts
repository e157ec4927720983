import { choose } from '#core/view/dialogs/actionSheet';
import { message } from '#core/view/dialogs/message';
import { currentVisit } from '#core/view/pages/visit';
import type { Rating } from '#database/rows';
import { custinvd } from '#records/account/custinvd';
import { code } from '#records/codes/code';
import { diary } from '#records/diary/diary';
import { rating } from '#records/reviews/rating';
import { getSetting } from '#session/codes';
import { dates } from '#session/formats/dates';
import { translate } from '#session/language/translation';
import { groupBy } from '#values/lists';
import { joinWithDashes } from '#values/text/strings';
import { account, loadAccount } from '../accountList';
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

/** The answers to this question that differ: each visit may have one of its own. */
async function answersTo(question: string): Promise<Rating[]> {
  const rows = await rating.get([
    { name: 'rpidnumber', op: 'key', val: account.job },
    { name: 'racode', op: 'eq', val: question },
  ]);
  return [...groupBy(rows, ({ raanswer }) => raanswer)].flatMap(([given, [first]]) => (given && first) || []);
}

/** Only the user can say which of them is to be charged. Answers nothing for a cancel. */
async function choiceOf(answers: readonly Rating[]): Promise<Rating | undefined> {
  const visits = await diary.getByRp(account.job);
  const choices = answers.map((answer) => {
    const visit = visits.find(({ ddid }) => ddid && ddid === answer.ddid);
    const day = visit && dates.toShort(visit.dddateiso);
    return { answer, text: joinWithDashes(answer.raanswer, translate(visit?.dddesc ?? ''), day) };
  });
  return (await choose(choices, answers[0]?.radesc))?.answer;
}

async function chargeFor(productCode: string, question: string): Promise<void> {
  const [answers, [product]] = await Promise.all([answersTo(question), code.getByCode('Remprod', productCode)]);
  if (!product) return;
  const answer = answers.length > 1 ? await choiceOf(answers) : answers[0];
  if (!answer) return;
  const ciinv = account.currentGroup || account.invoices[0]?.ciinv || '';
  const [existing] = ciinv ? await custinvd.get({ ciinv, rpdid: product.ccode }) : [];
  account.currentGroup = ciinv;
  const way = existing ? await askAboutExisting() : ADD_NEW;
  if (way !== OVERWRITE && way !== ADD_NEW) return;
  const price = rating.parseAnswer(answer).trim();
  if (!price) {
    await message.alert('A manual calculation is required. Rate is set to Zero for the user to complete.', {
      title: 'Manual Calculation Required',
    });
  }
  const charge = { ...product, forceRate: price, forceValue: price };
  if (!existing || way === ADD_NEW) return addCharge([charge]);
  await custinvd.save({ tableID: existing.tableID, ...custinvd.priceColumnsOf(charge), cidqty: '1' });
  await loadAccount();
}

/** Turns the job's answers into charges; one after the other, or two would take the same number. */
export async function addChargesFromAnswers(): Promise<void> {
  const visit = currentVisit();
  for (const pair of pairsOf(getSetting('ChargeCalc').value)) await visit.throwIfEnded(chargeFor(...pair));
}
