import { html } from 'lit';
import { live } from 'lit/directives/live.js';

/** The box at the end of a row or of a group's header. Only a screen reader hears its name. */
export const tickBox = (name: string, isTicked: boolean, change: (on: boolean) => void) => html`
  <label class="tickBox">
    <input type="checkbox" aria-label=${name} .checked=${live(isTicked)}
      @change=${({ target }: Event) => change((target as HTMLInputElement).checked)}>
  </label>`;

/** Keeps the columns in line where a row can't be ticked. */
export const noTickBox = html`<span class="tickBox"></span>`;
