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
import { displayedAnswer } from './wording';

const labelOf = ({ row }: DisplayedQuestion): string => row.value.radesc;

/**
 * Shows a field with a button "Confirm", with which the user goes on to the next question. What they have typed is also
 * stored without it.
 */
const withConfirmButton = (question: DisplayedQuestion, field: unknown, run: () => unknown, isNeeded = true) => html`
  <div class="questionLine">
    ${field}${button({ text: 'Confirm', icon: 'check', iconOnly: true, visible: isNeeded && !question.host.hideTick, run })}
  </div>`;

/**
 * Whether the user may confirm the question without an answer. This depends on how exactly the office has written the
 * kind: it doesn't apply to "EDITOR" or "e".
 */
const isFreeText = ({ code }: DisplayedQuestion): boolean => ['Editor', 'TextBox'].includes(code.cex);

/** Returns the mark ("Y") that the user has confirmed a free text, which may be empty. */
const confirmationOf = (question: DisplayedQuestion): ReviewAnswer => (isFreeText(question) ? { raticked: 'Y' } : {});

const confirmAnswer = (question: DisplayedQuestion, goNext = false) =>
  submitAnswer(question, { raanswer: displayedAnswer(question), ...confirmationOf(question) }, goNext);

/**
 * Shows an input field of the browser. `type` is its type, such as "date", and `keyboard` the keyboard that opens for
 * it.
 */
export function lineInput(question: DisplayedQuestion, type: string, placeholder = '', keyboard = 'text') {
  const field = html`
    <label class="field">
      <input type=${type} inputmode=${keyboard} placeholder=${placeholder} aria-label=${translate(labelOf(question))}
        autocomplete="off" .value=${fieldValue(displayedAnswer(question))} @input=${saveWhileTyping((raanswer) => saveTypedAnswer(question, { raanswer }))}
        @change=${changeHandler((raanswer) => saveAnswer(question, { raanswer }))}>
    </label>`;
  return withConfirmButton(question, field, () => confirmAnswer(question, type !== 'text'));
}

interface TextAreaOptions {
  value: string;
  /** Returns what is stored for a text. */
  createAnswer(text: string): ReviewAnswer;
  lines?: number;
  label?: string;
  placeholder?: string;
}

/** Gives the text to the style sheet, which makes the field as high as the text. */
const updateHeight = ({ currentTarget, target }: Event): void => {
  (currentTarget as HTMLElement).dataset.text = (target as HTMLTextAreaElement).value;
};

/** In an answer of one line, the return key closes the keyboard instead of adding a line. */
const handleReturnKey = (event: KeyboardEvent): void => {
  if (event.key !== 'Enter') return;
  event.preventDefault();
  (event.target as HTMLElement).blur();
};

/**
 * Shows a text field that is always as high as its text, because a customer may sign below it and has to see all of it.
 */
const textArea = (
  question: DisplayedQuestion,
  { value, createAnswer, lines = 1, label = labelOf(question), placeholder = '' }: TextAreaOptions,
) => html`
  <label class="field questionWords" data-text=${value} @input=${updateHeight}>
    <textarea rows=${lines} enterkeyhint=${lines > 1 ? nothing : 'done'} @keydown=${lines > 1 ? nothing : handleReturnKey}
      placeholder=${translate(placeholder)} aria-label=${translate(label)}
      .value=${fieldValue(value)} @input=${saveWhileTyping((text) => saveTypedAnswer(question, createAnswer(text)))}
      @change=${changeHandler((text) => saveAnswer(question, createAnswer(text)))}></textarea>
  </label>`;

export function textBox(question: DisplayedQuestion) {
  // The field may show the answer on several lines, but the answer itself has only one.
  const createAnswer = (text: string): ReviewAnswer => ({ raanswer: text.trim().replace(/\s*\n\s*/g, ' ') });
  const field = textArea(question, { value: displayedAnswer(question), createAnswer });
  return withConfirmButton(question, field, () => confirmAnswer(question));
}

/** Shows the field for a long text. It is stored as a comment. If it is a free text, it is also the answer. */
export function editor(question: DisplayedQuestion) {
  const getText = () => question.row.value.racomments || displayedAnswer(question);
  const createAnswer = (text: string): ReviewAnswer => ({
    racomments: text,
    ...(isFreeText(question) && { raanswer: text }),
  });
  const field = textArea(question, { value: getText(), createAnswer, lines: 3 });
  const confirmText = () =>
    submitAnswer(question, { ...createAnswer(getText()), ...confirmationOf(question) }, !!getText());
  return withConfirmButton(question, field, confirmText);
}

