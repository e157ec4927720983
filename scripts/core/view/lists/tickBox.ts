import { html } from 'lit';
import { live } from 'lit/directives/live.js';

/** The box at the end of a list row or of a group's header. Its label is only read out by a screen reader. */
export const tickBox = (label: string, isTicked: boolean, onChange: (isTicked: boolean) => void) => html`
  <label class="tickBox">
    <input type="checkbox" aria-label=${label} .checked=${live(isTicked)}
      @change=${({ target }: Event) => onChange((target as HTMLInputElement).checked)}>
  </label>`;

/** An empty space for a row that can't be ticked, so that its columns are in line with the other rows. */
export const noTickBox = html`<span class="tickBox"></span>`;
