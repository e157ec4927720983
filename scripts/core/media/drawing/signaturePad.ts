import { signal } from '@preact/signals-core';
import { message } from '#core/view/dialogs/message';
import { spinner } from '#core/view/dialogs/spinner';
import type { StoredFile } from '#database/rows';
import { file } from '#records/files/file';
import { isSettingOn } from '#session/codes';
import { dates } from '#session/formats/dates';
import { shareRunningCall } from '#values/queue';
import { createFileSaver, type FileSaver } from '../stored/fileSaver';
import { DrawingSurface, type Point } from './drawingSurface';
import { clearSignatureFile, findSignature, jobOrDayOf, type SignatureRequest } from './signatureFiles';

const WIDTH = 1024;
const HEIGHT = 576;
const PEN_COLOUR = '#000000';
const PEN_WIDTH = 4;

/** In pixels. Anything shorter is an accidental touch. */
const MIN_INK_LENGTH = 20;

const DELETE_QUESTION = 'Are you sure you wish to delete this signature? It will be removed from the device.';
const NOT_STORED_TEXT = 'The signature could not be stored. If the device is full, make some room and save again.';

/** In pixels. This large, the date can still be read in a report, where the signature is only 2 cm high. */
const DATE_FONT_SIZE = 64;

/**
 * The date is drawn on a copy of the pad. Otherwise, if saving fails and the customer tries again, the new time would
 * be written over the old one.
 */
function createPicture(padCanvas: HTMLCanvasElement): string {
  const hasDate = isSettingOn('StampSignatures');
  const height = HEIGHT + (hasDate ? DATE_FONT_SIZE * 1.25 : 0);
  const copy = Object.assign(document.createElement('canvas'), { width: WIDTH, height });
  const context = Object.assign(copy.getContext('2d')!, {
    font: `bold ${DATE_FONT_SIZE}px Arial`,
    fillStyle: '#ffffff',
  });
  context.fillRect(0, 0, WIDTH, height);
  context.drawImage(padCanvas, 0, 0);
  context.fillStyle = PEN_COLOUR;
  const dateText = `Signed: ${dates.display(new Date())} ${dates.displayUserTime()}`;
  if (hasDate) context.fillText(dateText, 1, height - 16, WIDTH);
  return copy.toDataURL('image/png');
}

/** The signature belongs to the job that was current when the pad was opened. */
export class SignaturePad {
  readonly storedSignature = signal<Pick<StoredFile, 'tableID' | 'firef' | 'fidata' | 'fiencoding'> | undefined>(
    undefined,
  );
  readonly hasInk = signal(false);
  readonly drawingSurface = new DrawingSurface(WIDTH, HEIGHT, 'Signature pad', {
    onDown: (point) => this.#draw(point, point),
    onMove: (from, to) => this.#draw(from, to),
  });

  readonly #request: SignatureRequest & { rp: string };
  readonly #saveFile: FileSaver;
  #inkLength = 0;

  private constructor(request: SignatureRequest) {
    this.#request = { ...request, rp: jobOrDayOf(request) };
    this.#saveFile = createFileSaver(request.ddid);
  }

  static async open(request: SignatureRequest): Promise<SignaturePad> {
    const pad = new SignaturePad(request);
    pad.storedSignature.value = (await findSignature(request).catch(file.err)) || undefined;
    return pad;
  }

  /** Returns false after an error that the user was told about. */
  readonly save = shareRunningCall(() => this.#store());

  /** Returns whether a stored signature was deleted. */
  async clear(): Promise<boolean> {
    const storedSignature = this.storedSignature.value;
    if (storedSignature) {
      const options = { title: 'Delete Signature?', buttons: ['Delete', 'Cancel'], danger: true };
      if (!(await message.askYesNo(DELETE_QUESTION, options))) return false;
      if (!(await clearSignatureFile(storedSignature.tableID, storedSignature.firef))) return false;
    }
    this.drawingSurface.blank();
    this.#inkLength = 0;
    this.hasInk.value = false;
    this.storedSignature.value = undefined;
    return !!storedSignature;
  }

  #draw(from: Point, to: Point): void {
    this.drawingSurface.drawLine(from, to, PEN_COLOUR, PEN_WIDTH);
    this.#inkLength += Math.hypot(to.x - from.x, to.y - from.y);
    this.hasInk.value = this.#inkLength >= MIN_INK_LENGTH;
  }

  async #store(): Promise<boolean> {
    if (this.storedSignature.value) return true;
    if (!this.hasInk.value) {
      await message.alert('Please sign before saving.', { title: 'Please Sign Here' });
      return false;
    }
    const { rp, desc, inid, riid, paper: signedDocumentId = '' } = this.#request;
    const ref = String(this.#request.ref);
    const data = createPicture(this.drawingSurface.canvas);
    const row = { ...file.create({ rp, ref, desc, inid, riid, type: 'Signature', data }), fimark: signedDocumentId };
    try {
      const tableID = await spinner.showDuring(() => this.#saveFile(row));
      this.storedSignature.value = { tableID, firef: ref, fidata: String(row.fidata), fiencoding: 'image/png' };
      return true;
    } catch {
      await message.alert(NOT_STORED_TEXT, { title: 'Error' });
      return false;
    }
  }
}
