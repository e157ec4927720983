import '#styles/shared/media.css';
import { html } from 'lit';
import { button } from '#core/view/controls/commands';
import { attempt } from '#core/view/layers/attempt';
import { modals } from '#core/view/layers/modals';
import { spinner } from '#core/view/layers/spinner';
import { file } from '#records/files/file';
import { translate } from '#session/language/translation';
import { Pad } from './drawing/pad';
import {
  answers,
  clearSignatureFile,
  findSignature,
  findSignatures,
  ownerOf,
  type SignatureRequest,
} from './drawing/signatureFiles';
import { picture } from './stored/picture';
import { filesOf } from './stored/shelf';

export type { Pad, SignatureRequest };
export type SignatureChange = 'saved' | 'deleted';
type Changed = (change: SignatureChange) => unknown;

function surface({ given, sketch }: Pad) {
  const url = given.value && file.getUrl(given.value);
  return url ? html`<img class="sketch" src=${url} alt=${translate('Signature')} />` : sketch.canvas;
}

function buttonsOf(pad: Pad, changed?: Changed) {
  const clear = {
    text: 'Clear',
    danger: !!pad.given.value,
    run: async () => (await pad.clear()) && changed?.('deleted'),
  };
  const save = {
    text: 'Save',
    enabled: pad.hasInk.value,
    primary: true,
    run: async () => (await pad.save()) && changed?.('saved'),
  };
  return { clear, save: pad.given.value ? undefined : save };
}

export const signature = {
  /** Opens the pad in a window: blank, or locked on the signature that was given. Answers nothing after "Cancel". */
  async init(request: SignatureRequest): Promise<SignatureChange | undefined> {
    const pad = await spinner.during(() => Pad.open(request));
    return modals.show<SignatureChange>((close) => {
      const cancel = { text: 'Cancel', run: () => close() };
      const { clear, save } = buttonsOf(pad, close);
      return {
        id: 'signatureModal',
        title: 'Please Sign Here',
        content: html`<div class="signatureWindow">${surface(pad)}</div>`,
        // A stroke that begins at the edge of the screen is the phone's gesture for it.
        back: save && (() => undefined),
        buttons: save ? [cancel, clear, save] : [clear, cancel],
      };
    });
  },

  /** A pad for `signaturePad`, to stand in a page. */
  pad: (request: SignatureRequest): Promise<Pad> => Pad.open(request),

  /** The signature that was given, with its picture. */
  find: findSignature,
  findAll: findSignatures,

  /** The given one without its picture, for drawing: it follows every change. */
  given: (request: SignatureRequest) => filesOf(ownerOf(request)).find(answers(request)),

  clearSignatureFile,
};

/** A pad in the page itself, with its own "Clear" and "Save". */
export function signaturePad(pad: Pad) {
  const { clear, save } = buttonsOf(pad);
  return html`<div class="signaturePad">
    ${surface(pad)}
    <div class="mediaTools">${button(clear)}${save && button(save)}</div>
  </div>`;
}

interface BoxOptions {
  changed?: Changed;
  readOnly?: boolean;
  /** False where a picture that is still there answers nothing any more. */
  isGiven?: boolean;
  /** Stands in the box while the device has no such signature. */
  placeholder?: string;
  /** What a tap does, where more has to be settled than the signature. */
  open?: () => unknown;
}

/** Shows the signature or asks for it, once it is known for what; a tap opens the pad's window. */
export function signatureBox(
  request: SignatureRequest | undefined,
  { changed, readOnly, isGiven = true, placeholder = 'Sign here', open }: BoxOptions = {},
) {
  const given = isGiven && request && signature.given(request);
  const ask = async () => {
    const change = request && (await signature.init(request));
    if (change) await changed?.(change);
  };
  return html`<button type="button" class="signatureBox" ?disabled=${readOnly || !request} @click=${() => attempt('Signature', open ?? ask)}>
    ${given ? picture({ ...given, fidesc: translate('Signature') }) : translate(placeholder)}
  </button>`;
}
