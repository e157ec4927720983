import { html } from 'lit';
import { live } from 'lit/directives/live.js';

export const tickBox = (label: string, isTicked: boolean, onChange: (isTicked: boolean) => void) => html`
  <label class="tickBox">
    <input type="checkbox" aria-label=${label} .checked=${live(isTicked)}
      @change=${({ target }: Event) => onChange((target as HTMLInputElement).checked)}>
  </label>`;

/** For a row that can't be ticked, so that its columns are in line with the other rows. */
export const noTickBox = html`<span class="tickBox"></span>`;
