import { html, nothing, type TemplateResult } from 'lit';
import { longPressHandler } from '../controls/touch';
import { attempt } from '../dialogs/attempt';

type Markup = TemplateResult | string | typeof nothing;

/** How a list's rows look: the exports of a file in templates/. */
export interface RowTemplate<T> {
  /** What stands in the row, side by side. It is one button where the list has a tap, so it holds no controls. */
  row(row: T): Markup;
  /** The row's own controls, at its end: a tick, a stepper, a button. */
  actions?(row: T): Markup;
  /** What opens beneath the selected row, such as a toolbar. */
  expansion?(row: T): Markup;
  /** Style classes for the whole of it. */
  rowClass?(row: T): string;
  /** The header above a group, for its value and its rows. */
  header?(value: string, rows: readonly T[]): Markup;
}

export interface RowGestures<T> {
  onTap?(row: T): unknown;
  onLongPress?(row: T): unknown;
}

function pressKey(event: KeyboardEvent): void {
  if (!['Enter', ' '].includes(event.key) || event.target !== event.currentTarget || event.defaultPrevented) return;
  // The tap may close a window, and this key would press the button that then has the focus.
  event.preventDefault();
  (event.target as HTMLElement).click();
}

const part = (name: string, markup: Markup = nothing) =>
  markup === nothing || markup === '' ? nothing : html`<div class=${name}>${markup}</div>`;

export function listRow<T>(
  row: T,
  template: RowTemplate<T>,
  { onTap, onLongPress }: RowGestures<T>,
  isSelected: boolean,
) {
  return html`
    <div class="item ${template.rowClass?.(row) ?? ''} ${isSelected ? 'selected' : ''}" role="listitem">
      <div class="row" role=${onTap ? 'button' : nothing} tabindex=${onTap ? 0 : nothing}
        aria-current=${isSelected ? 'true' : nothing} @keydown=${pressKey}
        @click=${onTap && (() => attempt('tap', () => onTap(row)))} @pointerdown=${onLongPress && longPressHandler(() => onLongPress(row))}>
        ${template.row(row)}
      </div>
      ${part('rowActions', template.actions?.(row))}
      ${isSelected ? part('expansion', template.expansion?.(row)) : nothing}
    </div>`;
}
