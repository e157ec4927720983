import { html, nothing } from 'lit';
import { type SignatureChange, signature, signatureBox } from '#core/media/signature';
import { button, buttonGroup } from '#core/view/controls/commands';
import { changed, pickInput } from '#core/view/controls/inputs';
import { plusMinus } from '#core/view/controls/plusMinus';
import { heldValue, keepTyping } from '#core/view/controls/typing';
import { attempt } from '#core/view/layers/attempt';
import { message } from '#core/view/layers/message';
import { file } from '#records/files/file';
import { rating } from '#records/reviews/rating';
import { isYes } from '#session/codes';
import { current } from '#session/current';
import { dates } from '#session/formats/dates';
import { measures } from '#session/formats/measures';
import { translate } from '#session/language/translation';
import { type Option, stepTime } from '../answerKinds';
import type { ReviewAnswer } from '../review';
import { give, keep, lacksVehicle, signatureOf, typing } from './answering';
import type { Asked } from './host';
import { shownValue } from './wording';

const labelOf = ({ row }: Asked): string => row.value.radesc;

/** A field with the button that says "that is my answer". What was typed is stored without it too. */
const withTick = (asked: Asked, field: unknown, run: () => unknown, isWanted = true) => html`
  <div class="questionLine">
    ${field}${button({ text: 'Confirm', icon: 'check', iconOnly: true, shown: isWanted && !asked.host.hideTick, run })}
  </div>`;

/** In these two spellings a text may be confirmed empty, and an editor's is the answer as well as the comment. */
const isFreeText = ({ code }: Asked): boolean => ['Editor', 'TextBox'].includes(code.cex);
const ticked = (asked: Asked): ReviewAnswer => (isFreeText(asked) ? { raticked: 'Y' } : {});

const confirm = (asked: Asked, goNext = false) =>
  give(asked, { raanswer: shownValue(asked), ...ticked(asked) }, goNext);

export function line(asked: Asked, type: string, placeholder = '', keyboard = 'text') {
  const field = html`
    <label class="field">
      <input type=${type} inputmode=${keyboard} placeholder=${placeholder} aria-label=${translate(labelOf(asked))}
        autocomplete="off" .value=${heldValue(shownValue(asked))} @input=${keepTyping((raanswer) => typing(asked, { raanswer }))}
        @change=${changed((raanswer) => keep(asked, { raanswer }))}>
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
const words = (asked: Asked, { value, answer, lines = 1, label = labelOf(asked), placeholder = '' }: Words) => html`
  <label class="field questionWords" data-text=${value} @input=${noteHeight}>
    <textarea rows=${lines} enterkeyhint=${lines > 1 ? nothing : 'done'} @keydown=${lines > 1 ? nothing : endLine}
      placeholder=${translate(placeholder)} aria-label=${translate(label)}
      .value=${heldValue(value)} @input=${keepTyping((text) => typing(asked, answer(text)))}
      @change=${changed((text) => keep(asked, answer(text)))}></textarea>
  </label>`;

export function textBox(asked: Asked) {
  // It wraps, but it is one line.
  const answer = (text: string): ReviewAnswer => ({ raanswer: text.trim().replace(/\s*\n\s*/g, ' ') });
  return withTick(asked, words(asked, { value: shownValue(asked), answer }), () => confirm(asked));
}

export function editor(asked: Asked) {
  const textOf = () => asked.row.value.racomments || shownValue(asked);
  const answer = (racomments: string): ReviewAnswer => ({
    racomments,
    ...(isFreeText(asked) && { raanswer: racomments }),
  });
  const field = words(asked, { value: textOf(), answer, lines: 3 });
  return withTick(asked, field, () => give(asked, { ...answer(textOf()), ...ticked(asked) }, !!textOf()));
}

export function commentBox(asked: Asked) {
  const row = asked.row.value;
  const field = words(asked, {
    value: row.racomments,
    answer: (racomments) => ({ racomments }),
    lines: 2,
    label: 'Comments',
    placeholder: rating.testConditional(row) ? 'Comments' : 'Please add a comment',
  });
  return withTick(asked, field, () => give(asked, { raticked: 'Y' }, !!asked.row.peek().racomments));
}

interface Picker {
  /** Answers nothing for a cancel. */
  ask(): Promise<string | undefined>;
  shown?(value: string): string;
  goNext?: boolean;
}

/** A field that is filled from a window. Only an answer that was offered has to be confirmed. */
export function picker(asked: Asked, { ask, shown = String, goNext = false }: Picker) {
  const value = shownValue(asked);
  const pick = async () => {
    const raanswer = lacksVehicle(asked) ? undefined : await ask();
    if (raanswer !== undefined) await give(asked, { raanswer }, goNext);
  };
  const field = pickInput({
    label: labelOf(asked),
    value: value && shown(value),
    placeholder: 'Please Select',
    click: () => attempt('answer', pick),
  });
  return withTick(asked, field, () => confirm(asked), value !== asked.row.value.raanswer);
}

export function choices(asked: Asked, options: Option[]) {
  const commands = options.map(({ text, warning }) => ({
    text,
    pressed: text === shownValue(asked),
    repeats: true,
    async run() {
      if (lacksVehicle(asked)) return;
      if (warning) await message.alert(warning.text, { title: 'Warning', button: warning.button });
      await give(asked, { raanswer: text });
    },
  }));
  return html`<div class=${options.length < 4 ? 'questionChoices' : 'questionChoices many'}>${buttonGroup(commands)}</div>`;
}

export function timeField(asked: Asked) {
  const step = (way: 1 | -1) => keep(asked, { raanswer: stepTime(shownValue(asked) || dates.toShortTime(), way) });
  const field = plusMinus(
    { label: 'Time', step },
    html`<output>${measures.clock(shownValue(asked)) || '--:--'}</output>`,
  );
  return withTick(asked, field, () => confirm(asked));
}

/** A signature that only the office still has is not given again, unless the office allows it. */
export function signatureField(asked: Asked, readOnly: boolean) {
  const { review } = asked.host;
  const request = signatureOf(review, asked);
  const { raanswer, rpidnumber } = asked.row.value;
  const isOnFile = raanswer === 'Signed' && rpidnumber === current.removal.rnumber && !signature.given(request);
  const vehicleFirst = {
    capture: true,
    handleEvent: (event: Event) => !readOnly && lacksVehicle(asked) && event.stopPropagation(),
  };
  const changed = (how: SignatureChange) =>
    how === 'saved' ? give(asked, { raanswer: 'Signed' }) : keep(asked, { raanswer: '' });
  const sign = async () => {
    const ofNow = { ...request, since: dates.workDay(), paper: review.visit };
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
      readOnly: readOnly || (isOnFile && !isYes('AllowResign')),
      isGiven: !!raanswer,
      placeholder: isOnFile ? 'Signature on file' : readOnly ? 'No Answer' : undefined,
      open: sign,
    })}
  </div>`;
}
