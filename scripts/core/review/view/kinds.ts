import { html } from 'lit';
import { calc } from '#core/toolkit/keypad/calc';
import { button } from '#core/view/controls/commands';
import { switchInput } from '#core/view/controls/inputs';
import { showActionSheet } from '#core/view/dialogs/actionSheet';
import { attempt } from '#core/view/dialogs/attempt';
import { getBuffer } from '#session/codes';
import { dates } from '#session/formats/dates';
import { measures } from '#session/formats/measures';
import { strings } from '#session/formats/strings';
import { translate, translateOfficeText } from '#session/language/translation';
import { comboOptions, radioOptions, valuationOptions } from '../answerKinds';
import { chooseFromLookup } from '../lookup';
import type { Question } from '../question';
import { buttonSelect, submitAnswer } from './answering';
import {
  choiceButtons,
  lineInput,
  longTextField,
  pickerField,
  shortTextField,
  signatureField,
  timeField,
} from './controls';
import type { DisplayedQuestion } from './host';
import { displayedAnswer } from './wording';

export interface AnswerKind {
  control?(question: DisplayedQuestion): unknown;
  /** By default, the answer shows as text. */
  readOnlyView?(question: DisplayedQuestion): unknown;
  /** Returns the answer as the user reads it. By default, this is what is stored. */
  text?(question: Question): string;
}

/** With the method "fill", a question shows a text of the office, whatever is stored. */
export const unformattedAnswer = (question: Question): string =>
  question.code.cmethod === 'fill' ? displayedAnswer(question) : question.row.value.raanswer;

/** A stored answer looks like "2027-04-03" or "2027-04-03T14:30". */
function formatDateAnswer(question: Question): string {
  const value = unformattedAnswer(question);
  const isDate = /^\d{4}-\d\d-\d\d/.test(value);
  if (!isDate) return value;
  const time = dates.isTwentyFourHourTime() ? 'HH:mm' : 'hh:mm a';
  const hasTime = value.includes('T');
  return dates.format(value, hasTime ? `${dates.displayFormat()} ${time}` : dates.displayFormat()) || value;
}

/** Returns "Hallbrook" for the branch "HAL". */
function nameOfCode({ cprogram: listName, cprogramtype: storedColumn }: Question['code'], value: string): string {
  const isCode = !storedColumn || storedColumn === 'ccode';
  return (isCode && value && translateOfficeText(getBuffer(listName, value).record.cdesc)) || value;
}

const translatedAnswer = (question: Question): string => translate(unformattedAnswer(question));

const number: AnswerKind = {
  control: (question) =>
    pickerField(question, {
      ask: () => calc.openCalc({ init: displayedAnswer(question), title: question.row.peek().radesc }),
      formatValue: (value) => strings.num(value),
    }),
  text: (question) => unformattedAnswer(question) && strings.num(unformattedAnswer(question)),
};

const cardField = (placeholder: string, keyboard = 'numeric'): AnswerKind => ({
  control: (question) => lineInput(question, 'text', placeholder, keyboard),
});

const note = ({ row }: DisplayedQuestion) => html`<p class="questionText">${translate(row.value.racomments)}</p>`;
const dividingLine = () => html`<hr>`;

/**
 * The keys are the names that `getType` returns. A question of another kind only shows its text. `answerMeaningOf` says
 * which kinds need an answer.
 */
const answerKinds: Record<string, AnswerKind> = {
  combo: {
    control: (question) =>
      pickerField(question, {
        ask: () => showActionSheet(comboOptions(question.code.cprogram), question.row.peek().radesc),
        formatValue: (value) => translate(value),
        goNext: true,
      }),
    text: translatedAnswer,
  },
  radio: {
    control: (question) => choiceButtons(question, radioOptions(question.code.cprogram)),
    text: translatedAnswer,
  },
  valuation: {
    control: (question) => choiceButtons(question, valuationOptions(question.code.ccomments)),
    text: translatedAnswer,
  },
  toggle: {
    control: (question) =>
      switchInput({
        label: displayedAnswer(question) || 'No Answer',
        value: displayedAnswer(question) === 'Yes',
        onChange: (isOn) => attempt('answer', () => submitAnswer(question, { raanswer: isOn ? 'Yes' : 'No' })),
      }),
    text: translatedAnswer,
  },
  textbox: { control: shortTextField },
  editor: { control: longTextField, text: (question) => question.row.value.racomments || unformattedAnswer(question) },
  numeric: number,
  number,
  date: { control: (question) => lineInput(question, 'date'), text: formatDateAnswer },
  'date & time': { control: (question) => lineInput(question, 'datetime-local'), text: formatDateAnswer },
  time: { control: timeField, text: (question) => measures.displayTime(unformattedAnswer(question)) },
  lookup: {
    control: (question) =>
      pickerField(question, {
        ask: () => chooseFromLookup(question.code),
        formatValue: (value) => nameOfCode(question.code, value),
      }),
    text: (question) => nameOfCode(question.code, unformattedAnswer(question)),
  },
  'credit card no': cardField('XXXX-XXXX-XXXX-XXXX'),
  'credit card exp': cardField('MM/YY', 'text'),
  'credit card csc': cardField('XXXX'),
  signature: {
    control: (question) => signatureField(question, false),
    readOnlyView: (question) => signatureField(question, true),
  },
  button: {
    control(question) {
      const { raanswer } = question.row.value;
      const text = raanswer || question.code.cprogram;
      return button({ text, primary: true, enabled: !raanswer, run: () => buttonSelect(question) }, 'wide');
    },
  },
  comments: { control: note, readOnlyView: note, text: ({ row }) => translate(row.value.racomments) },
  total: { control: dividingLine, readOnlyView: dividingLine },
  // There is no diagram in the app yet, only an empty box.
  'diagram truck': { control: () => html`<div class="questionDiagram"></div>` },
};

export const answerKindOf = ({ kind }: Question): AnswerKind =>
  (Object.hasOwn(answerKinds, kind) && answerKinds[kind]) || {};

export const answerText = (question: Question): string => (answerKindOf(question).text ?? unformattedAnswer)(question);
