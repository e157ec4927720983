import { html } from 'lit';
import { calc } from '#core/toolkit/keypad/calc';
import { button } from '#core/view/controls/commands';
import { switchInput } from '#core/view/controls/inputs';
import { choose } from '#core/view/dialogs/actionSheet';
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
import { choices, editor, lineInput, picker, signatureField, textBox, timeField } from './controls';
import type { DisplayedQuestion } from './host';
import { controlValue } from './wording';

export interface AnswerKind {
  /** How it is answered. */
  control?(asked: DisplayedQuestion): unknown;
  /** How it is read, where that is more than the answer as text. */
  readOnlyView?(asked: DisplayedQuestion): unknown;
  /** The answer in words, where they differ from what is stored. */
  text?(question: Question): string;
}

export const storedAnswer = (question: Question): string =>
  question.code.cmethod === 'fill' ? controlValue(question) : question.row.value.raanswer;

/** As the browser's own fields store it, in the user's notation. What is no such date is shown as it is. */
function day(question: Question): string {
  const value = storedAnswer(question);
  if (!/^\d{4}-\d\d-\d\d/.test(value)) return value;
  const time = dates.isTwentyFourHourTime() ? 'HH:mm' : 'hh:mm a';
  return dates.format(value, value.includes('T') ? `${dates.displayFormat()} ${time}` : dates.displayFormat()) || value;
}

/** A code is stored, and read by its name. */
function named({ cprogram, cprogramtype }: Question['code'], value: string): string {
  const isCode = !cprogramtype || cprogramtype === 'ccode';
  return (isCode && value && translateOfficeText(getBuffer(cprogram, value).record.cdesc)) || value;
}

const chosen = (question: Question): string => translate(storedAnswer(question));

const number: AnswerKind = {
  control: (asked) =>
    picker(asked, {
      ask: () => calc.openCalc({ init: controlValue(asked), title: asked.row.peek().radesc }),
      formatValue: (value) => strings.num(value),
    }),
  text: (question) => storedAnswer(question) && strings.num(storedAnswer(question)),
};

const card = (placeholder: string, keyboard = 'numeric'): AnswerKind => ({
  control: (asked) => lineInput(asked, 'text', placeholder, keyboard),
});

const note = ({ row }: DisplayedQuestion) => html`<p class="questionText">${translate(row.value.racomments)}</p>`;
const rule = () => html`<hr>`;

/** Every kind of answer. A kind that is not here shows its question and takes no answer. */
const kinds: Record<string, AnswerKind> = {
  combo: {
    control: (asked) =>
      picker(asked, {
        ask: () => choose(comboOptions(asked.code.cprogram), asked.row.peek().radesc),
        formatValue: (value) => translate(value),
        goNext: true,
      }),
    text: chosen,
  },
  radio: { control: (asked) => choices(asked, radioOptions(asked.code.cprogram)), text: chosen },
  valuation: { control: (asked) => choices(asked, valuationOptions(asked.code.ccomments)), text: chosen },
  toggle: {
    control: (asked) =>
      switchInput({
        label: controlValue(asked) || 'No Answer',
        value: controlValue(asked) === 'Yes',
        onChange: (isOn) => attempt('answer', () => submitAnswer(asked, { raanswer: isOn ? 'Yes' : 'No' })),
      }),
    text: chosen,
  },
  textbox: { control: textBox },
  editor: { control: editor, text: (question) => question.row.value.racomments || storedAnswer(question) },
  numeric: number,
  number,
  date: { control: (asked) => lineInput(asked, 'date'), text: day },
  'date & time': { control: (asked) => lineInput(asked, 'datetime-local'), text: day },
  time: { control: timeField, text: (question) => measures.displayTime(storedAnswer(question)) },
  lookup: {
    control: (asked) =>
      picker(asked, { ask: () => chooseFromLookup(asked.code), formatValue: (value) => named(asked.code, value) }),
    text: (question) => named(question.code, storedAnswer(question)),
  },
  'credit card no': card('XXXX-XXXX-XXXX-XXXX'),
  'credit card exp': card('MM/YY', 'text'),
  'credit card csc': card('XXXX'),
  signature: { control: (asked) => signatureField(asked, false), readOnlyView: (asked) => signatureField(asked, true) },
  button: {
    control(asked) {
      const { raanswer } = asked.row.value;
      const text = raanswer || asked.code.cprogram;
      return button({ text, primary: true, enabled: !raanswer, run: () => buttonSelect(asked) }, 'wide');
    },
  },
  comments: { control: note, readOnlyView: note, text: ({ row }) => translate(row.value.racomments) },
  total: { control: rule, readOnlyView: rule },
  'diagram truck': { control: () => html`<div class="questionDiagram"></div>` },
};

export const answerKindOf = ({ kind }: Question): AnswerKind => (Object.hasOwn(kinds, kind) && kinds[kind]) || {};

/** A question's answer for reading. */
export const answerText = (question: Question): string => (answerKindOf(question).text ?? storedAnswer)(question);
