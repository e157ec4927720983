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

/** The typed text is stored even if the user doesn't tap the button. */
const withConfirmButton = (question: DisplayedQuestion, field: unknown, run: () => unknown, isVisible = true) => html`
  <div class="questionLine">
    ${field}${button({ text: 'Confirm', icon: 'check', iconOnly: true, visible: isVisible && !question.host.hideTick, run })}
  </div>`;

/** Other spellings of these kinds, such as "EDITOR" or "e", don't count. */
const isFreeText = ({ code }: DisplayedQuestion): boolean => ['Editor', 'TextBox'].includes(code.cex);

const confirmationOf = (question: DisplayedQuestion): ReviewAnswer => (isFreeText(question) ? { raticked: 'Y' } : {});

const confirmAnswer = (question: DisplayedQuestion, goNext = false) =>
  submitAnswer(question, { raanswer: displayedAnswer(question), ...confirmationOf(question) }, goNext);

export function lineInput(question: DisplayedQuestion, type: string, placeholder = '', keyboard = 'text') {
  const field = html`
    <label class="field">
      <input type=${type} inputmode=${keyboard} placeholder=${placeholder} aria-label=${translate(labelOf(question))}
        autocomplete="off" .value=${fieldValue(displayedAnswer(question))} @input=${saveWhileTyping((text) => saveTypedAnswer(question, { raanswer: text }))}
        @change=${changeHandler((text) => saveAnswer(question, { raanswer: text }))}>
    </label>`;
  // After typing a text, the user may want to look at it again. So the next question only opens after a date.
  const goNext = type !== 'text';
  return withConfirmButton(question, field, () => confirmAnswer(question, goNext));
}

interface TextAreaOptions {
  value: string;
  createAnswer(text: string): ReviewAnswer;
  lines?: number;
  label?: string;
  placeholder?: string;
}

/** The style sheet makes the field as high as this text. */
const updateHeight = ({ currentTarget, target }: Event): void => {
  (currentTarget as HTMLElement).dataset.text = (target as HTMLTextAreaElement).value;
};

/** In an answer of one line, the return key closes the keyboard instead of adding a line. */
const handleReturnKey = (event: KeyboardEvent): void => {
  if (event.key !== 'Enter') return;
  event.preventDefault();
  (event.target as HTMLElement).blur();
};

/** Customers must see the whole text, because they may sign below the field. */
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

export function shortTextField(question: DisplayedQuestion) {
  // The field may show the answer on several lines, but the answer itself has only one.
  const createAnswer = (text: string): ReviewAnswer => ({ raanswer: text.trim().replace(/\s*\n\s*/g, ' ') });
  const field = textArea(question, { value: displayedAnswer(question), createAnswer });
  return withConfirmButton(question, field, () => confirmAnswer(question));
}

export function longTextField(question: DisplayedQuestion) {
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

export function commentBox(question: DisplayedQuestion) {
  const row = question.row.value;
  const isCommentMissing = !rating.testConditional(row);
  const field = textArea(question, {
    value: row.racomments,
    createAnswer: (text) => ({ racomments: text }),
    lines: 2,
    label: 'Comments',
    placeholder: isCommentMissing ? 'Please add a comment' : 'Comments',
  });
  const confirmComment = () => {
    const hasComment = !!question.row.peek().racomments;
    return submitAnswer(question, { raticked: 'Y' }, hasComment);
  };
  return withConfirmButton(question, field, confirmComment);
}

interface PickerOptions {
  /** Returns undefined if the user cancels. */
  ask(): Promise<string | undefined>;
  formatValue?(value: string): string;
  goNext?: boolean;
}

export function pickerField(question: DisplayedQuestion, { ask, formatValue = String, goNext = false }: PickerOptions) {
  const value = displayedAnswer(question);
  const chooseAnswer = async () => {
    const answer = warnIfVehicleMissing(question) ? undefined : await ask();
    if (answer !== undefined) await submitAnswer(question, { raanswer: answer }, goNext);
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

export function timeField(question: DisplayedQuestion) {
  const onStep = (direction: 1 | -1) => {
    const currentTime = displayedAnswer(question) || dates.toShortTime();
    return saveAnswer(question, { raanswer: stepQuarterHour(currentTime, direction) });
  };
  const field = stepper(
    { label: 'Time', onStep },
    html`<output>${measures.displayTime(displayedAnswer(question)) || '--:--'}</output>`,
  );
  return withConfirmButton(question, field, () => confirmAnswer(question));
}

export function signatureField(question: DisplayedQuestion, readOnly: boolean) {
  const { review } = question.host;
  const request = signatureRequestOf(review, question);
  const { raanswer: answer, rpidnumber: jobNumber } = question.row.value;
  const isOnlyOnServer = answer === 'Signed' && jobNumber === current.removal.rnumber && !signature.findStored(request);
  /** With `capture`, this receives a tap before the signature box does. */
  const blockTapWithoutVehicle = {
    capture: true,
    handleEvent: (event: Event) => !readOnly && warnIfVehicleMissing(question) && event.stopPropagation(),
  };
  const saveChange = (change: SignatureChange) =>
    change === 'saved' ? submitAnswer(question, { raanswer: 'Signed' }) : saveAnswer(question, { raanswer: '' });
  const sign = async () => {
    // Only accept a signature that was given today, and for the same diary entry (`paper`).
    const todaysRequest = { ...request, since: dates.workDay(), paper: review.diaryEntryId };
    // If the app has ended after the signature was stored, only the answer is missing.
    if (!answer && (await signature.find(todaysRequest))) return saveChange('saved');
    const oldSignatures = await signature.findAll(request);
    const change = await signature.init(todaysRequest);
    // Delete the signatures of other days or diary entries only after the new one was saved.
    if (change === 'saved') for (const { tableID } of oldSignatures) await file.del(tableID);
    if (change) await saveChange(change);
  };
  return html`<div class="reviewCanvas" @click=${blockTapWithoutVehicle}>
    ${signatureBox(request, {
      readOnly: readOnly || (isOnlyOnServer && !isSettingOn('AllowResign')),
      isSignatureValid: !!answer,
      placeholder: isOnlyOnServer ? 'Signature on file' : readOnly ? 'No Answer' : undefined,
      open: sign,
    })}
  </div>`;
}
