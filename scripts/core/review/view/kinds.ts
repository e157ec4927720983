import { html } from 'lit';
import { calc } from '#core/toolkit/keypad/calc';
import { button } from '#core/view/controls/commands';
import { switchInput } from '#core/view/controls/inputs';
import { choose } from '#core/view/layers/actionSheet';
import { attempt } from '#core/view/layers/attempt';
import { strings } from '#session/formats/strings';
import { translate } from '#session/language/translation';
import { comboOptions, radioOptions, valuationOptions } from '../answerKinds';
import { lookup } from '../lookup';
import type { Question } from '../question';
import { buttonSelect, give } from './answering';
import { choices, clock, editor, line, picker, signatureField } from './controls';
import type { Asked } from './host';
import { shownValue } from './wording';

export interface Kind {
  /** How it is answered. */
  control?(asked: Asked): unknown;
  /** How it is read, where that is more than the answer as text. */
  fixed?(asked: Asked): unknown;
  /** The answer in words, where they differ from what is stored. */
  text?(question: Question): string;
}

const stored = (question: Question): string =>
  question.code.cmethod === 'fill' ? shownValue(question) : question.row.value.raanswer;

const chosen = (question: Question): string => translate(stored(question));

const number: Kind = {
  control: (asked) =>
    picker(asked, {
      ask: () => calc.openCalc({ init: shownValue(asked), title: asked.row.peek().radesc }),
      shown: (value) => strings.num(value),
    }),
  text: (question) => stored(question) && strings.num(stored(question)),
};

const card = (placeholder: string, keyboard = 'numeric'): Kind => ({
  control: (asked) => line(asked, 'text', placeholder, keyboard),
});

const note = ({ row }: Asked) => html`<p class="questionText">${translate(row.value.racomments)}</p>`;
const rule = () => html`<hr>`;

/** Every kind of answer. A kind that is not here shows its question and takes no answer. */
const kinds: Record<string, Kind> = {
  combo: {
    control: (asked) =>
      picker(asked, {
        ask: () => choose(comboOptions(asked.code.cprogram), asked.row.peek().radesc),
        shown: (value) => translate(value),
        goNext: true,
      }),
    text: chosen,
  },
  radio: { control: (asked) => choices(asked, radioOptions(asked.code.cprogram)), text: chosen },
  valuation: { control: (asked) => choices(asked, valuationOptions(asked.code.ccomments)), text: chosen },
  toggle: {
    control: (asked) =>
      switchInput({
        label: shownValue(asked) || 'No Answer',
        value: shownValue(asked) === 'Yes',
        change: (isOn) => attempt('answer', () => give(asked, { raanswer: isOn ? 'Yes' : 'No' })),
      }),
    text: chosen,
  },
  textbox: { control: (asked) => line(asked) },
  editor: { control: editor, text: (question) => stored(question) || question.row.value.racomments },
  numeric: number,
  number,
  date: { control: (asked) => line(asked, 'date') },
  'date & time': { control: (asked) => line(asked, 'datetime-local') },
  time: { control: clock },
  lookup: { control: (asked) => picker(asked, { ask: () => lookup(asked.code) }) },
  'credit card no': card('XXXX-XXXX-XXXX-XXXX'),
  'credit card exp': card('MM/YY', 'text'),
  'credit card csc': card('XXXX'),
  signature: { control: (asked) => signatureField(asked, false), fixed: (asked) => signatureField(asked, true) },
  button: {
    control(asked) {
      const { raanswer } = asked.row.value;
      const text = raanswer || asked.code.cprogram;
      return button({ text, primary: true, enabled: !raanswer, run: () => buttonSelect(asked) }, 'wide');
    },
  },
  comments: { control: note, fixed: note, text: ({ row }) => translate(row.value.racomments) },
  total: { control: rule, fixed: rule },
  'diagram truck': { control: () => html`<div class="questionDiagram"></div>` },
};

export const kindOf = ({ kind }: Question): Kind => (Object.hasOwn(kinds, kind) && kinds[kind]) || {};

/** A question's answer for reading. */
export const answerText = (question: Question): string => (kindOf(question).text ?? stored)(question);
