import { translate } from '#session/language/translation';

export interface Point {
  x: number;
  y: number;
}

export interface Pen {
  down(at: Point): void;
  move(from: Point, to: Point): void;
}

/**
 * A surface for finger, pen and mouse. It keeps its own pixels however large the style sheet shows it, so that turning
 * the phone loses nothing. A template shows it by `${sketch.canvas}`.
 */
export class Sketch {
  readonly canvas = document.createElement('canvas');
  readonly context = this.canvas.getContext('2d')!;
  /** The one pointer that draws: a palm beside it does not, and gives way to a pen. */
  #stroke?: { pointer: number; last: Point; shownWidth: number };

  constructor(width: number, height: number, label: string, pen: Pen) {
    const { canvas } = this;
    Object.assign(canvas, { width, height, className: 'sketch', role: 'img', ariaLabel: translate(label) });
    canvas.textContent = translate('Canvas is not supported');
    canvas.onpointerdown = (event) => this.#begin(event, pen);
    canvas.onpointermove = (event) => this.#follow(event, pen);
    canvas.onlostpointercapture = ({ pointerId }) => {
      if (pointerId === this.#stroke?.pointer) this.#stroke = undefined;
    };
    this.blank();
  }

  blank(): void {
    this.context.fillStyle = '#ffffff';
    this.context.fillRect(0, 0, this.canvas.width, this.canvas.height);
  }

  line(from: Point, to: Point, strokeStyle: string, lineWidth: number): void {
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

  #begin(event: PointerEvent, pen: Pen): void {
    const isBusy = this.#stroke && this.canvas.hasPointerCapture(this.#stroke.pointer);
    if (event.button !== 0 || (isBusy && event.pointerType !== 'pen')) return;
    this.canvas.setPointerCapture(event.pointerId);
    this.#stroke = { pointer: event.pointerId, last: this.#pointOf(event), shownWidth: this.canvas.clientWidth };
    pen.down(this.#stroke.last);
  }

  #follow(event: PointerEvent, pen: Pen): void {
    const stroke = this.#stroke;
    if (stroke?.pointer !== event.pointerId) return;
    // The phone was turned under the finger, which has not really jumped.
    if (stroke.shownWidth !== this.canvas.clientWidth) {
      Object.assign(stroke, { last: this.#pointOf(event), shownWidth: this.canvas.clientWidth });
      return;
    }
    const between = event.getCoalescedEvents?.() ?? [];
    for (const point of (between.length ? between : [event]).map((step) => this.#pointOf(step))) {
      pen.move(stroke.last, point);
      stroke.last = point;
    }
  }
}
