import { html, nothing, type TemplateResult } from 'lit';
import { longPressHandler } from '../controls/touch';
import { attempt } from '../dialogs/attempt';

type Markup = TemplateResult | string | typeof nothing;

/** The markup of a list's rows: the exports of a file in templates/. */
export interface RowTemplate<T> {
  /** In a list with `onTap`, the row is a button, so it can't contain other controls. */
  row(row: T): Markup;
  /** The row's own controls at its end, such as a tick box, a stepper or a button. */
  actions?(row: T): Markup;
  /** Opens below the selected row, such as a toolbar. */
  expansion?(row: T): Markup;
  /** CSS classes for the row with its controls and its expansion. */
  rowClass?(row: T): string;
  header?(value: string, rows: readonly T[]): Markup;
}

export interface RowGestures<T> {
  onTap?(row: T): unknown;
  onLongPress?(row: T): unknown;
}

/** For Enter and Space, with which a browser only presses real buttons. */
function tapByKey(event: KeyboardEvent): void {
  const isTapKey = ['Enter', ' '].includes(event.key);
  if (!isTapKey || event.target !== event.currentTarget || event.defaultPrevented) return;
  // The tap may close a dialog. Without this line, the same key would also press the button that then gets the focus.
  event.preventDefault();
  (event.target as HTMLElement).click();
}

const optionalPart = (className: string, markup: Markup = nothing) =>
  markup === nothing || markup === '' ? nothing : html`<div class=${className}>${markup}</div>`;

export function listRow<T>(
  row: T,
  template: RowTemplate<T>,
  { onTap, onLongPress }: RowGestures<T>,
  isSelected: boolean,
) {
  return html`
    <div class="item ${template.rowClass?.(row) ?? ''} ${isSelected ? 'selected' : ''}" role="listitem">
      <div class="row" role=${onTap ? 'button' : nothing} tabindex=${onTap ? 0 : nothing}
        aria-current=${isSelected ? 'true' : nothing} @keydown=${tapByKey}
        @click=${onTap && (() => attempt('tap', () => onTap(row)))} @pointerdown=${onLongPress && longPressHandler(() => onLongPress(row))}>
        ${template.row(row)}
      </div>
      ${optionalPart('rowActions', template.actions?.(row))}
      ${isSelected ? optionalPart('expansion', template.expansion?.(row)) : nothing}
    </div>`;
}