/** Shows the field for a comment on an answer. Some answers need one. */
export function commentBox(question: DisplayedQuestion) {
  const row = question.row.value;
  const field = textArea(question, {
    value: row.racomments,
    createAnswer: (racomments) => ({ racomments }),
    lines: 2,
    label: 'Comments',
    placeholder: rating.testConditional(row) ? 'Comments' : 'Please add a comment',
  });
  const confirmComment = () => submitAnswer(question, { raticked: 'Y' }, !!question.row.peek().racomments);
  return withConfirmButton(question, field, confirmComment);
}

interface PickerOptions {
  /** Lets the user choose an answer. Returns undefined if they cancel. */
  ask(): Promise<string | undefined>;
  formatValue?(value: string): string;
  goNext?: boolean;
}

/**
 * Shows a field that opens a dialog with the possible answers. A chosen answer is stored at once. Only an answer that
 * the app suggests, such as the user's vehicle, has a button "Confirm".
 */
export function picker(question: DisplayedQuestion, { ask, formatValue = String, goNext = false }: PickerOptions) {
  const value = displayedAnswer(question);
  const chooseAnswer = async () => {
    const raanswer = warnIfVehicleMissing(question) ? undefined : await ask();
    if (raanswer !== undefined) await submitAnswer(question, { raanswer }, goNext);
  };
  const field = pickInput({
    label: labelOf(question),
    value: value && formatValue(value),
    placeholder: 'Please Select',
    onClick: () => attempt('answer', chooseAnswer),
  });
  const isSuggestion = value !== question.row.value.raanswer;
  return withConfirmButton(question, field, () => confirmAnswer(question), isSuggestion);
}

/**
 * Shows a button for each possible answer. An answer with a warning is stored after the user has closed the warning.
 */
export function choiceButtons(question: DisplayedQuestion, options: AnswerOption[]) {
  const commands = options.map(({ text, warning }) => ({
    text,
    pressed: text === displayedAnswer(question),
    allowsDoubleTap: true,
    async run() {
      if (warnIfVehicleMissing(question)) return;
      if (warning) await message.alert(warning.text, { title: 'Warning', button: warning.button });
      await submitAnswer(question, { raanswer: text });
    },
  }));
  return html`<div class=${options.length < 4 ? 'questionChoices' : 'questionChoices many'}>${buttonGroup(commands)}</div>`;
}

/** Shows a time with two buttons that change it by a quarter of an hour. */
export function timeField(question: DisplayedQuestion) {
  const onStep = (direction: 1 | -1) =>
    saveAnswer(question, { raanswer: stepQuarterHour(displayedAnswer(question) || dates.toShortTime(), direction) });
  const field = stepper(
    { label: 'Time', onStep },
    html`<output>${measures.displayTime(displayedAnswer(question)) || '--:--'}</output>`,
  );
  return withConfirmButton(question, field, () => confirmAnswer(question));
}

/**
 * Shows the box in which a customer signs as the answer to a question. If only the office has the signature, the box
 * shows "Signature on file". The customer can then sign again only if the office allows it.
 */
export function signatureField(question: DisplayedQuestion, readOnly: boolean) {
  const { review } = question.host;
  const request = signatureRequestOf(review, question);
  const { raanswer, rpidnumber: jobNumber } = question.row.value;
  const isOnlyAtOffice =
    raanswer === 'Signed' && jobNumber === current.removal.rnumber && !signature.findStored(request);
  /** Handles a tap before the box does, and stops it if the user first has to select a vehicle. */
  const vehicleCheck = {
    capture: true,
    handleEvent: (event: Event) => !readOnly && warnIfVehicleMissing(question) && event.stopPropagation(),
  };
  const saveChange = (change: SignatureChange) =>
    change === 'saved' ? submitAnswer(question, { raanswer: 'Signed' }) : saveAnswer(question, { raanswer: '' });
  const sign = async () => {
    const todaysRequest = { ...request, since: dates.workDay(), paper: review.diaryEntryId };
    // The signature is stored, but not the answer, because the app has ended in between.
    if (!raanswer && (await signature.find(todaysRequest))) return saveChange('saved');
    const oldSignatures = await signature.findAll(request);
    const change = await signature.init(todaysRequest);
    // A signature of another day or diary entry is only deleted after the new one was saved.
    if (change === 'saved') for (const { tableID } of oldSignatures) await file.del(tableID);
    if (change) await saveChange(change);
  };
  return html`<div class="reviewCanvas" @click=${vehicleCheck}>
    ${signatureBox(request, {
      readOnly: readOnly || (isOnlyAtOffice && !isSettingOn('AllowResign')),
      isSignatureValid: !!raanswer,
      placeholder: isOnlyAtOffice ? 'Signature on file' : readOnly ? 'No Answer' : undefined,
      open: sign,
    })}
  </div>`;
}
