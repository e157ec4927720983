import { html, nothing } from 'lit';
import { type SignatureChange, signature, signatureBox } from '#core/media/signature';
import { button, buttonGroup } from '#core/view/controls/commands';
import { changeHandler, pickInput } from '#core/view/controls/inputs';
import { stepper } from '#core/view/controls/stepper';
import { fieldValue, saveWhileTyping } from '#core/view/controls/typing';
import { attempt } from '#core/view/dialogs/attempt';
import { message } from '#core/view/dialogs/message';
import { file } from '#records/files/file';
import { rating } from '#records/reviews/rating';
import { isSettingOn } from '#session/codes';
import { current } from '#session/current';
import { dates } from '#session/formats/dates';
import { measures } from '#session/formats/measures';
import { translate } from '#session/language/translation';
import { type AnswerOption, stepQuarterHour } from '../answerKinds';
import type { ReviewAnswer } from '../review';
import { saveAnswer, saveTypedAnswer, signatureRequestOf, submitAnswer, warnIfVehicleMissing } from './answering';
import type { DisplayedQuestion } from './host';
import { controlValue } from './wording';

const labelOf = ({ row }: DisplayedQuestion): string => row.value.radesc;

/** A field with the button that says "that is my answer". What was typed is stored without it too. */
const withTick = (asked: DisplayedQuestion, field: unknown, run: () => unknown, isWanted = true) => html`
  <div class="questionLine">
    ${field}${button({ text: 'Confirm', icon: 'check', iconOnly: true, visible: isWanted && !asked.host.hideTick, run })}
  </div>`;

/** In these two spellings a text may be confirmed empty, and an editor's is the answer as well as the comment. */
const isFreeText = ({ code }: DisplayedQuestion): boolean => ['Editor', 'TextBox'].includes(code.cex);
const ticked = (asked: DisplayedQuestion): ReviewAnswer => (isFreeText(asked) ? { raticked: 'Y' } : {});

const confirm = (asked: DisplayedQuestion, goNext = false) =>
  submitAnswer(asked, { raanswer: controlValue(asked), ...ticked(asked) }, goNext);

export function lineInput(asked: DisplayedQuestion, type: string, placeholder = '', keyboard = 'text') {
  const field = html`
    <label class="field">
      <input type=${type} inputmode=${keyboard} placeholder=${placeholder} aria-label=${translate(labelOf(asked))}
        autocomplete="off" .value=${fieldValue(controlValue(asked))} @input=${saveWhileTyping((raanswer) => saveTypedAnswer(asked, { raanswer }))}
        @change=${changeHandler((raanswer) => saveAnswer(asked, { raanswer }))}>
    </label>`;
  return withTick(asked, field, () => confirm(asked, type !== 'text'));
}

interface Words {
  value: string;
  answer(text: string): ReviewAnswer;
  lines?: number;
  label?: string;
  placeholder?: string;
}

const noteHeight = ({ currentTarget, target }: Event): void => {
  (currentTarget as HTMLElement).dataset.text = (target as HTMLTextAreaElement).value;
};

/** Return ends an answer of one line. */
const endLine = (event: KeyboardEvent): void => {
  if (event.key !== 'Enter') return;
  event.preventDefault();
  (event.target as HTMLElement).blur();
};

/** As high as what is written in it: a customer may sign beneath. */
const words = (
  asked: DisplayedQuestion,
  { value, answer, lines = 1, label = labelOf(asked), placeholder = '' }: Words,
) => html`
  <label class="field questionWords" data-text=${value} @input=${noteHeight}>
    <textarea rows=${lines} enterkeyhint=${lines > 1 ? nothing : 'done'} @keydown=${lines > 1 ? nothing : endLine}
      placeholder=${translate(placeholder)} aria-label=${translate(label)}
      .value=${fieldValue(value)} @input=${saveWhileTyping((text) => saveTypedAnswer(asked, answer(text)))}
      @change=${changeHandler((text) => saveAnswer(asked, answer(text)))}></textarea>
  </label>`;

export function textBox(asked: DisplayedQuestion) {
  // It wraps, but it is one line.
  const answer = (text: string): ReviewAnswer => ({ raanswer: text.trim().replace(/\s*\n\s*/g, ' ') });
  return withTick(asked, words(asked, { value: controlValue(asked), answer }), () => confirm(asked));
}

