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

function signatureArea({ storedSignature, drawingSurface }: SignaturePad) {
  const url = storedSignature.value && file.getUrl(storedSignature.value);
  return url ? html`<img class="sketch" src=${url} alt=${translate('Signature')} />` : drawingSurface.canvas;
}

export const signature = {
  /**
   * Shows the dialog in which the customer signs. If they have already signed, it can only delete the signature.
   * Returns undefined after "Cancel".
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
        // Ignore the phone's "back" gesture, because a signature may begin at the edge of the screen.
        onBack: isSigned ? undefined : () => undefined,
        buttons: isSigned ? [clear, cancel] : [cancel, clear, save],
      };
    });
  },

  /** Reads the oldest signature with its picture. `findAll` reads all of them. */
  find: findSignature,
  findAll: findSignatures,

  /**
   * For templates: returns the oldest signature at once, but without its picture. A template that calls this function
   * is drawn again when a file changes.
   */
  findStored: (request: SignatureRequest) => filesOf(fileOwnerOf(request)).find(createSignatureFilter(request)),

  clearSignatureFile,
};

interface BoxOptions {
  readOnly?: boolean;
  /** If this is false, the stored signature doesn't count any more, and the box is empty. */
  isSignatureValid?: boolean;
  placeholder?: string;
  open(): unknown;
}

/** As long as the document isn't loaded, `request` is undefined and the box is disabled. */
export function signatureBox(
  request: SignatureRequest | undefined,
  { readOnly, isSignatureValid = true, placeholder = 'Sign here', open }: BoxOptions,
) {
  const storedSignature = isSignatureValid && request && signature.findStored(request);
  return html`<button type="button" class="signatureBox" ?disabled=${readOnly || !request} @click=${() => attempt('Signature', open)}>
    ${storedSignature ? picture({ ...storedSignature, fidesc: translate('Signature') }) : translate(placeholder)}
  </button>`;
}
