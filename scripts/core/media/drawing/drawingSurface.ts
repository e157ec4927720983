import { translate } from '#session/language/translation';

export interface Point {
  x: number;
  y: number;
}

export interface PenHandlers {
  onDown(point: Point): void;
  onMove(from: Point, to: Point): void;
}

interface Stroke {
  lastPoint: Point;
  /** Where this finger was when the last other finger touched the surface. */
  startPoint: Point;
  /** The width of the surface on the screen. It changes when the user turns the phone. */
  displayedWidth: number;
}

/** The size in pixels doesn't depend on the screen, so a drawing stays complete when the user turns the phone. */
export class DrawingSurface {
  readonly canvas = document.createElement('canvas');
  readonly context = this.canvas.getContext('2d')!;
  /**
   * A palm, or a thumb that holds the phone, touches the surface like a finger, but doesn't move. So all can draw until
   * one of them has moved far enough. Then only that one draws, until the others are lifted.
   */
  readonly #strokes = new Map<number, Stroke>();
  /** While a stylus touches the surface, fingers don't draw. */
  #stylusId = -1;

  constructor(width: number, height: number, label: string, pen: PenHandlers) {
    const { canvas } = this;
    Object.assign(canvas, { width, height, className: 'sketch', role: 'img', ariaLabel: translate(label) });
    canvas.textContent = translate('Canvas is not supported');
    canvas.onpointerdown = (event) => this.#startStroke(event, pen);
    canvas.onpointermove = (event) => this.#continueStroke(event, pen);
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
    // Some browsers don't draw a line without length. The dot on an "i" would then be missing.
    context.lineTo(to.x + 0.01, to.y);
    context.stroke();
  }

  #pointOf({ clientX, clientY }: PointerEvent): Point {
    const { left, top, width, height } = this.canvas.getBoundingClientRect();
    return { x: ((clientX - left) * this.canvas.width) / width, y: ((clientY - top) * this.canvas.height) / height };
  }

  #createStroke(event: PointerEvent): Stroke {
    const point = this.#pointOf(event);
    const stroke = { lastPoint: point, startPoint: point, displayedWidth: this.canvas.clientWidth };
    this.#strokes.set(event.pointerId, stroke);
    return stroke;
  }

  #startStroke(event: PointerEvent, pen: PenHandlers): void {
    const { button, pointerId, pointerType } = event;
    const isStylus = pointerType === 'pen';
    if (button !== 0 || (!isStylus && this.canvas.hasPointerCapture(this.#stylusId))) return;
    if (isStylus) {
      this.#strokes.clear();
      this.#stylusId = pointerId;
    }
    this.canvas.setPointerCapture(pointerId);
    for (const stroke of this.#strokes.values()) stroke.startPoint = stroke.lastPoint;
    pen.onDown(this.#createStroke(event).lastPoint);
  }

  #continueStroke(event: PointerEvent, pen: PenHandlers): void {
    const stroke = this.#strokes.get(event.pointerId);
    if (!stroke) return;
    // The user has turned the phone. The finger is at another point of the surface now, but hasn't drawn a line there.
    if (stroke.displayedWidth !== this.canvas.clientWidth) return void this.#createStroke(event);
    // The browser may report several points of a fast stroke in one event.
    const coalescedEvents = event.getCoalescedEvents?.() ?? [];
    for (const point of (coalescedEvents.length ? coalescedEvents : [event]).map((step) => this.#pointOf(step))) {
      pen.onMove(stroke.lastPoint, point);
      stroke.lastPoint = point;
    }
    this.#stopOtherStrokes(event.pointerId, stroke);
  }

  #stopOtherStrokes(pointerId: number, { lastPoint, startPoint }: Stroke): void {
    const pointerIds = [...this.#strokes.keys()];
    // The pointer that came last has to move twice as far, because a palm slides a little before it lies still.
    const isNewest = pointerIds.at(-1) === pointerId;
    const minDistance = this.canvas.width / (isNewest ? 25 : 50);
    if (Math.hypot(lastPoint.x - startPoint.x, lastPoint.y - startPoint.y) < minDistance) return;
    for (const otherId of pointerIds) if (otherId !== pointerId) this.#strokes.delete(otherId);
  }
}
