import { signal } from '@preact/signals-core';
import { message } from '#core/view/dialogs/message';
import { spinner } from '#core/view/dialogs/spinner';
import type { File } from '#database/rows';
import { file } from '#records/files/file';
import { isSettingOn } from '#session/codes';
import { dates } from '#session/formats/dates';
import { shareRunningCall } from '#values/queue';
import { createFileSaver, type FileSaver } from '../stored/fileSaver';
import { DrawingSurface, type Point } from './drawingSurface';
import { clearSignatureFile, findSignature, jobOrDayOf, type SignatureRequest } from './signatureFiles';

const [WIDTH, HEIGHT, INK, PEN] = [1024, 576, '#000000', 4];

/** In pixels of the surface: less than this is a slip of the glove. */
const LEAST_INK = 20;

const DELETE = 'Are you sure you wish to delete this signature? It will be removed from the device.';
const NOT_STORED = 'The signature could not be stored. If the device is full, make some room and save again.';

/** On paper the picture is two centimetres high, and its stamp has to be read there. */
const STAMP = 64;

/** Stamped on a copy: a save that fails and is tried again must not write one time over another. */
function pictureOf(surface: HTMLCanvasElement): string {
  const isStamped = isSettingOn('StampSignatures');
  const height = HEIGHT + (isStamped ? STAMP * 1.25 : 0);
  const copy = Object.assign(document.createElement('canvas'), { width: WIDTH, height });
  const context = Object.assign(copy.getContext('2d')!, { font: `bold ${STAMP}px Arial`, fillStyle: '#ffffff' });
  context.fillRect(0, 0, WIDTH, height);
  context.drawImage(surface, 0, 0);
  context.fillStyle = INK;
  const stamp = `Signed: ${dates.display(new Date())} ${dates.displayUserTime()}`;
  if (isStamped) context.fillText(stamp, 1, height - 16, WIDTH);
  return copy.toDataURL('image/png');
}

/** One signature: blank and writable, or given and locked. It belongs to the job that was current when it was made. */
export class SignaturePad {
  readonly storedSignature = signal<Pick<File, 'tableID' | 'firef' | 'fidata' | 'fiencoding'> | undefined>(undefined);
  readonly hasInk = signal(false);
  readonly drawingSurface = new DrawingSurface(WIDTH, HEIGHT, 'Signature pad', {
    onDown: (at) => this.#draw(at, at),
    onMove: (from, to) => this.#draw(from, to),
  });

  readonly #request: SignatureRequest & { rp: string };
  readonly #keep: FileSaver;
  #ink = 0;

  private constructor(request: SignatureRequest) {
    this.#request = { ...request, rp: jobOrDayOf(request) };
    this.#keep = createFileSaver(request.ddid);
  }

  static async open(request: SignatureRequest): Promise<SignaturePad> {
    const pad = new SignaturePad(request);
    pad.storedSignature.value = (await findSignature(request).catch(file.err)) || undefined;
    return pad;
  }

  /** Answers whether the signature is stored now. When it is not, the user was told and his strokes are still there. */
  readonly save = shareRunningCall(() => this.#store());

  /** Wipes the strokes, or asks and deletes the given signature. Answers whether one was deleted. */
  async clear(): Promise<boolean> {
    const storedSignature = this.storedSignature.value;
    if (storedSignature) {
      const asked = { title: 'Delete Signature?', buttons: ['Delete', 'Cancel'], danger: true };
      if (!(await message.askYesNo(DELETE, asked))) return false;
      if (!(await clearSignatureFile(storedSignature.tableID, storedSignature.firef))) return false;
    }
    this.drawingSurface.blank();
    this.#ink = 0;
    this.hasInk.value = false;
    this.storedSignature.value = undefined;
    return !!storedSignature;
  }

  #draw(from: Point, to: Point): void {
    this.drawingSurface.drawLine(from, to, INK, PEN);
    this.#ink += Math.hypot(to.x - from.x, to.y - from.y);
    this.hasInk.value = this.#ink >= LEAST_INK;
  }

  async #store(): Promise<boolean> {
    if (this.storedSignature.value) return true;
    if (!this.hasInk.value) return !(await message.alert('Please sign before saving.', { title: 'Please Sign Here' }));
    const { rp, desc, inid, riid, paper: fimark = '' } = this.#request;
    const ref = String(this.#request.ref);
    const data = pictureOf(this.drawingSurface.canvas);
    const row = { ...file.create({ rp, ref, desc, inid, riid, type: 'Signature', data }), fimark };
    try {
      const tableID = await spinner.showDuring(() => this.#keep(row));
      this.storedSignature.value = { tableID, firef: ref, fidata: String(row.fidata), fiencoding: 'image/png' };
      return true;
    } catch {
      await message.alert(NOT_STORED, { title: 'Error' });
      return false;
    }
  }
}
