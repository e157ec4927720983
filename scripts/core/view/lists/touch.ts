import type { DataSource } from './dataSource';
import { keyOf, rowAt } from './listRows';

interface Touched<T> {
  /** The row around the element, or the one that its `data-id` names; an id that is no row's comes as it is. */
  dataItem?: T | string;
}

export interface TapAndHold<T extends object> {
  /** Selector of the elements, wherever and whenever they are drawn. */
  className: string;
  dataSource?: DataSource<T>;
  tapFunction?(touched: Touched<T>): unknown;
  holdFunction?(touched: Touched<T>): unknown;
}

const HOLD_TIME = 500;
/** A finger in a glove is never quite still. */
const TOLERANCE = 12;

const bindings = new Map<string, TapAndHold<object>>();
let start = { x: 0, y: 0 };
let timer: ReturnType<typeof setTimeout> | undefined;
let held: Element | undefined;

function touched<T extends object>(element: HTMLElement, source?: DataSource<T>): Touched<T> {
  const { id } = element.dataset;
  const dataItem = rowAt<T>(element) ?? source?.rows.find((row) => String(keyOf(row)) === id) ?? id;
  return dataItem === undefined ? {} : { dataItem };
}

function find(event: Event): { element: HTMLElement; binding: TapAndHold<object> } | undefined {
  for (const binding of bindings.values()) {
    const element = (event.target as Element).closest<HTMLElement>(binding.className);
    if (element) return { element, binding };
  }
  return undefined;
}

const stopWaiting = () => clearTimeout(timer);

function press(event: PointerEvent): void {
  stopWaiting();
  held = undefined;
  const found = find(event);
  if (!found) return;
  const { element, binding } = found;
  start = { x: event.clientX, y: event.clientY };
  timer = setTimeout(() => {
    held = element;
    binding.holdFunction?.(touched(element, binding.dataSource));
  }, HOLD_TIME);
}

function move({ clientX, clientY }: PointerEvent): void {
  if (Math.hypot(clientX - start.x, clientY - start.y) > TOLERANCE) stopWaiting();
}

/** Letting go after a hold is no tap, neither here nor for the row around it. */
function tap(event: MouseEvent): void {
  stopWaiting();
  const found = find(event);
  if (!found) return;
  if (held === found.element) {
    held = undefined;
    event.stopPropagation();
    event.preventDefault();
  } else found.binding.tapFunction?.(touched(found.element, found.binding.dataSource));
}

function listen(): void {
  addEventListener('pointerdown', press, true);
  addEventListener('pointermove', move, { capture: true, passive: true });
  addEventListener('pointerup', stopWaiting, true);
  addEventListener('pointercancel', stopWaiting, true);
  addEventListener('click', tap, true);
  // The browser's own answer to a long press.
  addEventListener('contextmenu', (event) => find(event) && event.preventDefault(), true);
}

/** Taps and long presses on elements, most of them inside list rows; the handlers get the row. */
export const touch = {
  setTapAndHold<T extends object>(binding: TapAndHold<T>): void {
    if (!bindings.size) listen();
    bindings.set(binding.className, binding as unknown as TapAndHold<object>);
  },
};
