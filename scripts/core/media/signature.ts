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

/** Shows the signature that was given, or else the canvas on which the customer signs. */
function signatureArea({ storedSignature, drawingSurface }: SignaturePad) {
  const url = storedSignature.value && file.getUrl(storedSignature.value);
  return url ? html`<img class="sketch" src=${url} alt=${translate('Signature')} />` : drawingSurface.canvas;
}

/** Lets customers sign, and finds their signatures. */
export const signature = {
  /**
   * Opens the dialog in which a customer signs. If they have already signed, it shows their signature, which can only
   * be deleted. Returns what was done, or undefined after "Cancel".
   */
  async init(request: SignatureRequest): Promise<SignatureChange | undefined> {
    const pad = await spinner.showDuring(() => SignaturePad.open(request));
    return modals.show<SignatureChange>((close) => {
      const isSigned = !!pad.storedSignature.value;
      const cancel = { text: 'Cancel', run: () => close() };
      const clear = { text: 'Clear', danger: isSigned, run: async () => (await pad.clear()) && close('deleted') };
      const save = {
        text: 'Save',
        enabled: pad.hasInk.value,
        primary: true,
        run: async () => (await pad.save()) && close('saved'),
      };
      return {
        id: 'signatureModal',
        title: 'Please Sign Here',
        content: html`<div class="signatureWindow">${signatureArea(pad)}</div>`,
        // While the customer signs, "Back" does nothing: a stroke from the edge of the screen is the phone's gesture
        // for it.
        onBack: isSigned ? undefined : () => undefined,
        buttons: isSigned ? [clear, cancel] : [cancel, clear, save],
      };
    });
  },

  /** Reads the signature that was given, with its picture. */
  find: findSignature,
  findAll: findSignatures,

  /** Returns the given signature without its picture. A template that calls this function follows each change. */
  findStored: (request: SignatureRequest) => filesOf(fileOwnerOf(request)).find(createSignatureFilter(request)),

  clearSignatureFile,
};

interface BoxOptions {
  readOnly?: boolean;
  /** False if the stored signature doesn't count any more. The box is then empty. */
  isSignatureValid?: boolean;
  /** The text in the empty box. */
  placeholder?: string;
  open(): unknown;
}

/**
 * Shows the box for a signature in a report or a review: the signature itself, or "Sign here". A tap calls `open`.
 * Without a `request`, the box is disabled, because what is to be signed isn't loaded yet.
 */
export function signatureBox(
  request: SignatureRequest | undefined,
  { readOnly, isSignatureValid = true, placeholder = 'Sign here', open }: BoxOptions,
) {
  const storedSignature = isSignatureValid && request && signature.findStored(request);
  return html`<button type="button" class="signatureBox" ?disabled=${readOnly || !request} @click=${() => attempt('Signature', open)}>
    ${storedSignature ? picture({ ...storedSignature, fidesc: translate('Signature') }) : translate(placeholder)}
  </button>`;
}
