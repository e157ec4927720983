import { html } from 'lit';
import { calc } from '#core/toolkit/keypad/calc';
import { button } from '#core/view/controls/commands';
import { switchInput } from '#core/view/controls/inputs';
import { choose } from '#core/view/layers/actionSheet';
import { attempt } from '#core/view/layers/attempt';
import { getBuffer } from '#session/codes';
import { dates } from '#session/formats/dates';
import { measures } from '#session/formats/measures';
import { strings } from '#session/formats/strings';
import { inWords, translate } from '#session/language/translation';
import { comboOptions, radioOptions, valuationOptions } from '../answerKinds';
import { lookup } from '../lookup';
import type { Question } from '../question';
import { buttonSelect, give } from './answering';
import { choices, editor, line, picker, signatureField, textBox, timeField } from './controls';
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

export const stored = (question: Question): string =>
  question.code.cmethod === 'fill' ? shownValue(question) : question.row.value.raanswer;

/** As the browser's own fields store it, in the user's notation. What is no such date is shown as it is. */
function day(question: Question): string {
  const value = stored(question);
  if (!/^\d{4}-\d\d-\d\d/.test(value)) return value;
  const time = dates.isTwentyFourHourTime() ? 'HH:mm' : 'hh:mm a';
  return dates.format(value, value.includes('T') ? `${dates.displayFormat()} ${time}` : dates.displayFormat()) || value;
}

/** A code is stored, and read by its name. */
function named({ cprogram, cprogramtype }: Question['code'], value: string): string {
  const isCode = !cprogramtype || cprogramtype === 'ccode';
  return (isCode && value && inWords(getBuffer(cprogram, value).record.cdesc)) || value;
}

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
  textbox: { control: textBox },
  editor: { control: editor, text: (question) => question.row.value.racomments || stored(question) },
  numeric: number,
  number,
  date: { control: (asked) => line(asked, 'date'), text: day },
  'date & time': { control: (asked) => line(asked, 'datetime-local'), text: day },
  time: { control: timeField, text: (question) => measures.clock(stored(question)) },
  lookup: {
    control: (asked) => picker(asked, { ask: () => lookup(asked.code), shown: (value) => named(asked.code, value) }),
    text: (question) => named(question.code, stored(question)),
  },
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
