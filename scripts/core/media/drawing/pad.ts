import { signal } from '@preact/signals-core';
import { message } from '#core/view/layers/message';
import { spinner } from '#core/view/layers/spinner';
import type { File } from '#database/rows';
import { file } from '#records/files/file';
import { isYes } from '#session/codes';
import { dates } from '#session/formats/dates';
import { shared } from '#values/turns';
import { type Keeper, keeper } from '../stored/keeper';
import { clearSignatureFile, findSignature, keyOf, type SignatureRequest } from './signatureFiles';
import { type Point, Sketch } from './sketch';

const [WIDTH, HEIGHT, INK, PEN] = [1024, 576, '#000000', 4];

/** In pixels of the surface: less than this is a slip of the glove. */
const LEAST_INK = 20;

const DELETE = 'Are you sure you wish to delete this signature? It will be removed from the device.';
const NOT_STORED = 'The signature could not be stored. If the device is full, make some room and save again.';

/** On paper the picture is two centimetres high, and its stamp has to be read there. */
const STAMP = 64;

/** Stamped on a copy: a save that fails and is tried again must not write one time over another. */
function pictureOf(surface: HTMLCanvasElement): string {
  const isStamped = isYes('StampSignatures');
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
export class Pad {
  readonly given = signal<Pick<File, 'tableID' | 'firef' | 'fidata' | 'fiencoding'> | undefined>(undefined);
  readonly hasInk = signal(false);
  readonly sketch = new Sketch(WIDTH, HEIGHT, 'Signature pad', {
    down: (at) => this.#draw(at, at),
    move: (from, to) => this.#draw(from, to),
  });

  readonly #request: SignatureRequest & { rp: string };
  readonly #keep: Keeper;
  #ink = 0;

  private constructor(request: SignatureRequest) {
    this.#request = { ...request, rp: keyOf(request) };
    this.#keep = keeper(request.ddid);
  }

  static async open(request: SignatureRequest): Promise<Pad> {
    const pad = new Pad(request);
    pad.given.value = (await findSignature(request).catch(file.err)) || undefined;
    return pad;
  }

  /** Answers whether the signature is stored now. When it is not, the user was told and his strokes are still there. */
  readonly save = shared(() => this.#store());

  /** Wipes the strokes, or asks and deletes the given signature. Answers whether one was deleted. */
  async clear(): Promise<boolean> {
    const given = this.given.value;
    if (given) {
      const asked = { title: 'Delete Signature?', buttons: ['Delete', 'Cancel'], danger: true };
      if (!(await message.agrees(DELETE, asked))) return false;
      if (!(await clearSignatureFile(given.tableID, given.firef))) return false;
    }
    this.sketch.blank();
    this.#ink = 0;
    this.hasInk.value = false;
    this.given.value = undefined;
    return !!given;
  }

  #draw(from: Point, to: Point): void {
    this.sketch.line(from, to, INK, PEN);
    this.#ink += Math.hypot(to.x - from.x, to.y - from.y);
    this.hasInk.value = this.#ink >= LEAST_INK;
  }

  async #store(): Promise<boolean> {
    if (this.given.value) return true;
    if (!this.hasInk.value) return !(await message.alert('Please sign before saving.', { title: 'Please Sign Here' }));
    const { rp, desc, inid, riid, paper: fimark = '' } = this.#request;
    const ref = String(this.#request.ref);
    const data = pictureOf(this.sketch.canvas);
    const row = { ...file.create({ rp, ref, desc, inid, riid, type: 'Signature', data }), fimark };
    try {
      const tableID = await spinner.during(() => this.#keep(row));
      this.given.value = { tableID, firef: ref, fidata: String(row.fidata), fiencoding: 'image/png' };
      return true;
    } catch {
      await message.alert(NOT_STORED, { title: 'Error' });
      return false;
    }
  }
}
