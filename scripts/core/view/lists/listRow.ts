import { html, nothing, type TemplateResult } from 'lit';
import { longPressHandler } from '../controls/touch';
import { attempt } from '../dialogs/attempt';

type Markup = TemplateResult | string | typeof nothing;

/** The markup of a list's rows: the exports of a file in templates/. */
export interface RowTemplate<T> {
  /** The content of the row. In a list with `onTap`, the row is a button, so it can't contain other controls. */
  row(row: T): Markup;
  /** The row's own controls at its end, such as a tick box, a stepper or a button. */
  actions?(row: T): Markup;
  /** Opens below the selected row, such as a toolbar. */
  expansion?(row: T): Markup;
  /** CSS classes for the row with its controls and its expansion. */
  rowClass?(row: T): string;
  /** The header above a group. */
  header?(value: string, rows: readonly T[]): Markup;
}

export interface RowGestures<T> {
  onTap?(row: T): unknown;
  onLongPress?(row: T): unknown;
}

/** Taps the focused row when the user presses Enter or Space, because a browser does this only for real buttons. */
function tapByKey(event: KeyboardEvent): void {
  const isTapKey = ['Enter', ' '].includes(event.key);
  if (!isTapKey || event.target !== event.currentTarget || event.defaultPrevented) return;
  // The tap may close a dialog. Without this line, the same key would also press the button that then gets the focus.
  event.preventDefault();
  (event.target as HTMLElement).click();
}

/** Wraps the markup of a part of the row, such as its controls, in an element. An empty part has no element. */
const optionalPart = (className: string, markup: Markup = nothing) =>
  markup === nothing || markup === '' ? nothing : html`<div class=${className}>${markup}</div>`;

/**
 * The markup of one row of a list, with the row's own controls at its end. If the row is selected, its expansion opens
 * below it, such as a toolbar.
 */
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