export function editor(asked: DisplayedQuestion) {
  const textOf = () => asked.row.value.racomments || controlValue(asked);
  const answer = (racomments: string): ReviewAnswer => ({
    racomments,
    ...(isFreeText(asked) && { raanswer: racomments }),
  });
  const field = words(asked, { value: textOf(), answer, lines: 3 });
  return withTick(asked, field, () => submitAnswer(asked, { ...answer(textOf()), ...ticked(asked) }, !!textOf()));
}

export function commentBox(asked: DisplayedQuestion) {
  const row = asked.row.value;
  const field = words(asked, {
    value: row.racomments,
    answer: (racomments) => ({ racomments }),
    lines: 2,
    label: 'Comments',
    placeholder: rating.testConditional(row) ? 'Comments' : 'Please add a comment',
  });
  return withTick(asked, field, () => submitAnswer(asked, { raticked: 'Y' }, !!asked.row.peek().racomments));
}

interface Picker {
  /** Answers nothing for a cancel. */
  ask(): Promise<string | undefined>;
  formatValue?(value: string): string;
  goNext?: boolean;
}

/** A field that is filled from a window. Only an answer that was offered has to be confirmed. */
export function picker(asked: DisplayedQuestion, { ask, formatValue = String, goNext = false }: Picker) {
  const value = controlValue(asked);
  const pick = async () => {
    const raanswer = warnIfVehicleMissing(asked) ? undefined : await ask();
    if (raanswer !== undefined) await submitAnswer(asked, { raanswer }, goNext);
  };
  const field = pickInput({
    label: labelOf(asked),
    value: value && formatValue(value),
    placeholder: 'Please Select',
    onClick: () => attempt('answer', pick),
  });
  return withTick(asked, field, () => confirm(asked), value !== asked.row.value.raanswer);
}

export function choices(asked: DisplayedQuestion, options: AnswerOption[]) {
  const commands = options.map(({ text, warning }) => ({
    text,
    pressed: text === controlValue(asked),
    allowsDoubleTap: true,
    async run() {
      if (warnIfVehicleMissing(asked)) return;
      if (warning) await message.alert(warning.text, { title: 'Warning', button: warning.button });
      await submitAnswer(asked, { raanswer: text });
    },
  }));
  return html`<div class=${options.length < 4 ? 'questionChoices' : 'questionChoices many'}>${buttonGroup(commands)}</div>`;
}

export function timeField(asked: DisplayedQuestion) {
  const step = (way: 1 | -1) =>
    saveAnswer(asked, { raanswer: stepQuarterHour(controlValue(asked) || dates.toShortTime(), way) });
  const field = stepper(
    { label: 'Time', onStep: step },
    html`<output>${measures.displayTime(controlValue(asked)) || '--:--'}</output>`,
  );
  return withTick(asked, field, () => confirm(asked));
}

/** A signature that only the office still has is not given again, unless the office allows it. */
export function signatureField(asked: DisplayedQuestion, readOnly: boolean) {
  const { review } = asked.host;
  const request = signatureRequestOf(review, asked);
  const { raanswer, rpidnumber } = asked.row.value;
  const isOnFile = raanswer === 'Signed' && rpidnumber === current.removal.rnumber && !signature.findStored(request);
  const vehicleFirst = {
    capture: true,
    handleEvent: (event: Event) => !readOnly && warnIfVehicleMissing(asked) && event.stopPropagation(),
  };
  const changed = (how: SignatureChange) =>
    how === 'saved' ? submitAnswer(asked, { raanswer: 'Signed' }) : saveAnswer(asked, { raanswer: '' });
  const sign = async () => {
    const ofNow = { ...request, since: dates.workDay(), paper: review.diaryEntryId };
    // The app may have ended between a signature and the answer that it gives.
    if (!raanswer && (await signature.find(ofNow))) return changed('saved');
    const before = await signature.findAll(request);
    // One of another day or visit stands until there is a new one.
    const change = await signature.init(ofNow);
    if (change === 'saved') for (const { tableID } of before) await file.del(tableID);
    if (change) await changed(change);
  };
  return html`<div class="reviewCanvas" @click=${vehicleFirst}>
    ${signatureBox(request, {
      readOnly: readOnly || (isOnFile && !isSettingOn('AllowResign')),
      isGiven: !!raanswer,
      placeholder: isOnFile ? 'Signature on file' : readOnly ? 'No Answer' : undefined,
      open: sign,
    })}
  </div>`;
}
