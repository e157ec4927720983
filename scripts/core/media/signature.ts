import '#styles/shared/media.css';
import { html } from 'lit';
import { attempt } from '#core/view/dialogs/attempt';
import { modals } from '#core/view/dialogs/modals';
import { spinner } from '#core/view/dialogs/spinner';
import { file } from '#records/files/file';
import { translate } from '#session/language/translation';
import {
  clearSignatureFile,
  createSignatureFilter,
  fileOwnerOf,
  findSignature,
  findSignatures,
  type SignatureRequest,
} from './drawing/signatureFiles';
import { SignaturePad } from './drawing/signaturePad';
import { filesOf } from './stored/fileList';
import { picture } from './stored/picture';

export type { SignatureRequest };
export type SignatureChange = 'saved' | 'deleted';

function surface({ storedSignature, drawingSurface }: SignaturePad) {
  const url = storedSignature.value && file.getUrl(storedSignature.value);
  return url ? html`<img class="sketch" src=${url} alt=${translate('Signature')} />` : drawingSurface.canvas;
}

export const signature = {
  /** Opens the pad in a window: blank, or locked on the signature that was given. Answers nothing after "Cancel". */
  async init(request: SignatureRequest): Promise<SignatureChange | undefined> {
    const pad = await spinner.showDuring(() => SignaturePad.open(request));
    return modals.show<SignatureChange>((close) => {
      const isGiven = !!pad.storedSignature.value;
      const cancel = { text: 'Cancel', run: () => close() };
      const clear = { text: 'Clear', danger: isGiven, run: async () => (await pad.clear()) && close('deleted') };
      const save = {
        text: 'Save',
        enabled: pad.hasInk.value,
        primary: true,
        run: async () => (await pad.save()) && close('saved'),
      };
      return {
        id: 'signatureModal',
        title: 'Please Sign Here',
        content: html`<div class="signatureWindow">${surface(pad)}</div>`,
        // A stroke that begins at the edge of the screen is the phone's gesture for it.
        onBack: isGiven ? undefined : () => undefined,
        buttons: isGiven ? [clear, cancel] : [cancel, clear, save],
      };
    });
  },

  /** The signature that was given, with its picture. */
  find: findSignature,
  findAll: findSignatures,

  /** The given one without its picture, for drawing: it follows every change. */
  findStored: (request: SignatureRequest) => filesOf(fileOwnerOf(request)).find(createSignatureFilter(request)),

  clearSignatureFile,
};

interface BoxOptions {
  readOnly?: boolean;
  /** False where a picture that is still there answers nothing any more. */
  isGiven?: boolean;
  /** Stands in the box while the device has no such signature. */
  placeholder?: string;
  open(): unknown;
}

/** Shows the signature or asks for it, once it is known for what; a tap runs `open`. */
export function signatureBox(
  request: SignatureRequest | undefined,
  { readOnly, isGiven = true, placeholder = 'Sign here', open }: BoxOptions,
) {
  const given = isGiven && request && signature.findStored(request);
  return html`<button type="button" class="signatureBox" ?disabled=${readOnly || !request} @click=${() => attempt('Signature', open)}>
    ${given ? picture({ ...given, fidesc: translate('Signature') }) : translate(placeholder)}
  </button>`;
}
