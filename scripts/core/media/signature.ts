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

/** Lets customers sign reports and reviews on the screen, and finds their stored signatures. */
export const signature = {
  /**
   * Opens the dialog in which a customer signs. If the customer has already signed, the dialog shows the signature,
   * which can only be deleted. Returns "saved" or "deleted", or undefined after "Cancel".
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
        // Ignore the phone's "back" gesture while the customer signs, because a signature may begin at the edge of the
        // screen.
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
 * Returns the signature box of a report or a review. The box shows the customer's signature, or "Sign here" if there is
 * none. A tap calls `open`. As long as the document isn't loaded, `request` is undefined and the box is disabled.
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
