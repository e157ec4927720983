import { strings } from '#session/formats/strings';
import { translate } from '#session/language/translation';

const label =
  /^(Crew Member|Received From|Payment Type|Amount|Credit Card No|Credit Card Name|Credit Card Exp|Other Comments):/;

/** What was left blank, and the code of a card. */
const needless =
  /^\s*(Credit Card CCV:.*|(Crew Member|Received From|Payment Type|Amount|Credit Card (No|Name|Exp)):[ /]*)$/;

/** A payment's debrief for the customer's eyes. Old ones may hold a whole card number, and its security code. */
export const printedDebrief = (debrief: string): string =>
  debrief
    .replace(/Other Comments:\s*$/, '')
    .split(/\r\n?|\n/)
    .filter((line) => !needless.test(line))
    .filter((line) => !(/^Amount: -/m.test(debrief) && line.startsWith('Received From:')))
    .map((line) => (/^\s*Credit Card No:/.test(line) ? line.replace(/\d(?=(\D*\d){4})/g, '*') : line))
    .map((line) => line.replace(/(?<=^Amount: )-?\d+\.\d\d$/, (amount) => strings.num(amount)))
    .map((line) => line.replace(/(?<=^Payment Type: ).+$/, (type) => translate(type)))
    .map((line) => line.replace(label, (words) => translate(words)))
    .join('\n')
    .trim();
