import { html, nothing } from 'lit';
import { translate } from '#session/language/translation';

/** Why there is nothing to see: a sentence, or a heading and a sentence. */
export type EmptyText = string | readonly [heading: string, why: string];

/** A list draws its own; this is for a page that has no list, or shows something else in its place. */
export function emptyMessage(empty: EmptyText) {
  const [heading, why] = typeof empty === 'string' ? ['', empty] : empty;
  if (!why) return nothing;
  return html`<div class="empty">${heading ? html`<h2>${translate(heading)}</h2>` : nothing}<p>${translate(why)}</p></div>`;
}
