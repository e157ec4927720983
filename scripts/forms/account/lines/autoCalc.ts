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
import { accountState, loadAccount } from '../accountList';
import { addCharge } from './addLines';

/**
 * Reads the setting for calculated charges. For example, "PIANO;Q12;STAIRS;Q7" means that the answer to question Q12 is
 * the price of the product PIANO, and the answer to Q7 the price of STAIRS.
 */
function parseSetting(setting: string): [product: string, question: string][] {
  const parts = setting.split(';');
  return parts.flatMap((product, index) => {
    const question = parts[index + 1];
    return index % 2 === 0 && product && question ? [[product, question] as [string, string]] : [];
  });
}

/** The numbers of the buttons in the question about an existing charge. */
const OVERWRITE = 1;
const ADD_NEW = 2;

const askAboutExistingCharge = (): Promise<number> =>
  message.confirm('A charge for this item is already present. Do you wish to:', {
    title: 'Existing Charge',
    buttons: ['Overwrite', 'Add New Charge', 'Cancel'],
  });

/**
 * Reads the answers to a question, without empty ones and repetitions. There may be one for each diary entry of the
 * job.
 */
async function readDifferentAnswers(question: string): Promise<Rating[]> {
  const answers = await rating.get([
    { name: 'rpidnumber', op: 'key', val: accountState.job },
    { name: 'racode', op: 'eq', val: question },
  ]);
  const answersByText = groupBy(answers, ({ raanswer }) => raanswer);
  return [...answersByText].flatMap(([text, [firstAnswer]]) => (text && firstAnswer) || []);
}

/**
 * Asks which of several answers should be charged. Each is shown with its diary entry. Returns undefined if the user
 * cancels.
 */
async function chooseAnswer(answers: readonly Rating[]): Promise<Rating | undefined> {
  const entries = await diary.getByRp(accountState.job);
  const choices = answers.map((answer) => {
    const entry = entries.find(({ ddid }) => ddid && ddid === answer.ddid);
    const day = entry && dates.toShort(entry.dddateiso);
    return { answer, text: joinWithDashes(answer.raanswer, translate(entry?.dddesc ?? ''), day) };
  });
  return (await choose(choices, answers[0]?.radesc))?.answer;
}

/**
 * Adds a charge for a product, with the answer to a question as its price. If the invoice has a charge for this product
 * already, the user decides whether to overwrite it.
 */
async function chargeProduct(productCode: string, question: string): Promise<void> {
  const [answers, [product]] = await Promise.all([
    readDifferentAnswers(question),
    code.getByCode('Remprod', productCode),
  ]);
  if (!product) return;
  const answer = answers.length > 1 ? await chooseAnswer(answers) : answers[0];
  if (!answer) return;
  const ciinv = accountState.currentGroup || accountState.invoices[0]?.ciinv || '';
  const [existingCharge] = ciinv ? await custinvd.get({ ciinv, rpdid: product.ccode }) : [];
  accountState.currentGroup = ciinv;
  const decision = existingCharge ? await askAboutExistingCharge() : ADD_NEW;
  if (decision !== OVERWRITE && decision !== ADD_NEW) return;
  const price = rating.parseAnswer(answer).trim();
  if (!price) {
    await message.alert('A manual calculation is required. Rate is set to Zero for the user to complete.', {
      title: 'Manual Calculation Required',
    });
  }
  const charge = { ...product, forceRate: price, forceValue: price };
  if (!existingCharge || decision === ADD_NEW) return addCharge([charge]);
  await custinvd.save({ tableID: existingCharge.tableID, ...custinvd.priceColumnsOf(charge), cidqty: '1' });
  await loadAccount();
}

/**
 * Adds the charges that follow from the answers in the reviews of the job, such as the price for a piano. They are
 * added one after the other, because two charges at the same time would get the same line number.
 */
export async function addChargesFromAnswers(): Promise<void> {
  const visit = currentVisit();
  for (const [product, question] of parseSetting(getSetting('ChargeCalc').value))
    await visit.throwIfEnded(chargeProduct(product, question));
}
