import { translate } from '#session/language/translation';

export interface Point {
  x: number;
  y: number;
}

export interface PenHandlers {
  onDown(at: Point): void;
  onMove(from: Point, to: Point): void;
}

interface Stroke {
  last: Point;
  /** Where it was when the last finger came down. */
  from: Point;
  shownWidth: number;
}

/**
 * A surface for finger, pen and mouse. It keeps its own pixels however large the style sheet shows it, so that turning
 * the phone loses nothing. A template shows it by `${sketch.canvas}`.
 */
export class DrawingSurface {
  readonly canvas = document.createElement('canvas');
  readonly context = this.canvas.getContext('2d')!;
  /**
   * What draws, by pointer. A thumb that holds the phone, or a palm, comes down as a finger does, but lies still: whoever moves on
   * beside it draws alone, and the others not before they have lifted.
   */
  readonly #strokes = new Map<number, Stroke>();
  /** The pointer of a stylus: beside it, nothing else draws. */
  #stylus = -1;

  constructor(width: number, height: number, label: string, pen: PenHandlers) {
    const { canvas } = this;
    Object.assign(canvas, { width, height, className: 'sketch', role: 'img', ariaLabel: translate(label) });
    canvas.textContent = translate('Canvas is not supported');
    canvas.onpointerdown = (event) => this.#begin(event, pen);
    canvas.onpointermove = (event) => this.#follow(event, pen);
    canvas.onlostpointercapture = ({ pointerId }) => this.#strokes.delete(pointerId);
    this.blank();
  }

  blank(): void {
    this.context.fillStyle = '#ffffff';
    this.context.fillRect(0, 0, this.canvas.width, this.canvas.height);
  }

  drawLine(from: Point, to: Point, strokeStyle: string, lineWidth: number): void {
    const context = Object.assign(this.context, { strokeStyle, lineWidth, lineCap: 'round' });
    context.beginPath();
    context.moveTo(from.x, from.y);
    // Some browsers leave out a line of no length, and with it the dot on the i.
    context.lineTo(to.x + 0.01, to.y);
    context.stroke();
  }

  #pointOf({ clientX, clientY }: PointerEvent): Point {
    const { left, top, width, height } = this.canvas.getBoundingClientRect();
    return { x: ((clientX - left) * this.canvas.width) / width, y: ((clientY - top) * this.canvas.height) / height };
  }

  /** Where it has come down, or lies after a turn of the phone. */
  #put(event: PointerEvent): Stroke {
    const at = this.#pointOf(event);
    const stroke = { last: at, from: at, shownWidth: this.canvas.clientWidth };
    this.#strokes.set(event.pointerId, stroke);
    return stroke;
  }

  #begin(event: PointerEvent, pen: PenHandlers): void {
    const { button, pointerId, pointerType } = event;
    const isStylus = pointerType === 'pen';
    if (button !== 0 || (!isStylus && this.canvas.hasPointerCapture(this.#stylus))) return;
    if (isStylus) {
      this.#strokes.clear();
      this.#stylus = pointerId;
    }
    this.canvas.setPointerCapture(pointerId);
    for (const stroke of this.#strokes.values()) stroke.from = stroke.last;
    pen.onDown(this.#put(event).last);
  }

  #follow(event: PointerEvent, pen: PenHandlers): void {
    const stroke = this.#strokes.get(event.pointerId);
    if (!stroke) return;
    // The phone was turned under the finger, which has not really jumped.
    if (stroke.shownWidth !== this.canvas.clientWidth) return void this.#put(event);
    const between = event.getCoalescedEvents?.() ?? [];
    for (const point of (between.length ? between : [event]).map((step) => this.#pointOf(step))) {
      pen.onMove(stroke.last, point);
      stroke.last = point;
    }
    // Whoever came down last has to go twice as far: a palm slides until it lies.
    const pointers = [...this.#strokes.keys()];
    const far = this.canvas.width / (pointers.at(-1) === event.pointerId ? 25 : 50);
    if (Math.hypot(stroke.last.x - stroke.from.x, stroke.last.y - stroke.from.y) < far) return;
    for (const other of pointers) if (other !== event.pointerId) this.#strokes.delete(other);
  }
}
